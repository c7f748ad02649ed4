/** What the send queue lists: everything that was finished on this phone and that the server hasn't settled yet. */
import type { OfflineCreatedExecution } from '../../../offline/creation/creationRecords';
import { isTerminalConflict } from '../../../offline/localFirst/records/errorCodes';
import type { RefusedAnswers } from '../../../offline/outbox/refusedAnswers';
import { pendingLocalEntries, queuedCreatedExecutions } from '../../../offline/routine/localWork';
import { answersEntry } from '../data/rows/answersEntry';
import { createdEntry } from '../data/rows/createdEntry';
import type { LocalQueueEntry } from '../data/rows/routineRows';

export interface QueueSources {
  /** In the order of sending. */
  waiting: LocalQueueEntry[];
  /** Refused by the server and kept for whoever wants to look at them. */
  retained: LocalQueueEntry[];
  /** Single answers that the server doesn't take, by execution. */
  refusedAnswers: RefusedAnswers[];
  /** Created on this phone, the newest first. */
  created: OfflineCreatedExecution[];
}

/** The download no longer agrees with the work on the phone; what has become of the execution, only the server knows. */
const UNEXPLAINED_CONFLICTS = [
  'WORK_PACKAGE_ASSIGNMENT_REMOVED',
  'WORK_PACKAGE_STATUS_CHANGED',
  'WORK_PACKAGE_LOCAL_CONFLICT',
];

export function queueEntries({
  waiting,
  retained,
  refusedAnswers,
  created,
}: QueueSources): LocalQueueEntry[] {
  // one that the server settles while these are read is in both: the later word counts
  const retainedIds = new Set(retained.map(({ id }) => id));
  const queued = pendingLocalEntries(waiting).filter(({ id }) => !retainedIds.has(id));
  return [
    ...withBlocked(queued),
    ...retained,
    ...refusedAnswers.map(answersEntry),
    ...queuedCreatedExecutions(created).map(createdEntry),
  ];
}

function withBlocked(queued: LocalQueueEntry[]): LocalQueueEntry[] {
  const first = queued.findIndex(isBlocked);
  const blockedBy = queued[first];
  return queued.map((entry, place) =>
    blockedBy && place > first && !isBlocked(entry) ? { ...entry, blockedBy } : entry,
  );
}

/** Nothing will become of it until somebody has done something about it. */
export const isBlocked = ({ state, refusal }: LocalQueueEntry) =>
  state === 'CONFLITO' || refusal !== undefined;

/** The work has ended without this phone, or the server has taken all of it that it ever will. */
const isUnwanted = (entry: LocalQueueEntry) =>
  entry.isUnwanted === true || isTerminalConflict(entry.state, entry.conflictCode);

/** What the server has refused is sent again by itself; whoever has just heard that it is over needn't wait for that. */
export const isRetriable = (entry: LocalQueueEntry) => entry.refusal !== undefined && !isUnwanted(entry);

/** Whether the worker may give up what they did. What was created here may never be taken, for all anybody knows. */
export const isDiscardable = (entry: LocalQueueEntry) =>
  isUnwanted(entry) || (entry.road === 'created' && entry.state !== 'FINALIZADA_LOCALMENTE');

export const unexplainedConflicts = (entries: readonly LocalQueueEntry[]) =>
  entries
    .filter(
      ({ state, conflictCode }) => state === 'CONFLITO' && UNEXPLAINED_CONFLICTS.includes(conflictCode ?? ''),
    )
    .map(({ id }) => id);
