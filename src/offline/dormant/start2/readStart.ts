/** Reads and validates the records of an offline start. If one of them is invalid, none is used. */
import type { FormQuestion } from '../../../form/records/formRecords';
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid } from '../../../text/data/identifiers';
import { hasSameMemberValues } from '../../../text/data/records';
import type { PreparationPlan } from '../../localFirst/records/prepared';
import type { StoreTransaction } from '../../localFirst/store/transaction';
import { isQuestionAnswered, normalizeAnswerPayload } from '../../localFirst/storedAnswers';
import type { OfflineAnswerOperation, OutboxOperationState } from '../../outbox/outboxRecords';
import { buildStart2AnswerBody, verifyStart2Receipt } from './startReceipt';
import {
  assertStart2Envelope,
  START2_CONTEXT_STATES,
  type StartContextRecord,
  type StartQuestionRecord,
  type StartRecords,
  start2RecordKeys,
} from './startRecords';

/**
 * A stored operation with another state makes the whole set of records invalid.
 */
const OPERATION_STATES: readonly OutboxOperationState[] = ['PENDING', 'SENDING', 'CONFIRMED', 'CONFLICT'];

/** Null if the execution wasn't prepared for an offline start. */
export async function findOfflineStartRecords(tx: StoreTransaction): Promise<StartRecords | null> {
  // The context decides whether there is a preparation. Without it the result is null even if
  // other records remain, which is why prepareOfflineStart looks for those itself.
  const keys = await start2RecordKeys(tx.binding);
  const context = (await tx.get(keys.context)) as StartContextRecord | null;
  if (context === null) return null;
  // Takes the snapshot digest from the context, so that the plan and the question records are held
  // to the same snapshot as the context.
  const binding = { ...tx.binding, snapshotDigest: String(context.binding?.snapshotDigest) };
  assertStart2Envelope(context, 'tovalin.start2.context', binding);
  const preparation = (await tx.get(keys.preparation)) as PreparationPlan;
  assertStart2Envelope(preparation, 'tovalin.start2.preparation', binding, context.generation);
  // The plan must still have the digest computed when it was stored, and list its questions in the
  // same order: [a, b] doesn't match [b, a].
  const isOwnPreparation =
    (await digestCanonicalJson(preparation)) === context.preparation_digest &&
    sameJsonContent(
      context.question_ids,
      preparation.questions.map(({ id }) => id),
    );
  if (!isOwnPreparation) throwInvalidRecord();

  const questions = await Promise.all(
    preparation.questions.map(async (question) => {
      const record = (await tx.get(keys.question(question.id))) as StartQuestionRecord;
      assertStart2Envelope(record, 'tovalin.start2.question', binding, context.generation);
      return isValidQuestionRecord(record, question, binding) ? record : throwInvalidRecord();
    }),
  );
  const records = { context, preparation, questions };
  // The records are sound one by one at this point. This last check is whether their states fit
  // together.
  if (!(await isValidOfflineStart(records))) throwInvalidRecord();
  return records;
}

export async function requireOfflineStartRecords(tx: StoreTransaction): Promise<StartRecords> {
  return (await findOfflineStartRecords(tx)) ?? throwCoded('START2_NOT_PREPARED');
}

const throwInvalidRecord = (): never => throwCoded('START2_INVALID_RECORD');

/**
 * An operation counts as unsent until its receipt is stored, so SENDING and CONFLICT count too.
 * With no draft, [CONFIRMED] gives false and [CONFIRMED, SENDING] gives true.
 */
export const hasUnsentAnswers = ({ draft, operations }: StartQuestionRecord) =>
  draft !== null || operations.some(({ state }) => state !== 'CONFIRMED');

/**
 * Operations with pending_start are refused here, because the answer that starts the execution is
 * kept in the context and not in the record of its question.
 */
function isValidQuestionRecord(record: StartQuestionRecord, question: FormQuestion, binding: OfflineBinding) {
  const { draft, operations, revision, response_id } = record;
  const isSound =
    record.question_id === question.id &&
    (revision === null || isSha256Hex(revision)) &&
    (response_id === null || isUuid(response_id)) &&
    Array.isArray(operations) &&
    operations.every(
      (operation) =>
        operation.pending_start === undefined && isValidAnswerOperation(operation, question, binding),
    );
  // The result is dropped: the call is only there to reject a draft that doesn't fit the question.
  if (isSound && draft) normalizeAnswerPayload(question, draft);
  return isSound;
}

function isValidAnswerOperation(
  operation: OfflineAnswerOperation,
  question: FormQuestion,
  binding: OfflineBinding,
) {
  // The operation must name the same execution, question and answer type as the place where it is
  // stored.
  const expected: Partial<OfflineAnswerOperation> = {
    protocol: 2,
    execution_id: binding.executionId,
    question_id: question.id,
    answer_type: question.tipo_pergunta_codigo,
  };
  const { payload, next_draft } = operation;
  for (const answer of [payload, next_draft]) if (answer) normalizeAnswerPayload(question, answer);
  return (
    hasSameMemberValues(operation, expected) &&
    isUuid(operation.operation_id) &&
    isSha256Hex(operation.base_revision) &&
    OPERATION_STATES.includes(operation.state)
  );
}

/**
 * Distinguishes three phases: no answer yet, a first answer without a receipt, and a start
 * confirmed by the server. Each allows only certain states and statuses.
 */
async function isValidOfflineStart(records: StartRecords): Promise<boolean> {
  const { context, questions } = records;
  const { state, first, receipt, initial_digest, local_status, official_status } = context;
  if (!START2_CONTEXT_STATES.includes(state)) return false;
  // Drafts are allowed in this phase, since an empty answer is stored without starting the
  // execution.
  if (!first) {
    const isBlank = initial_digest === null && receipt === null && local_status === 'PENDENTE';
    return (
      isBlank && ['PREPARED', 'CONFLICT', 'SUSPENDED'].includes(state) && questions.every(hasNoAnswerOnServer)
    );
  }
  // The local status changes with the first answer, while the official one waits for the receipt.
  // In between, EM_ANDAMENTO and PENDENTE are both right.
  if (!(await isValidStartingAnswer(records, first)) || local_status !== 'EM_ANDAMENTO') return false;
  if (!receipt) {
    // PREPARED ends with the first answer, and the other three states need a receipt.
    // START_SENDING without a receipt is therefore valid, SYNCING isn't.
    const isStarted = ['PREPARED', 'START_CONFIRMED', 'SYNCING', 'SYNCED'].includes(state);
    return !isStarted && official_status === 'PENDENTE' && questions.every(hasNoAnswerOnServer);
  }
  // The stored receipt is verified again whenever the records are read, not just when it arrives.
  verifyStart2Receipt(context, records.preparation, receipt);
  // After the start, each question needs a revision, as its next answer is based on it. SYNCED
  // also rules out drafts and unconfirmed operations, so code that adds one must change the state
  // in the same transaction.
  return (
    official_status === 'EM_ANDAMENTO' &&
    first.state === 'CONFIRMED' &&
    questions.every(({ revision }) => revision !== null) &&
    !(state === 'SYNCED' && questions.some(hasUnsentAnswers))
  );
}

/** Before the start, the server must not have an answer to any question. */
const hasNoAnswerOnServer = ({ revision, response_id, confirmed, operations }: StartQuestionRecord) =>
  revision === null && response_id === null && confirmed === null && operations.length === 0;

async function isValidStartingAnswer(
  { context, preparation }: StartRecords,
  first: NonNullable<StartContextRecord['first']>,
): Promise<boolean> {
  const question = preparation.questions.find(({ id }) => id === first.question_id);
  // The base revision is the one of the plan, since the questions have no revision of their own
  // before the start.
  const expected = {
    method: 'POST',
    pending_start: true,
    start_contract: 1,
    snapshot_digest: context.binding.snapshotDigest,
    base_revision: preparation.base_revision,
  };
  // The digest fixes the body of the first request, so that a repeated request is the same as the
  // one the server may already have. A later version of the answer must go to next_draft, not to
  // payload. While the start is pending or being sent, context and operation must also agree on
  // it.
  return (
    question !== undefined &&
    isValidAnswerOperation(first, question, context.binding) &&
    hasSameMemberValues(first, expected) &&
    isQuestionAnswered(question, normalizeAnswerPayload(question, first.payload)) &&
    (await digestCanonicalJson(buildStart2AnswerBody(first))) === context.initial_digest &&
    (context.state !== 'START_PENDING' || first.state === 'PENDING') &&
    (context.state !== 'START_SENDING' || first.state === 'SENDING')
  );
}
