/** Builds the answer that starts an execution, and validates the server's receipt for it. */
import { questionTypeTraits } from '../../../form/questionTypes';
import type { FormQuestion } from '../../../form/records/formRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid } from '../../../text/data/identifiers';
import { hasSameMemberValues, isRecord, isTextMatching } from '../../../text/data/records';
import type { PreparationPlan } from '../../localFirst/records/prepared';
import { requireRecord } from '../../localFirst/vaultEntries';
import type { StartContext, StartingAnswer } from './startRecords';

/**
 * Goes into the request and into the expected receipt, so the server must return the same three
 * values.
 */
const START = { protocol: 2, pending_start: true, start_contract: 1 } as const;
/**
 * Exactly four decimals as text: '12.5000' matches, '12.5' and the number 12.5 don't.
 */
const STORED_NUMBER = /^-?\d{1,14}\.\d{4}$/;
/** Half of the last decimal place that the server stores, plus a tolerance for floating-point numbers. */
const MAX_ROUNDING = 0.0000500001;

/**
 * The answer's fields stay at the top level, and what identifies the operation goes under
 * `offline`.
 */
export function buildStart2AnswerBody(first: StartingAnswer) {
  const { payload, operation_id, question_id, answer_type, base_revision, snapshot_digest } = first;
  return {
    ...payload,
    offline: { ...START, operation_id, question_id, answer_type, base_revision, snapshot_digest },
  };
}

/** Throws unless the receipt is for exactly the answer that was sent. */
export function verifyStart2Receipt(
  { first, binding }: StartContext,
  { questions }: Pick<PreparationPlan, 'questions'>,
  serverAnswer: unknown,
): void {
  const answer = requireRecord(serverAnswer);
  const receipt = requireRecord(answer.offline_receipt);
  if (!first) throwCoded('START2_RECEIPT_INVALID');
  const { operation_id, question_id, answer_type, base_revision } = first;
  const { executionId: execution_id, snapshotDigest: snapshot_digest } = binding;
  // `response_id` ties the receipt to the answer around it. The execution and the form digest come
  // from the phone's binding, not from the reply.
  const expected = {
    ...START,
    state: 'CONFIRMED',
    execution_status: 'EM_ANDAMENTO',
    response_id: answer.id,
    execution_id,
    snapshot_digest,
    operation_id,
    question_id,
    answer_type,
    base_revision,
  };
  const others = questions.filter(({ id }) => id !== question_id);
  const isSound =
    isUuid(answer.id) &&
    hasSameMemberValues(answer, { execucao_id: execution_id, pergunta_id: question_id }) &&
    hasSameMemberValues(receipt, expected) &&
    isSha256Hex(receipt.result_revision) &&
    [receipt.started_at, receipt.confirmed_at].every(isDateTime) &&
    hasRevisionForEachQuestion(others, receipt.continuations) &&
    isSameAsSentAnswer(answer, first);
  // All mismatches give the same code, so callers can't tell which check failed.
  if (!isSound) throwCoded('START2_RECEIPT_INVALID');
}

const isDateTime = (value: unknown) => typeof value === 'string' && !Number.isNaN(Date.parse(value));

function hasRevisionForEachQuestion(questions: FormQuestion[], continuations: unknown): boolean {
  // With equal lengths and each question found below, there is no room for an extra or repeated
  // entry. For two open questions, entries for A and A have the right length, but B isn't found.
  if (!Array.isArray(continuations) || continuations.length !== questions.length) return false;
  // An entry that isn't a record gets the key false, which no question id equals.
  const known = new Map(continuations.map((entry) => [isRecord(entry) && entry.question_id, entry]));
  return questions.every(({ id, tipo_pergunta_codigo: answer_type }) => {
    const continuation = known.get(id);
    return (
      isRecord(continuation) &&
      hasSameMemberValues(continuation, { answer_type, response_id: null }) &&
      isSha256Hex(continuation.base_revision)
    );
  });
}

function isSameAsSentAnswer(
  answer: Record<string, unknown>,
  { payload, answer_type }: StartingAnswer,
): boolean {
  // The answer type decides which field is compared. A type without a value field can't be
  // confirmed by this check.
  const field = questionTypeTraits(answer_type).valueField;
  if (!field) return false;
  const [stored, sent] = [answer[field], payload[field]];
  if (field === 'valor_numero') {
    // The server rounds, so the numbers needn't be equal: 12.50004 sent and '12.5000' stored pass.
    // A missing sent value becomes NaN, and the comparison is then false.
    return isTextMatching(stored, STORED_NUMBER) && Math.abs(Number(stored) - Number(sent)) <= MAX_ROUNDING;
  }
  // A time sent without seconds comes back with them: '10:30' must be stored as '10:30:00'.
  if (field === 'valor_hora' && isTextMatching(sent, /^.{5}$/)) return stored === `${sent}:00`;
  return sameJsonContent(stored, sent);
}
