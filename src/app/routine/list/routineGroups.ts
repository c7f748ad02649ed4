/*
 * Sorts the rows of each tab into groups by status, in the order of the open statuses, and
 * supplies the labels for the filter from the same lists. Executions can get an extra group for
 * overdue ones, which overlaps with the others. Reviews must also have the action that fits their
 * status.
 */
import { OVERDUE_STATUS } from '../../../form/executionLists/executionFilters';
import type { StatusGroup } from '../../../form/executionLists/executionGroups';
import type { RoutineTab } from '../../../form/executionLists/routineParameters';
import { isScheduledBefore } from '../../../form/executionLists/schedule';
import type { ReviewRoutineRow } from '../../../form/records/executionRecords';
import {
  EXECUTION_STATUSES,
  listOpenStatuses,
  OVERDUE_DISPLAY,
  REVIEW_STATUSES,
} from '../../../form/statuses';
import type { RoutineListRow } from '../data/rows/routineRows';

const EXECUTION_GROUPS = listOpenStatuses(EXECUTION_STATUSES);
const REVIEW_GROUPS = listOpenStatuses(REVIEW_STATUSES);

/**
 * Makes a lookup by status, so `[{ status: 'PENDENTE', label: 'Pendente' }]` becomes `{ PENDENTE:
 * 'Pendente' }`.
 */
const buildStatusLabels = (groups: { status: string; label: string }[]) =>
  Object.fromEntries(groups.map(({ status, label }) => [status, label]));

/** Labels of the statuses by which each tab can be filtered. */
export const STATUS_LABELS: Readonly<Record<RoutineTab, Partial<Record<string, string>>>> = {
  execucoes: { ...buildStatusLabels(EXECUTION_GROUPS), [OVERDUE_STATUS]: OVERDUE_DISPLAY.heading.title },
  revisoes: buildStatusLabels(REVIEW_GROUPS),
};

export function groupExecutionsByStatus(rows: RoutineListRow[]): StatusGroup<RoutineListRow>[] {
  // Groups without rows are kept with an empty `items`, and rows whose status isn't among the open
  // ones appear in no group.
  return EXECUTION_GROUPS.map((group) => ({
    ...group,
    items: rows.filter(({ status }) => status === group.status),
  }));
}

/** Adds a group of overdue executions, which also stay in the group of their status. */
export function groupExecutionsByStatusAndOverdue(
  rows: RoutineListRow[],
  today: string,
): StatusGroup<RoutineListRow>[] {
  // An overdue row with the status PENDENTE is listed twice, so the sizes of the groups can add up
  // to more than the number of rows.
  const late = rows.filter((row) => isScheduledBefore(row, today));
  return [
    ...groupExecutionsByStatus(rows),
    { status: OVERDUE_STATUS, ...OVERDUE_DISPLAY.heading, items: late },
  ];
}

/**
 * Typed by status, so a new review status doesn't compile until it is given an action here.
 */
const REVIEW_ACTIONS: Readonly<Record<ReviewRoutineRow['status'], ReviewRoutineRow['acao_disponivel']>> = {
  PENDENTE: 'REVISAR',
  EM_ANALISE: 'CONTINUAR_REVISAO',
};

/** Leaves out reviews whose action doesn't fit their status, as they wait for another user. */
export function groupReviewsByStatus(rows: ReviewRoutineRow[]): StatusGroup<ReviewRoutineRow>[] {
  return REVIEW_GROUPS.map((group) => ({
    ...group,
    items: rows.filter(
      ({ status, acao_disponivel }) => status === group.status && acao_disponivel === REVIEW_ACTIONS[status],
    ),
  }));
}
