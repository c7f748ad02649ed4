/**
 * Discards an execution that has ended on the server. Its records are deleted in one transaction. The bytes of photos
 * and files are outside the vault: a stored list of them ensures that they are deleted even after an interruption.
 */
import { throwCoded } from '../../../text/data/codedErrors';
import { type DiscardRecord, type MediaCleanupRecord, validateMediaCleanupRecord } from '../records/discards';
import { isTerminalConflict } from '../records/errorCodes';
import type { HeadRecord } from '../records/head';
import { bindingScopeTuple, listReconciliationVaultKeys } from '../records/keys';
import {
  addIdToList,
  loadFinishedIndex,
  parseDiscardedIndex,
  parseExecutionQueue,
  readActiveIndex,
  removeIdFromList,
} from '../records/scopeIndexes';
import { isDiscardedByServer } from '../upload/dispositions';
import { removeExecutionFromFinishedIndex, removeExecutionFromWorkIndex } from './copyRemoval';
import type { StoreTransaction } from './transaction';

/**
 * The lists name what the caller still has to delete outside the vault. They can be empty although
 * `discarded` is true, for instance if the records of another execution couldn't be read.
 */
export interface DiscardOutcome {
  discarded: boolean;
  mediaIds: string[];
  pendingCaptures: string[];
}

/**
 * Applies the same test as `discardConfirmedCancelled` but changes nothing. Without a copy it
 * returns false.
 */
export async function canDiscardConfirmedCancelled(tx: StoreTransaction): Promise<boolean> {
  const head = await tx.findExecutionHead();
  return head !== null && (await isExecutionDiscardable(tx, head));
}

/**
 * The end of an execution shows in one of two ways: as a terminal conflict in the head, or, for
 * processed version 2 executions, in the stored receipt. The receipt is read only in the second
 * case.
 */
async function isExecutionDiscardable(
  tx: StoreTransaction,
  { state, error, version }: HeadRecord,
): Promise<boolean> {
  if (isTerminalConflict(state, error)) return true;
  return (
    state === 'PROCESSADA_SERVIDOR' && version === 2 && isDiscardedByServer(await tx.get(tx.keys.dbReceipt))
  );
}

/**
 * Lists the media while the head and its indexes can still be read, then removes the records. The
 * head goes too, so a second call finds none and changes nothing. An execution that hasn't ended
 * throws before the first write.
 */
export async function discardConfirmedCancelled(tx: StoreTransaction): Promise<DiscardOutcome> {
  const head = await tx.findExecutionHead();
  if (!head) return { discarded: false, mediaIds: [], pendingCaptures: [] };
  if (!(await isExecutionDiscardable(tx, head))) throwCoded('LOCALFIRST_DISCARD_NOT_CANCELLED');
  const { executionId } = tx.binding;
  const cleanup = await buildMediaCleanupRecord(tx, head);
  tx.put(tx.keys.cleanup, cleanup);
  // The queue is what leads a later cleanup to this record: without the entry,
  // `listDiscardCleanups` wouldn't return the execution after an interruption.
  tx.put(
    tx.keys.cleanupQueue,
    addIdToList(parseExecutionQueue(await tx.get(tx.keys.cleanupQueue), tx.binding), executionId),
  );
  await removeExecutionFromIndexes(tx);
  if (!mayBeReturnedForCorrection(head)) await markExecutionDiscarded(tx, head);
  removeExecutionRecords(tx, head);
  return { discarded: true, mediaIds: cleanup.media_ids, pendingCaptures: cleanup.pending_captures };
}

async function buildMediaCleanupRecord(tx: StoreTransaction, head: HeadRecord): Promise<MediaCleanupRecord> {
  const [media, pending, others] = await Promise.all([
    tx.readMediaIndex(head),
    tx.readPendingCaptures(head),
    readMediaOfOtherExecutions(tx),
  ]);
  // Files that another execution also uses are left out, by id here and by name for captures.
  // `media_items` is stricter than `media_ids`: if only the name of an item is used elsewhere, its
  // id is listed but the item isn't.
  const own = others ? media.items.filter(({ media_id }) => !others.mediaIds.has(media_id)) : [];
  const captures = others ? pending.items.filter(({ capture_name }) => !others.names.has(capture_name)) : [];
  const { binding, generation } = head;
  return {
    kind: 'tovalin.localfirst.discard-cleanup',
    version: 1,
    binding,
    generation,
    media_ids: own.map(({ media_id }) => media_id),
    media_items: own.filter(({ name }) => !others?.names.has(name)),
    pending_captures: captures.map(({ capture_name }) => capture_name),
    originals_done: false,
  };
}

/** Null if records of another execution are damaged: then no media are deleted, as they might belong to it. */
async function readMediaOfOtherExecutions(tx: StoreTransaction) {
  const { keys, binding } = tx;
  const [queue, active, finished] = await Promise.all([
    tx.readExecutionQueue(),
    tx.get(keys.active),
    tx.get(keys.finished),
  ]);
  // A damaged active index stops the whole discard, as the executions that only it names would be
  // overlooked and their media could be deleted.
  const index = readActiveIndex(active, binding) ?? throwCoded('LOCALFIRST_ACTIVE_INDEX_INVALID');
  const rows = loadFinishedIndex(finished, binding).rows.map(({ id }) => id);
  // An execution can be in several of these lists, and the set reads it once. Its own id must go,
  // or its own media would count as used elsewhere and none would be deleted.
  const ids = new Set([...queue.ids, ...index.ids, ...rows]);
  ids.delete(binding.executionId);
  // in parallel, as there may be thousands of executions, and the transaction blocks all other writes
  const others = await Promise.all(
    [...ids].map(async (id) => readExecutionMedia(await tx.forExecution(id)).catch(() => null)),
  );
  // Failed reads are null and drop out here, so a shorter list reveals them: with three others and
  // two results, the answer is null.
  const held = others.flatMap((other) => other ?? []);
  if (held.length < others.length) return null;
  return {
    mediaIds: new Set(held.flatMap(({ media }) => media.items.map((item) => item.media_id))),
    names: new Set(
      held.flatMap(({ media, pending }) => [
        ...media.items.map((item) => item.name),
        ...pending.items.map((item) => item.capture_name),
      ]),
    ),
  };
}

/**
 * Null if an index names an execution that has no head. The caller treats this like a failed read,
 * as it can't tell which media belong to it.
 */
async function readExecutionMedia(tx: StoreTransaction) {
  const head = await tx.findExecutionHead();
  if (!head) return null;
  const [media, pending] = await Promise.all([tx.readMediaIndex(head), tx.readPendingCaptures(head)]);
  return { media, pending };
}

async function removeExecutionFromIndexes(tx: StoreTransaction): Promise<void> {
  const { executionId } = tx.binding;
  const queue = await tx.readExecutionQueue();
  // An unchanged list is recognized by being the same object, which saves a write if the execution
  // wasn't queued.
  const shorter = removeIdFromList(queue, executionId);
  if (shorter !== queue) tx.put(tx.keys.queue, shorter);
  await tx.removeExecutionFromActiveIndex();
  await removeExecutionFromFinishedIndex(tx);
  await removeExecutionFromWorkIndex(tx);
}

/** Whether a reviewer may return the execution for correction: then it must be possible to download it again. */
const mayBeReturnedForCorrection = ({ error }: HeadRecord) =>
  error === 'LOCALFIRST_EXECUTION_AWAITING_REVIEW';

/**
 * Writes both the index of the scope and a record of this execution. The head's error becomes the
 * reason. A processed execution may have none, and then gets `CONFIRMED_CANCELLED`.
 */
async function markExecutionDiscarded(tx: StoreTransaction, { error }: HeadRecord): Promise<void> {
  const { executionId } = tx.binding;
  const index = parseDiscardedIndex(await tx.get(tx.keys.discardIndex), tx.binding);
  tx.put(tx.keys.discardIndex, addIdToList(index, executionId));
  tx.put(tx.keys.discard, {
    kind: 'tovalin.localfirst.discard',
    version: 1,
    scope: bindingScopeTuple(tx.binding),
    execution_id: executionId,
    discarded_at: new Date().toISOString(),
    reason: error ?? 'CONFIRMED_CANCELLED',
  } satisfies DiscardRecord);
}

/** Deletes drafts and requests as well, as they contain the worker's answers. */
function removeExecutionRecords(tx: StoreTransaction, head: HeadRecord): void {
  // The media index and the pending captures stay, as the cleanup still refers to them:
  // `checkpointDiscardCleanup` removes them at the end. `recReceipt` and `dbReceipt` stay as well.
  const { keys } = tx;
  tx.remove(
    keys.head,
    keys.prepared,
    keys.packet,
    ...head.question_ids.map(keys.answer),
    ...listReconciliationVaultKeys(keys).filter((key) => key !== keys.recReceipt),
    keys.draft,
    keys.draftReceipt,
    keys.dbRequest,
    keys.dbRequestHash,
    keys.dbLegacyHead,
    keys.workItem,
  );
}

/** Discarded executions whose media still have to be deleted, oldest first. */
export async function listDiscardCleanups(tx: StoreTransaction): Promise<{ executionId: string }[]> {
  // An id stays listed until `checkpointDiscardCleanup` is called with `finished`, so an
  // interrupted cleanup turns up again.
  return parseExecutionQueue(await tx.get(tx.keys.cleanupQueue), tx.binding).ids.map((executionId) => ({
    executionId,
  }));
}

export async function readDiscardCleanup(tx: StoreTransaction) {
  const { keys } = tx;
  const stored = await tx.get(keys.cleanup);
  if (stored === null) return null;
  const cleanup = validateMediaCleanupRecord(stored, tx.binding);
  // A head next to a cleanup record means that the execution has a copy again. The media records
  // could then belong to that copy, so the cleanup must not go on.
  if ((await tx.get(keys.head)) !== null) throwCoded('LOCALFIRST_DISCARD_CLEANUP_INVALID');
  return { ...cleanup, referenceKey: keys.mediaIndex, pendingKey: keys.mediaPending };
}

/**
 * Records that the camera originals of the discarded photos are deleted. With `finished`, all files are deleted, and
 * the cleanup ends.
 */
export async function checkpointDiscardCleanup(tx: StoreTransaction, finished: boolean): Promise<void> {
  // Takes two calls, first without `finished` and then with it. Once the cleanup record is gone,
  // further calls do nothing.
  const { keys, binding } = tx;
  const stored = await tx.get(keys.cleanup);
  if (stored === null) return;
  const cleanup = validateMediaCleanupRecord(stored, binding);
  if (!finished) {
    tx.put(keys.cleanup, { ...cleanup, originals_done: true } satisfies MediaCleanupRecord);
    return;
  }
  // Ending the cleanup before the originals are marked as deleted would remove the only list of
  // them.
  if (!cleanup.originals_done) throwCoded('LOCALFIRST_DISCARD_CLEANUP_INVALID');
  // The media records, the cleanup record and the queue entry go together, so that no entry is
  // left without its list.
  tx.remove(keys.mediaIndex, keys.mediaPending, keys.cleanup);
  tx.put(
    keys.cleanupQueue,
    removeIdFromList(parseExecutionQueue(await tx.get(keys.cleanupQueue), binding), binding.executionId),
  );
}
