import { Autocomplete, TextField } from '@mui/material';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import {
  type ExecutionListFilters,
  filterExecutions,
} from '../../../../form/executionLists/executionFilters';
import {
  executionFilterOptions,
  type FilterOption,
  withSelectedFilterOptions,
} from '../../../../form/executionLists/filterOptions';
import type { ListedExecution } from '../../../../form/records/executionRecords';
import { limitShownOptions, MORE_OPTIONS_HINT } from '../../../core/widgets/forms/fields/limitShownOptions';
import { NO_FILTERS } from './tabFilters';

const FACET_FIELDS = { designated: 'designatedIds', target: 'targetIds', form: 'formIds' } as const;

interface ExecutionFacetFilterProps {
  facet: keyof typeof FACET_FIELDS;
  label: string;
  rows: ListedExecution[];
  filters: ExecutionListFilters;
  onChange: (changes: Partial<ExecutionListFilters>) => void;
}

const LIST_LIMIT = limitShownOptions<FilterOption>(50, { id: 'hint', label: MORE_OPTIONS_HINT });

/** Filter that offers the values in the rows that match all other filters, and the selected values. */
export function ExecutionFacetFilter({ facet, label, rows, filters, onChange }: ExecutionFacetFilterProps) {
  const selectedIds = filters[FACET_FIELDS[facet]];
  /** Set only when the menu opens: filtering thousands of rows is slow, and options must not move under a tap. */
  const [offeredOptions, setOfferedOptions] = useState<FilterOption[]>([]);
  const [isOpen, setIsOpen] = useState(false);
  const chosen = useMemo(
    () => getSelectedFilterOptions(rows, facet, selectedIds),
    [rows, facet, selectedIds],
  );

  function offer() {
    const left = executionFilterOptions(filterExecutions(rows, filters, facet), facet);
    setOfferedOptions(withSelectedFilterOptions(left, chosen, selectedIds));
  }

  // on a slow connection, the menu may open before the rows have loaded
  const hasMissingOptions = isOpen && offeredOptions.length === 0 && rows.length > 0;
  const offerLate = useEffectEvent(offer);
  useEffect(() => {
    if (hasMissingOptions) offerLate();
  }, [hasMissingOptions]);

  return (
    <Autocomplete
      multiple
      disableCloseOnSelect
      limitTags={1}
      size="small"
      data-testid={`routine-filter-${facet}`}
      options={offeredOptions}
      value={chosen}
      isOptionEqualToValue={(option, other) => option.id === other.id}
      getOptionKey={(option) => option.id}
      {...LIST_LIMIT}
      noOptionsText="Nenhuma opção disponível"
      onOpen={() => {
        offer();
        setIsOpen(true);
      }}
      onClose={() => setIsOpen(false)}
      onChange={(_event, options) => onChange({ [FACET_FIELDS[facet]]: options.map(({ id }) => id) })}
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

/** Returns the selected options in the order of selection. Options that occur in no row have their id as label. */
function getSelectedFilterOptions(
  rows: ListedExecution[],
  facet: keyof typeof FACET_FIELDS,
  ids: string[],
): FilterOption[] {
  if (ids.length === 0) return [];
  const matchingRows = filterExecutions(rows, { ...NO_FILTERS, [FACET_FIELDS[facet]]: ids });
  const named = new Map(executionFilterOptions(matchingRows, facet).map((option) => [option.id, option]));
  return ids.map((id) => named.get(id) ?? { id, label: id });
}
