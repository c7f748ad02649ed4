/** Rows whose local work can't go on as the server has it now: they leave the open work and join the send queue. */
import type { RoutineRow } from '../../../form/executionRecords';
import type { LocalExecutionView } from '../../../offline/localFirst/runner/localView';
import type { LocalQueueEntry } from './routineRows';

/** How far executions have come on this phone, by their ids; most have no local work. */
export type LocalViews = Readonly<Record<string, Pick<LocalExecutionView, 'progress'>>>;

/** Other marks of the download don't keep the worker from an execution that is going well on the phone. */
const TAKEN_AWAY = [
  'LOCALFIRST_EXECUTION_CANCELLED',
  'WORK_PACKAGE_ASSIGNMENT_REMOVED',
  'WORK_PACKAGE_STATUS_CHANGED',
  'WORK_PACKAGE_LOCAL_CONFLICT',
];

type LocalView = LocalViews[string] | undefined;

const isCancelledAfterSending = (view: LocalView) =>
  view?.progress.localFirstState === 'PROCESSADA_SERVIDOR' &&
  view.progress.localFirstServerStatus === 'CANCELADA';

export function isRoutineRowInConflict(row: RoutineRow, view: LocalView): boolean {
  return (
    TAKEN_AWAY.includes(row._work_package_conflict ?? '') ||
    isCancelledAfterSending(view) ||
    view?.progress.localFirstState === 'CONFLITO'
  );
}

/** `listedIds` are in the queue already. */
export function buildConflictQueueEntries(
  rows: readonly RoutineRow[],
  views: LocalViews,
  listedIds: ReadonlySet<string>,
  firstSequence = 1,
): LocalQueueEntry[] {
  return rows
    .filter((row) => !listedIds.has(row.id) && isRoutineRowInConflict(row, views[row.id]))
    .map((row, place) => ({
      id: row.id,
      sequence: firstSequence + place,
      state: 'CONFLITO',
      conflictCode:
        row._work_package_conflict ||
        (isCancelledAfterSending(views[row.id]) ? 'LOCALFIRST_EXECUTION_CANCELLED' : null),
      finalizedAt: '',
      workItem: { routine: row },
      execution: row,
    }));
}
