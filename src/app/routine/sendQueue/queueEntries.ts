/** Builds the send queue: executions finished on this phone that the server hasn't accepted yet, and refused ones. */
import type { OfflineCreatedExecution } from '../../../offline/creation/creationRecords';
import type { WaitingEvidence } from '../../../offline/evidence/waitingEvidence';
import {
  isDamagedRecordsErrorCode,
  isTerminalConflict,
  WORK_PACKAGE_CONFLICT_CODES,
} from '../../../offline/localFirst/records/errorCodes';
import type { RefusedAnswers } from '../../../offline/outbox/refusedAnswers';
import { filterCreatedExecutionsForSendQueue, pendingLocalEntries } from '../../../offline/routine/localWork';
import { buildCreatedExecutionQueueEntry } from '../data/rows/buildCreatedExecutionQueueEntry';
import { buildRefusedQueueEntries } from '../data/rows/buildRefusedQueueEntries';
import type { LocalQueueEntry } from '../data/rows/routineRows';

export interface QueueSources {
  /** Finished executions, in the order of sending. */
  waiting: LocalQueueEntry[];
  /** Executions with a conflict, which are no longer sent. */
  retained: LocalQueueEntry[];
  /** Refused answers by execution, if its answers are sent one by one. */
  refusedAnswers: RefusedAnswers[];
  /** Photos, files and signatures that are stored outside the vault, by execution. */
  evidence: WaitingEvidence[];
  /** Executions created on this phone, newest first. */
  created: OfflineCreatedExecution[];
}

export function buildSendQueue({
  waiting,
  retained,
  refusedAnswers,
  evidence,
  created,
}: QueueSources): LocalQueueEntry[] {
  // an execution is in both lists if the server refused it between the two reads: its conflict is newer
  const retainedIds = new Set(retained.map(({ id }) => id));
  const queued = pendingLocalEntries(waiting).filter(({ id }) => !retainedIds.has(id));
  // leaves out photos of executions that are sent as a whole, as these already have an entry
  const wholeIds = [...queued, ...retained].map(({ id }) => id).concat(created.flatMap(getPhotoStorageIds));
  const ownEvidence = evidence.filter(({ executionId }) => !wholeIds.includes(executionId));
  return [
    ...markEntriesWaitingForBlockedOne(queued),
    ...retained,
    ...buildRefusedQueueEntries(refusedAnswers, ownEvidence),
    ...filterCreatedExecutionsForSendQueue(created).map(buildCreatedExecutionQueueEntry),
  ];
}

/**
 * Returns the ids under which photos of an execution created on this phone are stored: the local id and, until
 * everything is sent, the server's.
 */
const getPhotoStorageIds = ({ localId, serverExecutionId, syncState }: OfflineCreatedExecution) =>
  syncState === 'SYNCED' || !serverExecutionId ? [localId] : [localId, serverExecutionId];

function markEntriesWaitingForBlockedOne(queued: LocalQueueEntry[]): LocalQueueEntry[] {
  // executions with damaged data are skipped when sending, so they block no others
  const first = queued.findIndex(
    (entry) => isQueueEntryBlocked(entry) && !isDamagedRecordsErrorCode(entry.conflictCode),
  );
  const blockedBy = queued[first];
  return queued.map((entry, place) =>
    blockedBy && place > first && !isQueueEntryBlocked(entry) ? { ...entry, blockedBy } : entry,
  );
}

/** Whether the entry can't be sent until the worker or a planner has done something. */
export const isQueueEntryBlocked = ({ state, refusal }: LocalQueueEntry) =>
  state === 'CONFLITO' || refusal !== undefined;

/** Whether the server will never accept the entry, mostly because the execution has ended. */
const isPermanentlyRefused = (entry: LocalQueueEntry) =>
  entry.isUnwanted === true || isTerminalConflict(entry.state, entry.conflictCode);

/** Whether the worker can retry a refused entry without waiting for the automatic retry. */
export const isQueueEntryRetriable = (entry: LocalQueueEntry) =>
  entry.refusal !== undefined && !isPermanentlyRefused(entry);

/**
 * Whether the worker may discard the entry. That includes executions created on this phone and refused photos, which
 * the server might never accept.
 */
export const isQueueEntryDiscardable = (entry: LocalQueueEntry) =>
  isPermanentlyRefused(entry) ||
  entry.hasRefusedFiles === true ||
  (entry.saveStrategy === 'created' && entry.state !== 'FINALIZADA_LOCALMENTE');

/** Returns the ids of executions that no longer match the work package. Only the server knows why. */
export const listUnexplainedConflictIds = (entries: readonly LocalQueueEntry[]) =>
  entries
    .filter(
      ({ state, conflictCode }) =>
        state === 'CONFLITO' && WORK_PACKAGE_CONFLICT_CODES.includes(conflictCode ?? ''),
    )
    .map(({ id }) => id);
