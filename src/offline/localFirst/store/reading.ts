/**
 * Looks at one execution, or at who waits, and changes nothing. An execution may leave the phone at any moment, since
 * the server takes back what nobody has touched: whether it is there, and what it holds, is one question.
 */
import type { DbFirstReceipt, DbFirstRequest, OfflineBinding } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { compareByLastRefusal, type RefusalHistory } from '../../refusals';
import { type PackageConfirmation, readConfirmation } from '../earlierBuilds/readConfirmation';
import type { AnswerRecord } from '../records/answer';
import { isDamage } from '../records/errorCodes';
import type { HeadRecord } from '../records/head';
import type { MediaIndexItem } from '../records/media';
import type { PreparedRecord } from '../records/prepared';
import { progressOf } from '../records/progress';
import { readActiveIndex } from '../records/scopeIndexes';
import { validateDbFirstReceipt } from '../upload/receiptCheck';
import type { StoreTransaction } from './transaction';

/** All records of one execution, read together. */
export interface LocalRecords {
  head: HeadRecord;
  prepared: PreparedRecord;
  answers: AnswerRecord[];
  mediaAttachments: MediaIndexItem[];
  /** Checked against the request that it is for. */
  dbFirstReceipt: DbFirstReceipt | null;
  /** From a build that sent packages as they are. */
  confirmation: PackageConfirmation | null;
}

/** Whose record it is, with the form it was prepared with; null for an execution that this phone doesn't hold. */
export async function find(tx: StoreTransaction): Promise<OfflineBinding | null> {
  return (await tx.findHead())?.binding ?? null;
}

/** True also for one whose head is damaged: it must not be taken for an execution that only the server has. */
export async function owns(tx: StoreTransaction): Promise<boolean> {
  return (await tx.get(tx.keys.head)) !== null;
}

/** As `owns`, for many at once. */
export async function ownedAmong(tx: StoreTransaction, executionIds: readonly string[]): Promise<string[]> {
  const isOwned = await Promise.all(executionIds.map(async (id) => owns(await tx.forExecution(id))));
  return executionIds.filter((_, place) => isOwned[place]);
}

export async function findPrepared(tx: StoreTransaction) {
  const head = await tx.findHead();
  return head && { head, prepared: await tx.prepared(head) };
}

export async function progress(tx: StoreTransaction) {
  const head = await tx.head();
  // a former version forgets a refusal, and leaves its count behind
  return { ...progressOf(head), errorCode: head.error, refused: head.error ? head.refused : undefined };
}

export async function readMediaAttachments(tx: StoreTransaction): Promise<MediaIndexItem[]> {
  const head = await tx.findHead();
  return head ? (await tx.mediaIndex(head)).items : [];
}

export async function readPendingMedia(tx: StoreTransaction) {
  const head = await tx.findHead();
  const items = head ? (await tx.pendingMedia(head)).items : [];
  return { pendingKey: tx.keys.mediaPending, items };
}

/** In the order of sending. One with a damaged head keeps its place, but nothing can be sent of it. */
export async function queueIds(tx: StoreTransaction): Promise<string[]> {
  const { ids } = await tx.queue();
  const heads = await Promise.all(ids.map(async (id) => (await tx.forExecution(id)).readableHead()));
  return ids.filter((_, place) => heads[place]);
}

/** Finished work that can't be sent because the phone can't read it. It is tried in each run, and nobody waits for it. */
export async function isDamaged(tx: StoreTransaction): Promise<boolean> {
  const head = await tx.readableHead();
  // the server's words come with a sentence
  return !head || (isDamage(head.error) && !head.error_sentence);
}

/** Those with local work; an index that can't be read counts as empty until somebody writes it anew. */
export const draftIds = async (tx: StoreTransaction) =>
  readActiveIndex(await tx.get(tx.keys.active), tx.place)?.ids ?? [];

/** The same in the order in which their drafts are sent. */
export async function drafts(tx: StoreTransaction): Promise<{ id: string; refused?: RefusalHistory }[]> {
  const found = (await draftIds(tx)).map(async (id) => {
    const own = await tx.forExecution(id);
    // one with a damaged head keeps no other waiting
    const head = (await own.get(own.keys.head)) as HeadRecord | null;
    return { id, refused: head?.refused };
  });
  return (await Promise.all(found)).sort((one, other) => compareByLastRefusal(one.refused, other.refused));
}

/** Null for an execution that this phone doesn't hold. Fails rather than show records that contradict each other. */
export async function read(tx: StoreTransaction): Promise<LocalRecords | null> {
  const head = await tx.findHead();
  if (!head) return null;
  const [prepared, answers, media] = await Promise.all([
    tx.prepared(head),
    tx.answers(head),
    tx.mediaIndex(head),
  ]);
  const count = (holds: (record: AnswerRecord) => boolean) => answers.filter(holds).length;
  const agrees =
    count(({ answered }) => answered) === head.answered &&
    count((record) => record.question.obrigatoria) === head.required;
  if (!agrees) throwCoded('LOCALFIRST_PROGRESS_INVALID');
  const [dbFirstReceipt, confirmation] = await Promise.all([
    readProcessedReceipt(tx, head, prepared),
    readConfirmation(tx, head),
  ]);
  return { head, prepared, answers, mediaAttachments: media.items, dbFirstReceipt, confirmation };
}

/** Null until the server has processed the execution. */
export async function readProcessedReceipt(
  tx: StoreTransaction,
  head: HeadRecord,
  { plan }: PreparedRecord,
): Promise<DbFirstReceipt | null> {
  if (head.version !== 2 || head.state !== 'PROCESSADA_SERVIDOR') return null;
  const [stored, request] = await Promise.all([tx.get(tx.keys.dbReceipt), tx.get(tx.keys.dbRequest)]);
  if (request === null) throwCoded('DBFIRST_RECEIPT_INVALID');
  const receipt = await validateDbFirstReceipt(
    stored,
    request as DbFirstRequest,
    head.binding,
    plan.questions,
  );
  return receipt.execution_status === head.processing_status
    ? receipt
    : throwCoded('DBFIRST_RECEIPT_INVALID');
}
