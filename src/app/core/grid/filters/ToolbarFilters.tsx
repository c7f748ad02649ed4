import { Box } from '@mui/material';
import { FilterField } from './fields/FilterField';
import type { GridFilters } from './useGridFilters';

interface ToolbarFiltersProps {
  filters: Pick<GridFilters, 'definitions' | 'values' | 'change'>;
}

/** Shows filters beside the search field, for lists that have too few for a drawer. */
export function ToolbarFilters({ filters: { definitions, values, change } }: ToolbarFiltersProps) {
  return Object.entries(definitions).map(([name, filter]) => (
    <Box key={name} sx={{ flex: { xs: '1 1 150px', sm: '0 0 220px' } }}>
      <FilterField
        name={name}
        filter={filter}
        value={values[name] ?? ''}
        onChange={(_name, chosen) => change({ [name]: chosen })}
      />
    </Box>
  ));
}
