/**
 * Drafts bring answers to the server before the worker has finished. Until the server confirms a draft, the same draft
 * is sent again; later changes go into the next one.
 */
import { isAcceptedByServer } from '../../../../form/localFirstState';
import type {
  DbFirstReceipt,
  DbFirstRequest,
  LocalPackage,
  QuestionIntent,
} from '../../../../form/records/uploadRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { randomUuid } from '../../../../text/data/identifiers';
import { listAnswerChanges } from '../../records/answer';
import {
  type DraftCheckpoint,
  type DraftCheckpointRecord,
  validateDraftCheckpoint,
} from '../../records/draftCheckpoint';
import type { HeadRecord } from '../../records/head';
import { validateDbFirstReceipt } from '../../upload/receiptCheck';
import type { StoreTransaction } from '../transaction';
import { buildExecutionPackage } from './localPackage';

/** Null if the execution has no draft yet. */
export async function loadDraftCheckpoint(
  tx: StoreTransaction,
  head: HeadRecord,
): Promise<DraftCheckpoint | null> {
  const [record, receipt] = await Promise.all([tx.get(tx.keys.draft), tx.get(tx.keys.draftReceipt)]);
  if (record === null) return null;
  const checkpoint = await validateDraftCheckpoint(record, head);
  if (receipt === null) return { ...checkpoint, receipt };
  const { plan } = await tx.readPreparedRecord(head);
  const { request } = checkpoint;
  return {
    ...checkpoint,
    receipt: await validateDbFirstReceipt(receipt, request, head.binding, plan.questions),
  };
}

/** Whether the server holds all that the worker has entered so far. */
export function isDraftUpToDate(tx: StoreTransaction, head: HeadRecord): Promise<boolean> {
  // memoised, as it reads every answer: otherwise, counting pending work after each save would read all executions
  return tx.memoiseUntilExecutionChanges(async () => {
    const last = await loadDraftCheckpoint(tx, head);
    if (!last?.receipt || (await tx.readPendingCaptures(head)).items.length > 0) return false;
    const { original_package, intents } = await buildDraftContent(tx, head);
    return last.content_digest === (await digestDraftContent(original_package, intents));
  });
}

/** Returns the draft to send, or null if the server has all answers or there are none. */
export async function reserveDraft(tx: StoreTransaction): Promise<DbFirstRequest | null> {
  const head = await tx.findExecutionHead();
  if (head?.state !== 'EM_PREENCHIMENTO_LOCAL' || (await isDraftUpToDate(tx, head))) return null;
  const last = await loadDraftCheckpoint(tx, head);
  if (last && !last.receipt) return last.request;
  if (!last && !head.started) return null;

  const { original_package, intents } = await buildDraftContent(tx, head);
  const request: DbFirstRequest = {
    kind: 'tovalin.mobile.db-first-upload',
    version: 2,
    operation_id: randomUuid(),
    original_package,
    finish_requested: false,
    intents,
    draft_sync: {
      base_revision: last?.receipt?.draft_revision ?? original_package.base_revision,
      ...(last?.receipt && { previous_operation_id: last.receipt.operation_id }),
    },
  };
  const { binding, generation } = head;
  tx.put(tx.keys.draft, {
    kind: 'tovalin.localfirst.draft-checkpoint',
    version: 1,
    binding,
    generation,
    content_digest: await digestDraftContent(original_package, intents),
    request_digest: await digestCanonicalJson(request),
    request,
  } satisfies DraftCheckpointRecord);
  tx.remove(tx.keys.draftReceipt);
  return request;
}

/**
 * Returns the last draft if its receipt is missing. The server must have this draft before the finish, which builds on
 * it.
 */
export async function readUnconfirmedDraft(tx: StoreTransaction): Promise<DbFirstRequest | null> {
  const last = await loadDraftCheckpoint(tx, await tx.readExecutionHead());
  return last && !last.receipt ? last.request : null;
}

/** Throws while a camera photo isn't stored yet, as the draft would lack it. */
async function buildDraftContent(tx: StoreTransaction, head: HeadRecord) {
  const [prepared, answers, media, pending] = await Promise.all([
    tx.readPreparedRecord(head),
    tx.readAnswers(head),
    tx.readMediaIndex(head),
    tx.readPendingCaptures(head),
  ]);
  if (pending.items.length > 0) throwCoded('LOCALFIRST_MEDIA_PENDING_CUSTODY');
  return {
    original_package: buildExecutionPackage({ head, prepared, answers, media }, 2),
    intents: listAnswerChanges(answers),
  };
}

/** Digest of what the worker entered, without the ids and times that are new in every package. */
function digestDraftContent(packet: LocalPackage, intents: QuestionIntent[]): Promise<string> {
  const { answers, media_items, observacao_final, geolocalizacao_inicio } = packet;
  return digestCanonicalJson({ answers, intents, media_items, observacao_final, geolocalizacao_inicio });
}

export async function confirmDraft(tx: StoreTransaction, given: unknown): Promise<DbFirstReceipt> {
  const head = await tx.readExecutionHead();
  const draft = await loadDraftCheckpoint(tx, head);
  const isFinished = head.package_id && !isAcceptedByServer(head);
  if (!draft || (head.state !== 'EM_PREENCHIMENTO_LOCAL' && !isFinished)) {
    throwCoded('DBFIRST_DRAFT_CHECKPOINT_INVALID');
  }
  const { plan } = await tx.readPreparedRecord(head);
  const receipt = await validateDbFirstReceipt(given, draft.request, head.binding, plan.questions);
  if (draft.receipt && !sameJsonContent(draft.receipt, receipt)) throwCoded('DBFIRST_RECEIPT_CHANGED');
  tx.put(tx.keys.draftReceipt, receipt);
  tx.put(tx.keys.head, { ...head, draft_confirmed: true, refused: undefined } satisfies HeadRecord);
  return receipt;
}
