/**
 * Answers of an execution that is started without a connection: the first one starts it on the server, then the others
 * are sent one by one.
 */
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid } from '../../../text/data/identifiers';
import { hasSameMemberValues } from '../../../text/data/records';
import type { StoreTransaction } from '../../localFirst/store/transaction';
import { isQuestionAnswered, normalizeAnswerPayload } from '../../localFirst/storedAnswers';
import { requireRecord } from '../../localFirst/vaultEntries';
import {
  confirmOutboxOperation,
  enqueueOutboxOperation,
  replaceOutboxOperation,
} from '../../outbox/outboxOperations';
import type { OfflineAnswerOperation, OfflineReceipt } from '../../outbox/outboxRecords';
import { assertNoAnswersInOutbox } from './prepareStart';
import { hasUnsentAnswers } from './readStart';
import {
  mergeConfirmedAnswer,
  now,
  requireActiveOfflineStart,
  storeQuestionRecord,
  updateOfflineStartRecord,
} from './startProgress';
import { buildStart2AnswerBody } from './startReceipt';
import type { StartQuestionRecord, StartRecords } from './startRecords';

interface QuestionEntry {
  question: FormQuestion;
  record: StartQuestionRecord;
}

/**
 * Both parts are needed: the question to check and describe an answer, the record to store it. An
 * id that is missing from either throws.
 */
function requireQuestionWithRecord(
  { preparation, questions }: StartRecords,
  questionId: string,
): QuestionEntry {
  const question = preparation.questions.find(({ id }) => id === questionId);
  const record = questions.find(({ question_id }) => question_id === questionId);
  return question && record ? { question, record } : throwCoded('START2_INVALID_QUESTION');
}

/**
 * Takes one of three ways. The first real answer starts the execution. A new version of it goes to
 * next_draft until the receipt arrives. Other answers go to the record of their question. For
 * example, 12 starts the execution, 13 for the same question waits in next_draft, and a note for
 * another question becomes a draft.
 */
export async function saveAnswer(tx: StoreTransaction, received: AnswerPayload): Promise<void> {
  const records = await requireActiveOfflineStart(tx);
  const { context } = records;
  const { first, receipt, state } = context;
  const entry = requireQuestionWithRecord(records, received.pergunta_id);
  const payload = normalizeAnswerPayload(entry.question, received);
  // An empty answer can't start an execution, as isValidStartingAnswer would reject it. It falls
  // through to the last branch and becomes a draft.
  if (!first && isQuestionAnswered(entry.question, payload)) {
    await startExecutionWithAnswer(tx, records, entry, payload);
  } else if (first && !receipt && first.question_id === received.pergunta_id) {
    // Going back to the value of the first request removes the later version: after 12, 13 and 12
    // again, nothing is left to send after the start.
    const next_draft = sameJsonContent(payload, first.payload) ? undefined : payload;
    updateOfflineStartRecord(tx, context, { first: { ...first, next_draft, updated_at: now() } });
  } else {
    await storeQuestionRecord(tx, addAnswerToQueueOrDraft(entry, payload));
    // SYNCED together with a draft would be invalid at the next read, and listUnsentExecutionIds
    // would pass over the execution.
    if (state === 'SYNCED') updateOfflineStartRecord(tx, context, { state: 'START_CONFIRMED' });
  }
}

async function startExecutionWithAnswer(
  tx: StoreTransaction,
  { context, preparation }: StartRecords,
  entry: QuestionEntry,
  payload: AnswerPayload,
): Promise<void> {
  // Checked again although the preparation did so, because the outbox may have received answers
  // since then.
  await assertNoAnswersInOutbox(tx);
  // Only the operation is used. The queue that comes with it is discarded, as the question's own
  // operations must stay empty until the server confirms the start.
  const { operation } = enqueueAnswer(entry, payload, preparation.base_revision);
  const first = {
    ...operation,
    answer_type: entry.question.tipo_pergunta_codigo,
    pending_start: true as const,
    start_contract: 1 as const,
    snapshot_digest: context.binding.snapshotDigest,
  };
  // Removes an empty answer that was drafted earlier. Otherwise it would be sent after the start
  // and replace the newer answer.
  await storeQuestionRecord(tx, { ...entry.record, draft: null });
  // The operation, its digest and both states must change together, since isValidOfflineStart
  // compares them with each other.
  updateOfflineStartRecord(tx, context, {
    first,
    initial_digest: await digestCanonicalJson(buildStart2AnswerBody(first)),
    state: 'START_PENDING',
    local_status: 'EM_ANDAMENTO',
  });
}

/**
 * If an earlier answer to the question waits to be sent, queues the new one after it. Otherwise stores a draft, so that
 * only the last version is sent.
 */
function addAnswerToQueueOrDraft(
  { question, record }: QuestionEntry,
  payload: AnswerPayload,
): StartQuestionRecord {
  // There may be confirmed operations before it; the first one that isn't confirmed decides.
  const waiting = record.operations.find(({ state }) => state !== 'CONFIRMED');
  if (!waiting) return { ...record, draft: payload };
  // The waiting operation already has this value, so a later version queued behind it is no longer
  // wanted and is removed.
  if (sameJsonContent(waiting.payload, payload)) {
    const { next_draft: _, ...unchanged } = waiting;
    return {
      ...record,
      operations: replaceOutboxOperation(record.operations, { ...unchanged, updated_at: now() }),
    };
  }
  // Passes the base revision of the waiting operation, as the server hasn't confirmed a newer one.
  return {
    ...record,
    operations: enqueueAnswer({ question, record }, payload, waiting.base_revision).operations,
  };
}

/**
 * The callers differ in the base revision: the plan's for the start, the waiting operation's for a
 * later version, and the record's own for a draft.
 */
const enqueueAnswer = ({ question, record }: QuestionEntry, payload: AnswerPayload, baseRevision: string) =>
  enqueueOutboxOperation(
    record.operations,
    {
      protocol: 2,
      answerType: question.tipo_pergunta_codigo,
      executionId: record.binding.executionId,
      questionId: question.id,
      responseId: record.response_id,
      payload,
      baseRevision,
    },
    now(),
  );

/** Marks the next answer as being sent, in the order of the questions. Returns null if the server has all answers. */
export async function reserveNext(tx: StoreTransaction): Promise<OfflineAnswerOperation | null> {
  const records = await requireActiveOfflineStart(tx);
  const { context, questions } = records;
  // The start must be confirmed first, because the other questions get their base revisions
  // through it.
  if (!context.receipt) throwCoded('START2_WAIT_FOR_START_RECEIPT');
  const unsent = questions.find(hasUnsentAnswers);
  if (!unsent) {
    updateOfflineStartRecord(tx, context, { state: 'SYNCED' });
    return null;
  }
  const record = moveDraftAnswerToQueue(requireQuestionWithRecord(records, unsent.question_id));
  const next = record.operations.find(({ state }) => state !== 'CONFIRMED');
  // Stops at an operation that is already being sent or in conflict, and doesn't go on to the next
  // question. A draft that couldn't be queued for lack of a revision ends here too.
  if (next?.state !== 'PENDING') return throwCoded('START2_ANSWER_NOT_SENDABLE');
  const sending: OfflineAnswerOperation = { ...next, state: 'SENDING', updated_at: now() };
  // The state is stored before the caller gets the operation, so the phone still knows that it may
  // have been sent if no response arrives.
  await storeQuestionRecord(tx, {
    ...record,
    operations: replaceOutboxOperation(record.operations, sending),
  });
  updateOfflineStartRecord(tx, context, { state: 'SYNCING' });
  return sending;
}

function moveDraftAnswerToQueue({ question, record }: QuestionEntry): StartQuestionRecord {
  const { draft, revision, operations } = record;
  const isWaiting = operations.some(({ state }) => state !== 'CONFIRMED');
  // A draft is queued only when the operations before it are confirmed, since its base is the
  // revision they leave behind. In the other cases the record is returned unchanged.
  if (!draft || !revision || isWaiting) return record;
  return {
    ...record,
    draft: null,
    operations: enqueueAnswer({ question, record }, draft, revision).operations,
  };
}

/** Stores the server's receipt. If it arrives twice, the second one changes nothing. */
export async function confirmAnswer(
  tx: StoreTransaction,
  { question_id, operation_id }: OfflineAnswerOperation,
  received: unknown,
): Promise<void> {
  const records = await requireActiveOfflineStart(tx);
  const { record } = requireQuestionWithRecord(records, question_id);
  const operation = record.operations.find((candidate) => candidate.operation_id === operation_id);
  const answer = requireRecord(received);
  // The receipt is validated before the state is looked at, so a second copy must be valid too.
  if (!operation || !isValidAnswerReceipt(operation, answer)) return throwCoded('START2_RECEIPT_INVALID');
  const receipt = answer.offline_receipt as OfflineReceipt;
  // Returns before any put. Storing an old receipt again could set the revision back after a newer
  // answer was confirmed.
  if (operation.state === 'CONFIRMED') {
    const isSame = sameJsonContent(operation.offline_receipt, receipt);
    return isSame ? undefined : throwCoded('START2_RECEIPT_CHANGED');
  }
  // The new revision becomes the base of the next draft, and the response id is passed on with the
  // operation made from it.
  const changed: StartQuestionRecord = {
    ...record,
    operations: confirmOutboxOperation(record.operations, operation, receipt, now()),
    revision: receipt.result_revision,
    response_id: receipt.response_id,
    confirmed: mergeConfirmedAnswer(answer, operation.payload),
  };
  // The list still holds the old record with its unconfirmed operation, so the changed one is put
  // in its place by identity. If another question has a draft, the state becomes SYNCING,
  // otherwise SYNCED.
  const isUnsent = records.questions.some((each) => hasUnsentAnswers(each === record ? changed : each));
  await storeQuestionRecord(tx, changed);
  updateOfflineStartRecord(tx, records.context, { state: isUnsent ? 'SYNCING' : 'SYNCED' });
}

/**
 * Compares the reply with the operation that was sent, so that a receipt for another question,
 * execution or base revision isn't stored.
 */
function isValidAnswerReceipt(operation: OfflineAnswerOperation, answer: Record<string, unknown>): boolean {
  const receipt = requireRecord(answer.offline_receipt);
  const { operation_id, base_revision, question_id, execution_id, response_id, method } = operation;
  const { confirmed_at } = receipt;
  // With POST, the response id only has to match the id of the returned answer. With another
  // method it must also be the one the operation was sent with. A receipt with pending_start is
  // refused, as it belongs to a start. A confirmed_at that Date.parse can't read gives NaN and
  // fails.
  return (
    hasSameMemberValues(answer, { pergunta_id: question_id, execucao_id: execution_id }) &&
    hasSameMemberValues(receipt, { protocol: 2, state: 'CONFIRMED', operation_id, base_revision }) &&
    receipt.pending_start === undefined &&
    isSha256Hex(receipt.result_revision) &&
    isUuid(receipt.response_id) &&
    receipt.response_id === answer.id &&
    (method === 'POST' || receipt.response_id === response_id) &&
    typeof confirmed_at === 'string' &&
    !Number.isNaN(Date.parse(confirmed_at))
  );
}
