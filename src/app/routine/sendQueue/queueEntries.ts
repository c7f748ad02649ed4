/** What the send queue lists: everything that was finished on this phone and that the server hasn't settled yet. */
import type { OfflineCreatedExecution } from '../../../offline/creation/creationRecords';
import type { WaitingEvidence } from '../../../offline/evidence/waitingEvidence';
import {
  isDamageCode,
  isTerminalConflict,
  WORK_PACKAGE_CONFLICT_CODES,
} from '../../../offline/localFirst/records/errorCodes';
import type { RefusedAnswers } from '../../../offline/outbox/refusedAnswers';
import { pendingLocalEntries, queuedCreatedExecutions } from '../../../offline/routine/localWork';
import { createdEntry } from '../data/rows/createdEntry';
import { refusedEntries } from '../data/rows/refusedEntries';
import type { LocalQueueEntry } from '../data/rows/routineRows';

export interface QueueSources {
  /** In the order of sending. */
  waiting: LocalQueueEntry[];
  /** Refused by the server and kept for whoever wants to look at them. */
  retained: LocalQueueEntry[];
  /** Single answers that the server doesn't take, by execution. */
  refusedAnswers: RefusedAnswers[];
  /** Photos, files and signatures that lie beside the vault, by execution. */
  evidence: WaitingEvidence[];
  /** Created on this phone, the newest first. */
  created: OfflineCreatedExecution[];
}

export function queueEntries({
  waiting,
  retained,
  refusedAnswers,
  evidence,
  created,
}: QueueSources): LocalQueueEntry[] {
  // one that the server settles while these are read is in both: the later word counts
  const retainedIds = new Set(retained.map(({ id }) => id));
  const queued = pendingLocalEntries(waiting).filter(({ id }) => !retainedIds.has(id));
  // what is sent as a whole says itself what becomes of its photos
  const wholeIds = [...queued, ...retained].map(({ id }) => id).concat(created.flatMap(ownIds));
  const ownEvidence = evidence.filter(({ executionId }) => !wholeIds.includes(executionId));
  return [
    ...withBlocked(queued),
    ...retained,
    ...refusedEntries(refusedAnswers, ownEvidence),
    ...queuedCreatedExecutions(created).map(createdEntry),
  ];
}

/** Once the server has all of it, the work may go on in the server's form. */
const ownIds = ({ localId, serverExecutionId, syncState }: OfflineCreatedExecution) =>
  syncState === 'SYNCED' || !serverExecutionId ? [localId] : [localId, serverExecutionId];

function withBlocked(queued: LocalQueueEntry[]): LocalQueueEntry[] {
  // what the phone can't read is passed by
  const first = queued.findIndex((entry) => isBlocked(entry) && !isDamageCode(entry.conflictCode));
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

/**
 * Whether the worker may give up what they did. What was created here may never be taken, for all anybody knows, and a
 * photo may have no place in the form any more.
 */
export const isDiscardable = (entry: LocalQueueEntry) =>
  isUnwanted(entry) ||
  entry.hasRefusedFiles === true ||
  (entry.saveStrategy === 'created' && entry.state !== 'FINALIZADA_LOCALMENTE');

/** Executions that the day's download no longer agrees with: what has become of them, only the server knows. */
export const unexplainedConflicts = (entries: readonly LocalQueueEntry[]) =>
  entries
    .filter(
      ({ state, conflictCode }) =>
        state === 'CONFLITO' && WORK_PACKAGE_CONFLICT_CODES.includes(conflictCode ?? ''),
    )
    .map(({ id }) => id);
