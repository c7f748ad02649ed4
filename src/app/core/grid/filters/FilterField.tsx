/*
 * Picks the input for one filter by the type of its definition and reports each new value through
 * `onChange`. Multiple choices and periods go to their own components, a searchable choice to
 * `SearchableSelect`, and the rest share one text field.
 */
import { MenuItem, TextField } from '@mui/material';
import { SearchableSelect } from '../../widgets/forms/SearchableSelect';
import type { FilterDefinition } from './filterDefinitions';
import { MultiSelectFilter } from './MultiSelectFilter';
import { PeriodFilterFields } from './PeriodFilterFields';

interface FilterFieldProps {
  filter: FilterDefinition;
  value: string | string[];
  onChange: (value: string | string[]) => void;
}

export function FilterField({ filter, value, onChange }: FilterFieldProps) {
  // Gives the list-based filters an array in either case: 'a' becomes ['a'], and ['a', 'b'] stays
  // as it is.
  const values = [value].flat();
  if (filter.type === 'multiple') return <MultiSelectFilter {...{ filter, onChange }} value={values} />;
  if (filter.type === 'period') return <PeriodFilterFields {...{ filter, onChange }} value={values} />;
  const isChoice = filter.type === 'choice';
  if (isChoice && filter.isSearchable) {
    const { label, options, help } = filter;
    return (
      <SearchableSelect
        size="small"
        {...{ label, options, onChange }}
        value={String(value)}
        helperText={help}
      />
    );
  }
  // For a choice the field turns into a select. `displayEmpty` shows the label of the option with
  // value '', and the shrunk label keeps clear of that text.
  return (
    <TextField
      fullWidth
      size="small"
      autoComplete="off"
      label={filter.label}
      helperText={filter.help}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      select={isChoice}
      slotProps={isChoice ? { inputLabel: { shrink: true }, select: { displayEmpty: true } } : undefined}
    >
      {isChoice &&
        filter.options.map((option) => (
          <MenuItem key={option.value} value={option.value}>
            {option.label}
          </MenuItem>
        ))}
    </TextField>
  );
}
