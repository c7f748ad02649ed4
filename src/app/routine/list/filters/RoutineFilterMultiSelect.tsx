/*
 * Renders a searchable multiple-choice field that works with ids outside and option objects
 * inside. Selected ids are turned into options for the Autocomplete, and its choice is turned back
 * into ids for `onChange`. The selection itself belongs to the parent.
 */
import { Autocomplete, createFilterOptions, TextField } from '@mui/material';
import { type FilterOption, withSelectedFilterOptions } from '../../../../form/executionLists/filterOptions';

interface RoutineFilterMultiSelectProps {
  label: string;
  /** What the other filters leave. */
  options: FilterOption[];
  /** All that the person may see: they name what is chosen but filtered away. */
  allAuthorizedOptions: FilterOption[];
  selectedIds: string[];
  onChange: (ids: string[]) => void;
  testId: string;
}

/** Nobody reads further than this; typing finds the others. */
const findOptions = createFilterOptions<FilterOption>({ limit: 100 });

export function RoutineFilterMultiSelect(props: RoutineFilterMultiSelectProps) {
  const { label, options, allAuthorizedOptions, selectedIds, onChange, testId } = props;
  // Options that other filters have removed must still be listed when selected, or the person
  // could neither see nor deselect them.
  const offered = withSelectedFilterOptions(options, allAuthorizedOptions, selectedIds);
  // An id without an option here is left out of the shown value, so the next change reports the
  // selection without it.
  const byId = new Map(offered.map((option) => [option.id, option]));
  return (
    <Autocomplete
      multiple
      disableCloseOnSelect
      limitTags={1}
      size="small"
      data-testid={testId}
      options={offered}
      value={selectedIds.flatMap((id) => byId.get(id) ?? [])}
      isOptionEqualToValue={(option, chosen) => option.id === chosen.id}
      getOptionKey={(option) => option.id}
      filterOptions={findOptions}
      noOptionsText="Nenhuma opção disponível"
      onChange={(_event, chosen) => onChange(chosen.map(({ id }) => id))}
      renderInput={(input) => (
        <TextField
          {...input}
          label={label}
          placeholder={selectedIds.length > 0 ? '' : `Pesquisar ${label.toLocaleLowerCase('pt-BR')}`}
        />
      )}
    />
  );
}
