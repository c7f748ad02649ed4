import { Box } from '@mui/material';
import { FilterField } from './fields/FilterField';
import type { GridFilters } from './useGridFilters';

interface ToolbarFiltersProps {
  filters: Pick<GridFilters, 'definitions' | 'values' | 'change'>;
}

/** For lists with a filter or two: they need no drawer, but stand beside the search. */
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
