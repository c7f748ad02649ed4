import { useMemo } from 'react';
import {
  type ExecutionListFilters,
  filterExecutions,
} from '../../../../form/executionLists/executionFilters';
import { executionFilterOptions } from '../../../../form/executionLists/filterOptions';
import type { ListedExecution } from '../../../../form/executionRecords';
import { RoutineFilterMultiSelect } from './RoutineFilterMultiSelect';

const IDS = { designated: 'designatedIds', target: 'targetIds', form: 'formIds' } as const;

interface FacetFilterProps {
  facet: keyof typeof IDS;
  label: string;
  rows: ListedExecution[];
  filters: ExecutionListFilters;
  onChange: (changes: Partial<ExecutionListFilters>) => void;
}

/** Offers what the other filters leave. */
export function FacetFilter({ facet, label, rows, filters, onChange }: FacetFilterProps) {
  const all = useMemo(() => executionFilterOptions(rows, facet), [rows, facet]);
  const left = useMemo(
    () => executionFilterOptions(filterExecutions(rows, filters, facet), facet),
    [rows, filters, facet],
  );
  return (
    <RoutineFilterMultiSelect
      testId={`routine-filter-${facet}`}
      label={label}
      options={left}
      allAuthorizedOptions={all}
      selectedIds={filters[IDS[facet]]}
      onChange={(ids) => onChange({ [IDS[facet]]: ids })}
    />
  );
}
