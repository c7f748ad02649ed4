/** Builds the request by which the server compares its answers with the phone's, and stores the returned plan. */
import type { LocalFirstState } from '../../../../form/localFirstState';
import { sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isRecord } from '../../../../text/data/records';
import { isSameOfflineBinding } from '../../../localFirst/records/envelope';
import { withExecutionError } from '../../../localFirst/records/head';
import type { StoreTransaction } from '../../../localFirst/store/transaction';
import { answerPayloadToCell } from '../../../localFirst/values/cells';
import { applyIntentToCell } from '../../../localFirst/values/intents';
import { findBaselineAnswer } from '../records/baseline';
import { isInPast } from '../records/checks';
import { type PlanBasis, type ReconciliationPlan, verifyReconciliationPlan } from '../records/plan';
import type { AnalysisRequest } from '../records/receipt';
import { type Conflict, requireConflictRecords, updateReconciliationState } from './conflict';

/**
 * States in which an analysis may be built. For a head in another state, such as
 * EM_PREENCHIMENTO_LOCAL or CONFIRMADA_SERVIDOR, buildReconciliationAnalysis throws
 * LOCALFIRST_NOT_FINALIZED.
 */
const ANALYSABLE_STATES: readonly LocalFirstState[] = [
  'AGUARDANDO_SINCRONIZACAO',
  'SINCRONIZANDO',
  'CONFLITO',
  'ERRO_RECUPERAVEL',
];

/**
 * Reads the records of the conflict and turns them into a request, without writing anything. The
 * checks go from the package's base, to the expiry of the baseline, to the single answers, so a
 * package built on another base is reported as such and not as a mismatch of answers.
 */
export async function buildReconciliationAnalysis(tx: StoreTransaction): Promise<AnalysisRequest> {
  const conflict = await requireConflictRecords(tx);
  if (!ANALYSABLE_STATES.includes(conflict.head.state)) throwCoded('LOCALFIRST_NOT_FINALIZED');
  const { basis } = conflict;
  assertPackageMatchesBaseline(basis);
  if (isInPast(basis.baseline.expires_at)) throwCoded('RECONCILIATION_BASELINE_EXPIRED');
  assertPackageHasExpectedAnswers(basis);
  return buildConflictAnalysisRequest(conflict);
}

/**
 * Needs no transaction, so prepareReconciliationApply can embed the same analysis in its request.
 * Frozen intents are used as they are. Without them the list follows head.question_ids, and a
 * question that has no recorded intent is sent as UNCHANGED.
 */
export function buildConflictAnalysisRequest({ head, state, basis }: Conflict): AnalysisRequest {
  const { baseline, packet, intents } = basis;
  return {
    kind: 'tovalin.mobile.reconciliation-analysis',
    version: 1,
    baseline_id: baseline.baseline_id,
    original_package: packet,
    intents:
      state.frozen_intents ??
      head.question_ids.map((question_id) => ({
        question_id,
        intent: intents[question_id] ?? { operation: 'UNCHANGED' },
      })),
  };
}

function assertPackageMatchesBaseline({ baseline, packet }: PlanBasis): void {
  const isSameBase =
    baseline.base_revision === packet.base_revision && isSameOfflineBinding(packet.binding, baseline.binding);
  if (!isSameBase) throwCoded('RECONCILIATION_BASELINE_UNVERIFIABLE');
  const { preparation_context: context } = packet;
  // A package without a preparation context matches only a baseline of epoch 1. With a baseline of
  // epoch 2, such a package fails with RECONCILIATION_PREPARATION_REPLACED.
  const isCurrent = context
    ? sameJsonContent(context, baseline.preparation_context)
    : baseline.preparation_context.epoch === 1;
  if (!isCurrent) throwCoded('RECONCILIATION_PREPARATION_REPLACED');
}

/**
 * Replays each recorded intent on the baseline's answer and compares the result with the answer in
 * the package. This ties the three together: the intents must explain how the baseline became the
 * package. A question without an answer in the package is compared as null.
 */
function assertPackageHasExpectedAnswers({ baseline, packet, questions, intents }: PlanBasis): void {
  const isMatching = questions.every((question) => {
    const sent = packet.answers.find(({ pergunta_id }) => pergunta_id === question.id) ?? null;
    const expected = applyIntentToCell(
      question,
      findBaselineAnswer(baseline, question),
      intents[question.id],
    );
    return sameJsonContent(answerPayloadToCell(question, sent), expected);
  });
  if (!isMatching) throwCoded('RECONCILIATION_LOCAL_PACKAGE_MISMATCH');
}

/**
 * Verifies the server's plan against the phone's records before anything is written. The plan then
 * decides what comes next: with a divergent_count of 0 it is ready to apply and the head stays as
 * it is, while with 2 the user must decide and the head moves to CONFLITO.
 */
export async function saveReconciliationPlan(
  tx: StoreTransaction,
  received: unknown,
): Promise<ReconciliationPlan> {
  const conflict = await requireConflictRecords(tx);
  const { head, state } = conflict;
  const { keys } = tx;
  if (head.state === 'CONFIRMADA_SERVIDOR') throwCoded('RECONCILIATION_EXECUTION_CLOSED');
  const plan = await verifyReconciliationPlan(received, conflict.basis);
  const [apply, receipt] = await Promise.all([tx.get(keys.recApply), tx.get(keys.recReceipt)]);
  // A request stored for another plan would make prepareReconciliationApply throw
  // RECONCILIATION_OPERATION_PENDING, so it is dropped. Once a receipt exists the request stays,
  // because confirmReconciliation needs it to check a receipt that arrives again.
  if (isRecord(apply) && receipt === null && apply.plan_digest !== plan.plan_digest) tx.remove(keys.recApply);
  // Stored as received, and not as the verified result, since requireReconciliationPlan verifies
  // the record again when it is read.
  tx.put(keys.recPlan, received as object);
  if (plan.divergent_count === 0) {
    updateReconciliationState(tx, state, { status: 'PLAN_READY', last_error: null });
    return plan;
  }
  const last_error = 'RECONCILIATION_RESPONSE_DIVERGENT';
  updateReconciliationState(tx, state, { status: 'AWAITING_DECISION', last_error });
  tx.put(keys.head, withExecutionError(head, 'CONFLITO', last_error));
  return plan;
}
