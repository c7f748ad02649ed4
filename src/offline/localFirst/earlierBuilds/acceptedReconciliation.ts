/**
 * The answers of an execution after its reconciliation with the server, computed on the phone and checked against the
 * server's receipt.
 */
import { answerHasContent } from '../../../form/answers';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { AnswerCell, OfflineBinding } from '../../../form/records/uploadRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { type ExecutionEnvelope, isRecordOfExecution } from '../records/envelope';
import type { HeadRecord } from '../records/head';
import type { StoreTransaction } from '../store/transaction';
import { isQuestionAnswered } from '../storedAnswers';
import { cellToAnswerPayload } from '../values/cells';

export interface AcceptedAnswer {
  question_id: string;
  response_id: string | null;
  cell_digest: string;
  cell: AnswerCell;
  /** Null for an empty answer. */
  payload: AnswerPayload | null;
}

interface ReconciliationOutcome {
  operation_id: string;
  baseline_id: string;
  original_package_id: string;
  result_digest: string;
  execution_status: 'FINALIZADA' | 'AGUARDANDO_REVISAO' | 'PENDENTE' | 'EM_ANDAMENTO';
  finalized: boolean;
}

/** The server's receipt for a reconciliation, with the resulting answers. */
export interface ReconciliationReceipt extends ReconciliationOutcome {
  answers: Pick<AcceptedAnswer, 'question_id' | 'response_id' | 'cell_digest'>[];
}

export interface AcceptedReconciliation
  extends ExecutionEnvelope<'tovalin.mobile.reconciliation-accepted'>,
    ReconciliationOutcome {
  plan_digest: string;
  answered: number;
  answers: AcceptedAnswer[];
}

interface RecordOwner {
  binding: OfflineBinding;
  generation: string;
}

/**
 * Its return type `never` lets it stand after `??`, which leaves the lookups below without
 * undefined. Each failed comparison here ends in this one code.
 */
const throwReconciliationMismatch = (): never => throwCoded('RECONCILIATION_RESULT_UNRECONSTRUCTIBLE');

interface ReconciliationResult {
  cells: Pick<AcceptedAnswer, 'question_id' | 'cell'>[];
  plan_digest: string;
  receipt: ReconciliationReceipt;
}

/** Rebuilds a stored reconciliation from the server's receipt, and throws unless both are equal. */
async function verifyAcceptedReconciliation(
  given: unknown,
  owner: RecordOwner,
  questions: FormQuestion[],
  receipt: ReconciliationReceipt,
): Promise<AcceptedReconciliation> {
  // The binding and generation must equal the owner's, so a record from before a new preparation
  // fails. The envelope check doesn't look at `answers`, hence the separate array test before the
  // list is mapped.
  const isOwn =
    isRecordOfExecution<AcceptedReconciliation>(given, 'tovalin.mobile.reconciliation-accepted', owner) &&
    Array.isArray(given.answers);
  if (!isOwn) return throwReconciliationMismatch();
  // Only the cells and the plan digest are taken from the stored record. Payloads, the count and
  // the outcome are derived again, so a stored value that differs from them shows up in the
  // comparison below.
  const { answers, plan_digest } = given;
  const cells = answers.map(({ question_id, cell }) => ({ question_id, cell }));
  const rebuilt = await buildAcceptedReconciliation(owner, questions, { cells, plan_digest, receipt });
  return sameJsonContent(rebuilt, given) ? rebuilt : throwReconciliationMismatch();
}

/**
 * Joins three sources by question id: the cell gives the content, the form gives the rules to read
 * it, and the receipt gives the server's ids. Also used to check a stored record, so equal input
 * must keep giving an equal result.
 */
export async function buildAcceptedReconciliation(
  { binding, generation }: RecordOwner,
  questions: FormQuestion[],
  { cells, plan_digest, receipt }: ReconciliationResult,
): Promise<AcceptedReconciliation> {
  // The digest covers the whole list including its order, so sorting or filtering the cells before
  // this line would make it fail.
  if ((await digestCanonicalJson(cells)) !== receipt.result_digest) throwReconciliationMismatch();
  let answered = 0;
  const answers = cells.map(({ question_id, cell }): AcceptedAnswer => {
    const question = questions.find(({ id }) => id === question_id) ?? throwReconciliationMismatch();
    const stored =
      receipt.answers.find((answer) => answer.question_id === question_id) ?? throwReconciliationMismatch();
    const payload = cellToAnswerPayload(question, cell);
    // A null payload is a valid empty answer, but a payload without content is a mismatch.
    if (payload && !answerHasContent(question, payload)) throwReconciliationMismatch();
    // Counts answered questions, not cells: with three cells, of which one has a null payload and
    // one a payload that doesn't count as answered, the result is 1.
    if (payload && isQuestionAnswered(question, payload)) answered += 1;
    // The spread brings in `response_id` and `cell_digest` from the receipt.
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

export async function readAcceptedReconciliation(
  tx: StoreTransaction,
  head: HeadRecord,
): Promise<AcceptedReconciliation | null> {
  // The receipt decides whether there was a reconciliation: without one the result is null, and
  // the accepted record isn't even read.
  const receipt = (await tx.get(tx.keys.recReceipt)) as ReconciliationReceipt | null;
  if (!receipt) return null;
  const { plan } = await tx.readPreparedRecord(head);
  // Once there is a receipt, a missing accepted record is an error and no longer null. The head
  // serves as owner, as it has the binding and generation.
  return verifyAcceptedReconciliation(await tx.get(tx.keys.recAccepted), head, plan.questions, receipt);
}
