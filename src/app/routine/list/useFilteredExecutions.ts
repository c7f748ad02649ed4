/*
 * Derives two lists from the open rows: one for all statuses and one with the status filter
 * applied as well. Rows are sorted first, then searched, then filtered, and the second list is
 * built from the first.
 */
import { useMemo } from 'react';
import { filterExecutions } from '../../../form/executionLists/executionFilters';
import { sortExecutionsBySchedule } from '../../../form/executionLists/executionOrder';
import { searchExecutionRows } from '../../../form/executionLists/executionSearch';
import { useToday } from '../../core/useToday';
import type { RoutineListRow } from '../data/rows/routineRows';
import { pickFiltersForTab } from './filters/tabFilters';
import type { PageState } from './PageState';

/** Applies search, filters and sorting. Sorting is slow, so it isn't repeated for each filter. */
export function useFilteredExecutions({ urlState, search }: PageState, openRows: RoutineListRow[]) {
  const { sort, filters } = urlState;
  const today = useToday();
  const sorted = useMemo(() => sortExecutionsBySchedule(openRows, sort), [openRows, sort]);
  return useMemo(() => {
    const found = search ? sorted.filter(searchExecutionRows(search)) : sorted;
    const chosen = pickFiltersForTab(filters, 'execucoes');
    // Here the status filter is left out, so rows of unselected statuses remain, for instance to
    // be counted. The next pass applies the whole choice to this smaller list.
    const ofAllStatuses = filterExecutions(found, chosen, 'status', today);
    return { ofAllStatuses, filtered: filterExecutions(ofAllStatuses, chosen, undefined, today) };
  }, [sorted, search, filters, today]);
}
