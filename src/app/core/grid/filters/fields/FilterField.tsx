/*
 * Renders the input that fits a filter's type and reports changes together with the filter's name.
 * Multiple choices and periods have their own components, searchable choices use
 * `SearchableSelect`, and the others share a text field that becomes a select for choices.
 */
import { MenuItem, TextField } from '@mui/material';
import { memo } from 'react';
import { SearchableSelect } from '../../../widgets/forms/fields/SearchableSelect';
import type { FilterDefinition } from '../filterDefinitions';
import { MultiSelectFilter } from './MultiSelectFilter';
import { PeriodFilterFields } from './PeriodFilterFields';

interface FilterFieldProps {
  name: string;
  filter: FilterDefinition;
  value: string | string[];
  /**
   * Must stay the same function between renders, or the memoised field renders again each time.
   * One function can serve all filters, since it receives the name.
   */
  onChange: FilterChange;
  /** Shown instead of the options while they load, or if that fails. */
  optionsNote?: string;
}

export type FilterChange = (name: string, value: string | string[]) => void;

/** Memoised, so that a change in one filter doesn't re-render all others, which would delay the new rows. */
export const FilterField = memo(function FilterField({
  name,
  filter,
  value,
  onChange: report,
  optionsNote,
}: FilterFieldProps) {
  // Adds the name for the inputs below, which only know their value. This function is new on each
  // render, but memo compares only the props.
  const onChange = (changed: string | string[]) => report(name, changed);
  const values = [value].flat();
  if (filter.type === 'multiple') {
    return <MultiSelectFilter {...{ filter, onChange, optionsNote }} value={values} />;
  }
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
  // A select can't display a value that none of its entries has. If the chosen value isn't among
  // the options, an extra entry stands in: with value '7' and no options loaded yet, it shows
  // `optionsNote`, then `missingText`, and failing both, '7' itself.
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
      {isChoice && value !== '' && !filter.options.some((option) => option.value === value) && (
        <MenuItem value={value}>{optionsNote ?? filter.missingText ?? value}</MenuItem>
      )}
      {isChoice &&
        filter.options.map((option) => (
          <MenuItem key={option.value} value={option.value}>
            {option.label}
          </MenuItem>
        ))}
    </TextField>
  );
});
