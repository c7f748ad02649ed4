/**
 * Uploads finished executions. Only the first one in the queue that isn't damaged may be sent. Its request is stored
 * before it is sent: after a lost response it is repeated byte for byte, so the server doesn't process it twice. The
 * execution leaves the queue when the server's receipt is stored.
 */
import { isAcceptedByServer } from '../../../../form/localFirstState';
import type { DbFirstReceipt, DbFirstRequest, LocalPackage } from '../../../../form/records/uploadRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isUuid, randomUuid } from '../../../../text/data/identifiers';
import { isRecord } from '../../../../text/data/records';
import { readReconciliationOperationId } from '../../earlierBuilds/earlierReconciliation';
import { listAnswerChanges } from '../../records/answer';
import type { DraftCheckpoint } from '../../records/draftCheckpoint';
import type { HeadRecord } from '../../records/head';
import { type QueueRecord, removeIdFromList } from '../../records/scopeIndexes';
import { isDiscardedByServer } from '../../upload/dispositions';
import { countAcceptedAnswers } from '../../upload/projections';
import { validateDbFirstReceipt } from '../../upload/receiptCheck';
import { isExecutionDamaged } from '../reading';
import type { StoreTransaction } from '../transaction';
import { loadDraftCheckpoint } from './drafts';
import { readFinishedPackage } from './localPackage';

/** Returns the request for the finish. It is built and stored at the first call, and the same at every retry. */
export async function reserveDbFirst(tx: StoreTransaction): Promise<DbFirstRequest> {
  const { keys } = tx;
  const head = await tx.readExecutionHead();
  await assertExecutionIsNextInQueue(tx);
  // a download may have reported the cancellation since the queue was read
  if (head.state === 'CONFLITO' && head.error === 'LOCALFIRST_EXECUTION_CANCELLED') throwCoded(head.error);
  if (head.state === 'EM_PREENCHIMENTO_LOCAL' || isAcceptedByServer(head)) throwCoded('DBFIRST_NOT_SENDABLE');
  const packet = await readFinishedPackage(tx, head);
  const stored = await tx.get(keys.dbRequest);
  const request =
    stored === null
      ? await buildFinishRequestAfterDraft(tx, head, packet)
      : await validateStoredFinishRequest(tx, head, stored);
  if (stored === null) {
    if ((await tx.get(keys.dbLegacyHead)) === null) tx.put(keys.dbLegacyHead, head);
    tx.put(keys.dbRequest, request);
    tx.put(keys.dbRequestHash, await digestCanonicalJson(request));
  }
  tx.put(keys.head, {
    ...head,
    version: 2,
    processing_policy: 'DB_FIRST_1',
    state: 'SINCRONIZANDO',
    error: null,
  } satisfies HeadRecord);
  return request;
}

async function assertExecutionIsNextInQueue(tx: StoreTransaction): Promise<QueueRecord> {
  const queue = await tx.readExecutionQueue();
  for (const id of queue.ids) {
    if (id === tx.binding.executionId) return queue;
    if (!(await isExecutionDamaged(await tx.forExecution(id)))) break;
  }
  return throwCoded('DBFIRST_FIFO_BLOCKED');
}

async function buildFinishRequestAfterDraft(tx: StoreTransaction, head: HeadRecord, packet: LocalPackage) {
  const draft = await loadDraftCheckpoint(tx, head);
  if (draft && (!draft.receipt?.draft_revision || packet.version !== 2)) {
    throwCoded('DBFIRST_DRAFT_REPLAY_PENDING');
  }
  return buildFinishRequest(tx, head, packet, draft);
}

/** Also used before the execution is finished, to check the size of the upload. */
export async function buildFinishRequest(
  tx: StoreTransaction,
  head: HeadRecord,
  original_package: LocalPackage,
  draft: DraftCheckpoint | null,
): Promise<DbFirstRequest> {
  const { version } = original_package;
  const legacy_operation_id = await readReconciliationOperationId(tx, head, original_package);
  return {
    kind: 'tovalin.mobile.db-first-upload',
    version,
    operation_id: randomUuid(),
    original_package,
    finish_requested: true,
    intents: listAnswerChanges(await tx.readAnswers(head)),
    ...(legacy_operation_id && { legacy_operation_id }),
    ...(draft?.receipt?.draft_revision && {
      draft_sync: {
        base_revision: draft.receipt.draft_revision,
        previous_operation_id: draft.receipt.operation_id,
      },
    }),
  };
}

async function validateStoredFinishRequest(
  tx: StoreTransaction,
  head: HeadRecord,
  stored: unknown,
): Promise<DbFirstRequest> {
  const isOwn =
    isRecord(stored) &&
    stored.kind === 'tovalin.mobile.db-first-upload' &&
    isUuid(stored.operation_id) &&
    isRecord(stored.original_package) &&
    stored.version === stored.original_package.version &&
    (await digestCanonicalJson(stored.original_package)) === head.package_digest &&
    (await digestCanonicalJson(stored)) === (await tx.get(tx.keys.dbRequestHash));
  return isOwn ? (stored as unknown as DbFirstRequest) : throwCoded('DBFIRST_REQUEST_INVALID');
}

/** Stores the server's receipt. If the same receipt arrives again, nothing changes. */
export async function confirmDbFirst(tx: StoreTransaction, given: unknown): Promise<DbFirstReceipt> {
  const { keys } = tx;
  const head = await tx.readExecutionHead();
  if (head.version !== 2) throwCoded('DBFIRST_REQUEST_INVALID');
  const request = await validateStoredFinishRequest(tx, head, await tx.get(keys.dbRequest));
  const { plan } = await tx.readPreparedRecord(head);
  const receipt = await validateDbFirstReceipt(given, request, head.binding, plan.questions);
  const known = await tx.get(keys.dbReceipt);
  if (known !== null) {
    return sameJsonContent(known, receipt) ? receipt : throwCoded('DBFIRST_RECEIPT_CHANGED');
  }

  const queue = await assertExecutionIsNextInQueue(tx);
  if (head.state === 'EM_PREENCHIMENTO_LOCAL' || head.state === 'CONFIRMADA_SERVIDOR') {
    throwCoded('DBFIRST_NOT_SENDABLE');
  }
  tx.put(keys.dbReceipt, receipt);
  tx.put(keys.head, {
    ...head,
    state: 'PROCESSADA_SERVIDOR',
    processing_status: receipt.execution_status,
    accepted_answered: countAcceptedAnswers(receipt, plan.questions),
    error: null,
  } satisfies HeadRecord);
  tx.put(keys.queue, removeIdFromList(queue, tx.binding.executionId));
  await (resultNeedsWorkerAttention(receipt)
    ? tx.addExecutionToActiveIndex()
    : tx.removeExecutionFromActiveIndex());
  return receipt;
}

/** Whether the worker must see the result: the server discarded the answers, or expects more. */
const resultNeedsWorkerAttention = (receipt: DbFirstReceipt) =>
  isDiscardedByServer(receipt) || ['PENDENTE', 'EM_ANDAMENTO'].includes(receipt.execution_status);
