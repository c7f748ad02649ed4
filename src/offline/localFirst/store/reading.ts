/**
 * Reads executions and the queue without changing them. The server may remove an execution that the worker hasn't begun
 * at any moment, so each function checks its existence and reads it in one transaction.
 */
import type { DbFirstReceipt, DbFirstRequest, OfflineBinding } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { compareByLastRefusal, type RefusalHistory } from '../../refusals';
import { type PackageConfirmation, readPackageConfirmation } from '../earlierBuilds/packageConfirmation';
import type { AnswerRecord } from '../records/answer';
import { isDamagedRecordsErrorCode } from '../records/errorCodes';
import type { HeadRecord } from '../records/head';
import type { MediaIndexItem } from '../records/media';
import type { PreparedRecord } from '../records/prepared';
import { toExecutionProgress } from '../records/progress';
import { readActiveIndex } from '../records/scopeIndexes';
import { validateDbFirstReceipt } from '../upload/receiptCheck';
import type { StoreTransaction } from './transaction';

/** All records of one execution, read in one transaction. */
export interface LocalRecords {
  head: HeadRecord;
  prepared: PreparedRecord;
  answers: AnswerRecord[];
  mediaAttachments: MediaIndexItem[];
  /** Validated against the request that it confirms. */
  dbFirstReceipt: DbFirstReceipt | null;
  /** Set if an earlier build sent the execution with `sendPackage`. */
  confirmation: PackageConfirmation | null;
}

/** Returns the execution's binding, or null if the phone doesn't hold the execution. */
export async function find(tx: StoreTransaction): Promise<OfflineBinding | null> {
  return (await tx.findExecutionHead())?.binding ?? null;
}

/** True even if the main record is damaged: the execution must not be mistaken for one that only the server has. */
export async function owns(tx: StoreTransaction): Promise<boolean> {
  return (await tx.get(tx.keys.head)) !== null;
}

export async function filterExecutionsOnPhone(
  tx: StoreTransaction,
  executionIds: readonly string[],
): Promise<string[]> {
  const isOwned = await Promise.all(executionIds.map(async (id) => owns(await tx.forExecution(id))));
  return executionIds.filter((_, place) => isOwned[place]);
}

export async function findPreparedExecution(tx: StoreTransaction) {
  const head = await tx.findExecutionHead();
  return head && { head, prepared: await tx.readPreparedRecord(head) };
}

export async function progress(tx: StoreTransaction) {
  const head = await tx.readExecutionHead();
  // `refused` counts only with an error: former versions cleared `error`, but left `refused` behind
  return {
    ...toExecutionProgress(head),
    errorCode: head.error,
    refused: head.error ? head.refused : undefined,
  };
}

export async function readMediaAttachments(tx: StoreTransaction): Promise<MediaIndexItem[]> {
  const head = await tx.findExecutionHead();
  return head ? (await tx.readMediaIndex(head)).items : [];
}

export async function readPendingMedia(tx: StoreTransaction) {
  const head = await tx.findExecutionHead();
  const items = head ? (await tx.readPendingCaptures(head)).items : [];
  return { pendingKey: tx.keys.mediaPending, items };
}

/**
 * Finished executions, in the order of sending. Those with a damaged main record are left out, but keep their place in
 * the queue.
 */
export async function queueIds(tx: StoreTransaction): Promise<string[]> {
  const { ids } = await tx.readExecutionQueue();
  const heads = await Promise.all(
    ids.map(async (id) => (await tx.forExecution(id)).findReadableExecutionHead()),
  );
  return ids.filter((_, place) => heads[place]);
}

/**
 * Whether a finished execution can't be sent because its records are damaged. Each sync tries it, but the others don't
 * wait for it.
 */
export async function isExecutionDamaged(tx: StoreTransaction): Promise<boolean> {
  const head = await tx.findReadableExecutionHead();
  // if there is a message, the error comes from the server and not from damaged records
  return !head || (isDamagedRecordsErrorCode(head.error) && !head.error_sentence);
}

/** Ids of the executions that the worker has begun. A damaged index counts as empty until it is rebuilt. */
export const draftIds = async (tx: StoreTransaction) =>
  readActiveIndex(await tx.get(tx.keys.active), tx.binding)?.ids ?? [];

/** Executions that may have a draft to send, in the order of sending. */
export async function listBegunExecutions(
  tx: StoreTransaction,
): Promise<{ id: string; refused?: RefusalHistory }[]> {
  const found = (await draftIds(tx)).map(async (id) => {
    const own = await tx.forExecution(id);
    // not validated, so that a damaged record doesn't stop the other drafts
    const head = (await own.get(own.keys.head)) as HeadRecord | null;
    return { id, refused: head?.refused };
  });
  return (await Promise.all(found)).sort((one, other) => compareByLastRefusal(one.refused, other.refused));
}

/** Null if the phone doesn't hold the execution. Throws if its records contradict each other. */
export async function read(tx: StoreTransaction): Promise<LocalRecords | null> {
  const head = await tx.findExecutionHead();
  if (!head) return null;
  const [prepared, answers, media] = await Promise.all([
    tx.readPreparedRecord(head),
    tx.readAnswers(head),
    tx.readMediaIndex(head),
  ]);
  const count = (holds: (record: AnswerRecord) => boolean) => answers.filter(holds).length;
  const agrees =
    count(({ answered }) => answered) === head.answered &&
    count((record) => record.question.obrigatoria) === head.required;
  if (!agrees) throwCoded('LOCALFIRST_PROGRESS_INVALID');
  const [dbFirstReceipt, confirmation] = await Promise.all([
    readReceiptOfProcessedExecution(tx, head, prepared),
    readPackageConfirmation(tx, head),
  ]);
  return { head, prepared, answers, mediaAttachments: media.items, dbFirstReceipt, confirmation };
}

/** Null until the server has processed the execution. */
export async function readReceiptOfProcessedExecution(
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
