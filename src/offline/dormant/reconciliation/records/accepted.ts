/** The answers that an execution has after its reconciliation, worked out on the phone and proved by the receipt. */
import { answerHasContent } from '../../../../form/answers';
import type { AnswerPayload } from '../../../../form/executionRecords';
import type { FormQuestion } from '../../../../form/formRecords';
import type { AnswerCell, OfflineBinding } from '../../../../form/uploadRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { type ExecutionEnvelope, isExecutionRecord } from '../../../localFirst/records/envelope';
import { isQuestionAnswered } from '../../../localFirst/storedAnswers';
import { cellToAnswerPayload } from '../../../localFirst/values/cells';
import { type ReconciliationPlan, reconciledCells } from './plan';
import type { ApplyRequest, ReconciliationReceipt } from './receipt';

export interface AcceptedAnswer {
  question_id: string;
  response_id: string | null;
  /**
   * Taken from the receipt, not calculated here.
   */
  cell_digest: string;
  cell: AnswerCell;
  /** Null for an empty answer. */
  payload: AnswerPayload | null;
}

/**
 * Holds what the receipt proves plus the answers themselves, of which the receipt has only
 * digests.
 */
export interface AcceptedReconciliation
  extends ExecutionEnvelope<'tovalin.mobile.reconciliation-accepted'>,
    Pick<
      ReconciliationReceipt,
      | 'operation_id'
      | 'baseline_id'
      | 'original_package_id'
      | 'result_digest'
      | 'execution_status'
      | 'finalized'
    > {
  /**
   * Comes from the plan at first, and from the stored record when that is verified, as the receipt
   * doesn't contain it.
   */
  plan_digest: string;
  /**
   * Number of answers that count as answered, which can be lower than the length of `answers`.
   */
  answered: number;
  answers: AcceptedAnswer[];
}

interface Owner {
  binding: OfflineBinding;
  generation: string;
}

/**
 * Returns never, so it can stand after `??` and leave a value that is certainly present.
 */
const refuse = (): never => throwCoded('RECONCILIATION_RESULT_UNRECONSTRUCTIBLE');

/**
 * Works out the cells from the plan and the decisions in the request, then leaves the rest to the
 * same function that verifies stored records.
 */
export async function buildAcceptedReconciliation(
  owner: Owner,
  questions: FormQuestion[],
  {
    plan,
    request,
    receipt,
  }: { plan: ReconciliationPlan; request: ApplyRequest; receipt: ReconciliationReceipt },
): Promise<AcceptedReconciliation> {
  const cells = reconciledCells(plan, request.decisions);
  return rebuild(owner, questions, { cells, plan_digest: plan.plan_digest, receipt });
}

/** A stored one counts only if the receipt still leads to the very same. */
export async function verifyAcceptedReconciliation(
  given: unknown,
  owner: Owner,
  questions: FormQuestion[],
  receipt: ReconciliationReceipt,
): Promise<AcceptedReconciliation> {
  // Checks kind, owner and the array first, as the code below reads the members of `given`.
  const isOwn =
    isExecutionRecord<AcceptedReconciliation>(given, 'tovalin.mobile.reconciliation-accepted', owner) &&
    Array.isArray(given.answers);
  if (!isOwn) return refuse();
  const { answers, plan_digest } = given;
  // Only the cells and the plan digest are taken over from the stored record. Payloads, counts and
  // ids are derived anew, so a change to them shows up in the comparison below.
  const cells = answers.map(({ question_id, cell }) => ({ question_id, cell }));
  const rebuilt = await rebuild(owner, questions, { cells, plan_digest, receipt });
  return sameJsonContent(rebuilt, given) ? rebuilt : refuse();
}

interface Result {
  cells: Pick<AcceptedAnswer, 'question_id' | 'cell'>[];
  plan_digest: string;
  receipt: ReconciliationReceipt;
}

/**
 * Used for both building and verifying, so any change here also makes records that were stored
 * earlier fail their comparison if it alters the result.
 */
async function rebuild(
  { binding, generation }: Owner,
  questions: FormQuestion[],
  { cells, plan_digest, receipt }: Result,
): Promise<AcceptedReconciliation> {
  // The digest depends on the order of the cells, so they must arrive in the order of the plan's
  // reconciled answers. The result keeps that order, which lets a stored record pass this check
  // again.
  if ((await digestCanonicalJson(cells)) !== receipt.result_digest) refuse();
  let answered = 0;
  const answers = cells.map(({ question_id, cell }): AcceptedAnswer => {
    // Each cell needs both its question in the form and its entry in the receipt; a single gap
    // refuses the whole record.
    const question = questions.find(({ id }) => id === question_id) ?? refuse();
    const stored = receipt.answers.find((answer) => answer.question_id === question_id) ?? refuse();
    const payload = cellToAnswerPayload(question, cell);
    // An empty answer must be null. A payload that exists but has no content is refused, not
    // counted as empty.
    if (payload && !answerHasContent(question, payload)) refuse();
    // With three cells, of which one has a null payload and one a payload that isn't a full
    // answer, `answered` is 1.
    if (payload && isQuestionAnswered(question, payload)) answered += 1;
    return { ...stored, question_id, cell, payload };
  });
  const { operation_id, baseline_id, original_package_id, result_digest, execution_status, finalized } =
    receipt;
  return {
    kind: 'tovalin.mobile.reconciliation-accepted',
    version: 1,
    binding,
    generation,
    operation_id,
    baseline_id,
    original_package_id,
    plan_digest,
    result_digest,
    execution_status,
    finalized,
    answered,
    answers,
  };
}
