import { Autocomplete, createFilterOptions, TextField } from '@mui/material';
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
import { NO_FILTERS } from './tabFilters';

const IDS = { designated: 'designatedIds', target: 'targetIds', form: 'formIds' } as const;

interface FacetFilterProps {
  facet: keyof typeof IDS;
  label: string;
  rows: ListedExecution[];
  filters: ExecutionListFilters;
  onChange: (changes: Partial<ExecutionListFilters>) => void;
}

/** Limits the menu to 50 options. Typing finds the others. */
const findOptions = createFilterOptions<FilterOption>({ limit: 50, trim: true });

/** Offers the values that occur in the rows left by the other filters, and the selected ones. */
export function FacetFilter({ facet, label, rows, filters, onChange }: FacetFilterProps) {
  const selectedIds = filters[IDS[facet]];
  /** Computed when the menu opens: it is slow for thousands of rows, and options must not move under a tap. */
  const [offered, setOffered] = useState<FilterOption[]>([]);
  const [isOpen, setIsOpen] = useState(false);
  const chosen = useMemo(() => optionsOf(rows, facet, selectedIds), [rows, facet, selectedIds]);

  function offer() {
    const left = executionFilterOptions(filterExecutions(rows, filters, facet), facet);
    setOffered(withSelectedFilterOptions(left, chosen, selectedIds));
  }

  // on a slow connection, the menu may open before the rows have loaded
  const isLate = isOpen && offered.length === 0 && rows.length > 0;
  const offerLate = useEffectEvent(offer);
  useEffect(() => {
    if (isLate) offerLate();
  }, [isLate]);

  return (
    <Autocomplete
      multiple
      disableCloseOnSelect
      limitTags={1}
      size="small"
      data-testid={`routine-filter-${facet}`}
      options={offered}
      value={chosen}
      isOptionEqualToValue={(option, other) => option.id === other.id}
      getOptionKey={(option) => option.id}
      filterOptions={findOptions}
      noOptionsText="Nenhuma opção disponível"
      onOpen={() => {
        offer();
        setIsOpen(true);
      }}
      onClose={() => setIsOpen(false)}
      onChange={(_event, options) => onChange({ [IDS[facet]]: options.map(({ id }) => id) })}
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

/** Returns the selected options in the order of selection. If no row has an id any more, the id is the label. */
function optionsOf(rows: ListedExecution[], facet: keyof typeof IDS, ids: string[]): FilterOption[] {
  if (ids.length === 0) return [];
  const carriers = filterExecutions(rows, { ...NO_FILTERS, [IDS[facet]]: ids });
  const named = new Map(executionFilterOptions(carriers, facet).map((option) => [option.id, option]));
  return ids.map((id) => named.get(id) ?? { id, label: id });
}
