/**
 * Removes copies of executions that the phone no longer needs, as the server took them back before the worker began,
 * reopened them after processing, or they were continued elsewhere. Answers that weren't sent are never removed.
 */
import { isAcceptedByServer } from '../../../form/localFirstState';
import { parseWorkIndex, removeWorkIndexRows } from '../../workPackage/workPackageRecords';
import type { HeadRecord } from '../records/head';
import { listReconciliationVaultKeys } from '../records/keys';
import type { MediaPending } from '../records/media';
import { loadFinishedIndex, readActiveIndex } from '../records/scopeIndexes';
import { isDraftUpToDate } from './sending/drafts';
import type { StoreTransaction } from './transaction';

/** Whether the worker has entered no answer, media or position yet. */
export async function isExecutionUntouched(tx: StoreTransaction, head: HeadRecord): Promise<boolean> {
  const { started, state, geolocalizacao_inicio, geolocalizacao_fim } = head;
  if (started || state !== 'EM_PREENCHIMENTO_LOCAL' || geolocalizacao_inicio || geolocalizacao_fim)
    return false;
  const [media, pending, packet] = await Promise.all([
    tx.readMediaIndex(head),
    tx.readPendingCaptures(head),
    tx.get(tx.keys.packet),
  ]);
  return media.items.length === 0 && pending.items.length === 0 && packet === null;
}

/** Whether the phone holds anything that the worker entered, including camera photos that aren't stored yet. */
export async function hasWorkerInput(tx: StoreTransaction): Promise<boolean> {
  const head = await tx.findExecutionHead();
  return head !== null && !(await isExecutionUntouched(tx, head));
}

/**
 * Removes the copy unless it holds something that the worker entered. Also returns true if there is no copy, or if the
 * server has accepted the execution, whose copy stays readable.
 */
export async function retirePristine(tx: StoreTransaction): Promise<boolean> {
  const head = await tx.findExecutionHead();
  if (!head || isAcceptedByServer(head)) return true;
  if (!(await isExecutionUntouched(tx, head))) return false;
  const { keys } = tx;
  // the empty answers stay, as the next preparation overwrites them
  tx.remove(
    keys.head,
    keys.prepared,
    ...listReconciliationVaultKeys(keys),
    keys.mediaIndex,
    keys.mediaPending,
    keys.workItem,
  );
  await tx.removeExecutionFromActiveIndex();
  await removeExecutionFromWorkIndex(tx);
  return true;
}

/**
 * Removes the copy of an execution that was finished on this phone and that the server has reopened, for a correction
 * or because something was missing. It isn't marked as discarded, as it will be prepared again. Returns the media whose
 * bytes may still be on the phone, or null if there is no processed copy. `assertReopened` throws if the server
 * reported the execution as open before it accepted this copy. It runs inside the transaction, so that no receipt can
 * arrive between the check and the removal.
 */
export async function removeProcessedExecutionCopy(
  tx: StoreTransaction,
  assertReopened: () => void,
): Promise<string[] | null> {
  const head = await tx.findExecutionHead();
  if (!head || !isAcceptedByServer(head)) return null;
  assertReopened();
  return removeExecutionCopyAndListMedia(tx, head);
}

/**
 * Removes the copy of an execution that was begun on this phone and continued in a browser or a review. Null if the
 * copy holds anything that the server lacks.
 */
export async function removeFullySentExecutionCopy(tx: StoreTransaction): Promise<string[] | null> {
  const head = await tx.findExecutionHead();
  const isHeldThere = head !== null && head.package_id === null && (await isDraftUpToDate(tx, head));
  return isHeldThere ? removeExecutionCopyAndListMedia(tx, head) : null;
}

/**
 * Removes a damaged or outdated copy, unless the active index or the queue shows that it holds answers. Neither
 * contains executions that the server has just accepted: `assertReopened` must throw for these.
 */
export async function removeExecutionCopyIfUnused(
  tx: StoreTransaction,
  assertReopened: () => void = () => {},
): Promise<boolean> {
  const { keys, binding } = tx;
  const active = readActiveIndex(await tx.get(keys.active), binding);
  // if the active index is damaged, the copy may hold answers
  if (!active || [...active.ids, ...(await tx.readExecutionQueue()).ids].includes(binding.executionId))
    return false;
  const captures = (await tx.get(keys.mediaPending)) as Partial<MediaPending> | null;
  if (captures !== null && captures.items?.length !== 0) {
    // camera photos that aren't stored yet don't add the execution to the index
    await tx.addExecutionToActiveIndex();
    return false;
  }
  assertReopened();
  await removeAllExecutionRecords(tx);
  return true;
}

async function removeExecutionCopyAndListMedia(tx: StoreTransaction, head: HeadRecord): Promise<string[]> {
  const media = await tx.readMediaIndex(head);
  await removeAllExecutionRecords(tx, head.question_ids);
  return media.items.map(({ media_id }) => media_id);
}

/** Without `answeredIds`, the answers stay until the next preparation overwrites them. */
async function removeAllExecutionRecords(
  tx: StoreTransaction,
  answeredIds: readonly string[] = [],
): Promise<void> {
  const { keys } = tx;
  tx.remove(
    keys.head,
    keys.prepared,
    ...answeredIds.map(keys.answer),
    keys.packet,
    `${keys.packet}:receipt`,
    keys.mediaIndex,
    keys.mediaPending,
    keys.draft,
    keys.draftReceipt,
    keys.dbRequest,
    keys.dbRequestHash,
    keys.dbReceipt,
    keys.dbLegacyHead,
    ...listReconciliationVaultKeys(keys),
    keys.workItem,
  );
  await tx.removeExecutionFromActiveIndex();
  await removeExecutionFromFinishedIndex(tx);
  await removeExecutionFromWorkIndex(tx);
}

/** An execution in this index counts as finished, and couldn't be finished again. */
export async function removeExecutionFromFinishedIndex(tx: StoreTransaction): Promise<void> {
  const index = loadFinishedIndex(await tx.get(tx.keys.finished), tx.binding);
  const rows = index.rows.filter(({ id }) => id !== tx.binding.executionId);
  if (rows.length < index.rows.length) tx.put(tx.keys.finished, { ...index, rows });
}

/** To be called when the work item is removed: the server doesn't send executions that this index still contains. */
export async function removeExecutionFromWorkIndex(tx: StoreTransaction): Promise<void> {
  const { executionId } = tx.binding;
  const index = parseWorkIndex(await tx.get(tx.keys.workIndex), tx.binding);
  const isNamed = index.rows.some(({ id }) => id === executionId);
  if (isNamed) tx.put(tx.keys.workIndex, removeWorkIndexRows(index, new Set([executionId])));
}
