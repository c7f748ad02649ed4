/**
 * Requests that let the server analyse a conflict and apply the user's decisions, and the server's receipt for the
 * result.
 */
import type { LocalPackage, QuestionIntent } from '../../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isSha256Hex } from '../../../../text/data/digests';
import { isUuid } from '../../../../text/data/identifiers';
import { hasSameMemberValues, isRecord } from '../../../../text/data/records';
import { requireRecord } from '../../../localFirst/vaultEntries';
import { countJsonBytes, isDateText } from './checks';
import { type ReconciliationDecision, validateReconciliationDecisions } from './decisions';
import { buildReconciledAnswers, filterConflictingAnswers, type ReconciliationPlan } from './plan';

/**
 * Sent to get a plan, and again inside each ApplyRequest.
 */
export interface AnalysisRequest {
  kind: 'tovalin.mobile.reconciliation-analysis';
  version: 1;
  baseline_id: string;
  original_package: LocalPackage;
  /**
   * What the worker did to the answers, from which the `local` side of the plan follows.
   */
  intents: QuestionIntent[];
}

export interface ApplyRequest {
  kind: 'tovalin.mobile.reconciliation-apply';
  version: 1;
  /** Idempotency key: the server applies each operation only once. */
  operation_id: string;
  analysis: AnalysisRequest;
  /**
   * The plan's current_revision. If the two differ, the receipt is refused before its contents are
   * compared.
   */
  expected_server_revision: string;
  expected_plan_digest: string;
  /** Whether to finish the execution after applying the decisions. */
  finish: boolean;
  decisions: ReconciliationDecision[];
}

/**
 * Contains digests of the answers but not the answers themselves, so it can only be checked
 * against the request and the plan it belongs to.
 */
export interface ReconciliationReceipt {
  kind: 'tovalin.mobile.reconciliation-receipt';
  version: 1;
  state: 'CONFIRMED';
  operation_id: string;
  execution_id: string;
  baseline_id: string;
  original_package_id: string;
  original_request_hash: string;
  /**
   * Digest of the execution id together with the whole request, so it changes with each decision
   * and with `finish`.
   */
  request_hash: string;
  snapshot_digest: string;
  before_revision: string;
  /**
   * The phone can't predict this revision, so only its format is checked.
   */
  after_revision: string;
  execution_status: 'FINALIZADA' | 'AGUARDANDO_REVISAO' | 'PENDENTE' | 'EM_ANDAMENTO';
  /**
   * Equals the request's `finish`. It is also true with the status AGUARDANDO_REVISAO.
   */
  finalized: boolean;
  changed_answers: number;
  confirmed_at: string;
  /**
   * Digest of the list of reconciled cells, sorted by question id.
   */
  result_digest: string;
  answers: { question_id: string; response_id: string | null; cell_digest: string }[];
}

/**
 * 128 × 1024 bytes, measured on the receipt's JSON in UTF-8.
 */
const MAX_BYTES = 131_072;
const MAX_CHANGED_ANSWERS = 250;

const throwInvalidReceipt = (): never => throwCoded('RECONCILIATION_RECEIPT_INVALID');

/**
 * Works in two steps: first the members that follow from the request or have a fixed form, then
 * the answers. The expected answers come from the phone's plan and decisions, so the receipt must
 * prove exactly the result that the user chose.
 */
export async function verifyReconciliationReceipt(
  received: unknown,
  request: ApplyRequest,
  plan: ReconciliationPlan,
): Promise<ReconciliationReceipt> {
  const receipt = isRecord(received) ? received : throwInvalidReceipt();
  const isSound =
    hasSameMemberValues(receipt, await buildExpectedReceipt(request, plan)) &&
    isSha256Hex(receipt.after_revision) &&
    isDateText(receipt.confirmed_at) &&
    isValidAnswerCount(receipt.changed_answers) &&
    isExpectedExecutionStatus(receipt.execution_status, request.finish) &&
    countJsonBytes(receipt) <= MAX_BYTES;
  if (!isSound) throwInvalidReceipt();

  const divergent = filterConflictingAnswers(plan).map(({ question_id }) => question_id);
  // The decisions are validated again, as the result is only defined if each divergent question
  // has exactly one. A violation throws its own code, not the one for an invalid receipt.
  const cells = buildReconciledAnswers(plan, validateReconciliationDecisions(request.decisions, divergent));
  // The first digest covers the whole result, while the second check covers the entry of each
  // question.
  const isResult =
    (await digestCanonicalJson(cells)) === receipt.result_digest &&
    (await hasAllReconciledAnswers(receipt.answers, cells));
  return isResult ? (receipt as unknown as ReconciliationReceipt) : throwInvalidReceipt();
}

async function buildExpectedReceipt(
  request: ApplyRequest,
  plan: ReconciliationPlan,
): Promise<Partial<ReconciliationReceipt>> {
  const { original_package, baseline_id } = request.analysis;
  const { executionId: execution_id } = original_package.binding;
  // Compares the request with the plan before the receipt is judged, as the members below are
  // taken partly from one and partly from the other.
  const isForPlan =
    baseline_id === plan.baseline_id &&
    original_package.package_id === plan.original_package_id &&
    request.expected_server_revision === plan.current_revision;
  if (!isForPlan) throwInvalidReceipt();
  return {
    kind: 'tovalin.mobile.reconciliation-receipt',
    version: 1,
    state: 'CONFIRMED',
    operation_id: request.operation_id,
    execution_id,
    baseline_id,
    original_package_id: plan.original_package_id,
    original_request_hash: plan.original_request_hash,
    request_hash: await digestCanonicalJson({ execution_id, body: request }),
    snapshot_digest: plan.snapshot_digest,
    before_revision: plan.current_revision,
    finalized: request.finish,
  };
}

/**
 * Accepts 0 to 250, both included. Number.isInteger doesn't convert, so the text "3" is refused.
 */
const isValidAnswerCount = (value: unknown) =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= MAX_CHANGED_ANSWERS;

/**
 * A finished execution may still wait for its review, so two statuses fit each case. With `finish`
 * true, PENDENTE is refused; with false, FINALIZADA is.
 */
const isExpectedExecutionStatus = (status: unknown, isFinished: boolean) =>
  (isFinished ? ['FINALIZADA', 'AGUARDANDO_REVISAO'] : ['PENDENTE', 'EM_ANDAMENTO']).includes(String(status));

/**
 * Looks entries up by question id, so the receipt may list them in any order, unlike the sorted
 * list behind result_digest.
 */
async function hasAllReconciledAnswers(
  answers: unknown,
  cells: ReturnType<typeof buildReconciledAnswers>,
): Promise<boolean> {
  if (!Array.isArray(answers) || answers.length !== cells.length) return false;
  const stored = new Map(answers.map((entry) => [requireRecord(entry).question_id, entry]));
  const isNamed = cells.map(async ({ question_id, cell }) => {
    const answer = stored.get(question_id);
    // A cell with content needs the id of its stored response. An EMPTY one may have null or no
    // id, as there may be no response for it.
    const hasResponse =
      isUuid(answer?.response_id) || (cell.state === 'EMPTY' && answer?.response_id == null);
    return hasResponse && answer.cell_digest === (await digestCanonicalJson(cell));
  });
  // The callbacks are asynchronous, so the promises must be awaited first: a promise itself is
  // truthy, and `every` would accept them all.
  return (await Promise.all(isNamed)).every(Boolean);
}
