/**
 * Lets go of executions that the phone no longer needs: one that the server has taken back before anybody touched it,
 * one that it has processed and now sends again, and one that went on elsewhere. What a worker has entered and not sent
 * never goes here.
 */
import { isAcceptedByServer } from '../../../form/localFirstState';
import { loadWorkIndex, withoutRows } from '../../workPackage/workRecords';
import type { HeadRecord } from '../records/head';
import { reconciliationKeys } from '../records/keys';
import type { MediaPending } from '../records/media';
import { loadFinishedIndex, readActiveIndex } from '../records/scopeIndexes';
import { isDraftCurrent } from './sending/drafts';
import type { StoreTransaction } from './transaction';

/** Nobody has answered, photographed or measured anything yet. */
export async function isUntouched(tx: StoreTransaction, head: HeadRecord): Promise<boolean> {
  const { started, state, geolocalizacao_inicio, geolocalizacao_fim } = head;
  if (started || state !== 'EM_PREENCHIMENTO_LOCAL' || geolocalizacao_inicio || geolocalizacao_fim)
    return false;
  const [media, pending, packet] = await Promise.all([
    tx.mediaIndex(head),
    tx.pendingMedia(head),
    tx.get(tx.keys.packet),
  ]);
  return media.items.length === 0 && pending.items.length === 0 && packet === null;
}

/** The phone holds something of the worker's, be it a photo that is still with the camera. */
export async function isBegun(tx: StoreTransaction): Promise<boolean> {
  const head = await tx.findHead();
  return head !== null && !(await isUntouched(tx, head));
}

/** True when nothing is left behind that somebody would miss. What the server has settled stays to be looked at. */
export async function retirePristine(tx: StoreTransaction): Promise<boolean> {
  const head = await tx.findHead();
  if (!head || isAcceptedByServer(head)) return true;
  if (!(await isUntouched(tx, head))) return false;
  const { keys } = tx;
  // the answers are blank, and the next preparation writes over them
  tx.remove(
    keys.head,
    keys.prepared,
    ...reconciliationKeys(keys),
    keys.mediaIndex,
    keys.mediaPending,
    keys.workItem,
  );
  await tx.deactivate();
  await leaveWorkIndex(tx);
  return true;
}

/**
 * Makes room for an execution that comes back open although this phone had finished it: a correction was asked for,
 * or something was still missing. It isn't marked as discarded, since it is to be prepared again. Returns the media
 * whose bytes the phone may still hold; null where there is no processed copy. `assertReopened` throws when the server
 * said so before it took this very copy: only here, nothing can come between that question and the removal.
 */
export async function removeProcessed(
  tx: StoreTransaction,
  assertReopened: () => void,
): Promise<string[] | null> {
  const head = await tx.findHead();
  if (!head || !isAcceptedByServer(head)) return null;
  assertReopened();
  return removeCopy(tx, head);
}

/**
 * Makes room for an execution that was begun here and went on at a desk or in a review. Null when the phone's copy
 * holds anything that the server doesn't.
 */
export async function removeDrafted(tx: StoreTransaction): Promise<string[] | null> {
  const head = await tx.findHead();
  const isHeldThere = head !== null && head.package_id === null && (await isDraftCurrent(tx, head));
  return isHeldThere ? removeCopy(tx, head) : null;
}

/**
 * Makes room for a copy that can't be read, or not be used any more, unless it holds work. Whatever the worker does to an
 * execution puts it on a list; those that stay are shown as conflicts. What the server has just taken has left the lists,
 * too: `assertReopened` as for `removeProcessed`.
 */
export async function removeUnlisted(
  tx: StoreTransaction,
  assertReopened: () => void = () => {},
): Promise<boolean> {
  const { keys, place } = tx;
  const active = readActiveIndex(await tx.get(keys.active), place);
  // where that list is damaged, too, nobody can tell
  if (!active || [...active.ids, ...(await tx.queue()).ids].includes(place.executionId)) return false;
  const captures = (await tx.get(keys.mediaPending)) as Partial<MediaPending> | null;
  if (captures !== null && captures.items?.length !== 0) {
    // a photo that is still with the camera has put it on none
    await tx.activate();
    return false;
  }
  assertReopened();
  await removeRecords(tx);
  return true;
}

async function removeCopy(tx: StoreTransaction, head: HeadRecord): Promise<string[]> {
  const media = await tx.mediaIndex(head);
  await removeRecords(tx, head.question_ids);
  return media.items.map(({ media_id }) => media_id);
}

/** Answers that stay are written over by the next preparation. */
async function removeRecords(tx: StoreTransaction, answeredIds: readonly string[] = []): Promise<void> {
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
    ...reconciliationKeys(keys),
    keys.workItem,
  );
  await tx.deactivate();
  await leaveFinishedIndex(tx);
  await leaveWorkIndex(tx);
}

/** An execution that is in it counts as finished, and can't be finished again. */
export async function leaveFinishedIndex(tx: StoreTransaction): Promise<void> {
  const index = loadFinishedIndex(await tx.get(tx.keys.finished), tx.place);
  const rows = index.rows.filter(({ id }) => id !== tx.place.executionId);
  if (rows.length < index.rows.length) tx.put(tx.keys.finished, { ...index, rows });
}

/** Together with the item: the server sends nothing again that the index still names. */
export async function leaveWorkIndex(tx: StoreTransaction): Promise<void> {
  const { executionId } = tx.place;
  const index = loadWorkIndex(await tx.get(tx.keys.workIndex), tx.place);
  const isNamed = index.rows.some(({ id }) => id === executionId);
  if (isNamed) tx.put(tx.keys.workIndex, withoutRows(index, new Set([executionId])));
}
