/** Filters in the URL, which both tabs share. Each tab applies only those that its rows can match. */
import {
  type ExecutionListFilters,
  filterExecutions,
  type ListStatus,
  OVERDUE_STATUS,
} from '../../../../form/executionLists/executionFilters';
import type { RoutineTab } from '../../../../form/executionLists/routineParameters';
import { isScheduledBefore } from '../../../../form/executionLists/schedule';
import type { ListedExecution } from '../../../../form/records/executionRecords';
import { todayInSaoPaulo } from '../../../../text/time/dates';
import { STATUS_LABELS } from '../routineGroups';

export const NO_FILTERS: ExecutionListFilters = {
  executionNumber: '',
  scheduledFrom: '',
  scheduledTo: '',
  targetIds: [],
  formIds: [],
  designatedIds: [],
  statuses: [],
};

export function pickFiltersForTab(filters: ExecutionListFilters, tab: RoutineTab): ExecutionListFilters {
  return {
    ...filters,
    designatedIds: tab === 'revisoes' ? [] : filters.designatedIds,
    statuses: filters.statuses.filter((status) => status in STATUS_LABELS[tab]),
  };
}

/** Returns the statuses in the rows that match all other filters, and the selected statuses. */
export function listStatusFilterOptions(
  rows: ListedExecution[],
  filters: ExecutionListFilters,
  tab: RoutineTab,
): { value: string; label: string }[] {
  const found = filterExecutions(rows, filters, 'status');
  const occurring = new Set<string>(found.map(({ status }) => status));
  const today = todayInSaoPaulo();
  if (found.some((row) => isScheduledBefore(row, today))) occurring.add(OVERDUE_STATUS);
  return Object.entries(STATUS_LABELS[tab])
    .filter(([status]) => occurring.has(status) || filters.statuses.includes(status as ListStatus))
    .map(([value, label = value]) => ({ value, label }));
}

/** Whether the period doesn't end before it starts. Both dates are optional. */
export const isValidPeriod = (from: string, to: string) => !from || !to || from <= to;
