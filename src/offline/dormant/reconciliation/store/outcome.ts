/** Stores the outcome of a reconciliation: the server's receipt, or the failure. */
import { sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { isRecord } from '../../../../text/data/records';
import { buildAcceptedReconciliation } from '../../../localFirst/earlierBuilds/acceptedReconciliation';
import { type HeadRecord, withExecutionError } from '../../../localFirst/records/head';
import { removeIdFromList } from '../../../localFirst/records/scopeIndexes';
import type { StoreTransaction } from '../../../localFirst/store/transaction';
import { buildReconciledAnswers } from '../records/plan';
import { type ReconciliationReceipt, verifyReconciliationReceipt } from '../records/receipt';
import type { ReconciliationState, ReconciliationStatus } from '../records/state';
import { findReconciliationRequestRecord } from './apply';
import { findStoredReconciliation } from './baselines';
import { requireConflictRecords, requireReconciliationPlan, updateReconciliationState } from './conflict';

/** Stores the server's receipt. If it arrives twice, the second one changes nothing. */
export async function confirmReconciliation(
  tx: StoreTransaction,
  received: unknown,
): Promise<ReconciliationReceipt> {
  const { keys } = tx;
  const conflict = await requireConflictRecords(tx);
  const { head, state, basis } = conflict;
  const plan = await requireReconciliationPlan(tx, conflict);
  // The receipt can only be judged against the request that it answers, so a receipt without a
  // stored request is refused.
  const { request } =
    (await findReconciliationRequestRecord(tx, head)) ?? throwCoded('RECONCILIATION_APPLY_RECORD_INVALID');
  const receipt = await verifyReconciliationReceipt(received, request, plan);
  // Combines the plan with the decisions that were sent, and not with those staged in the state.
  const cells = buildReconciledAnswers(plan, request.decisions);
  const { plan_digest } = plan;
  const accepted = await buildAcceptedReconciliation(head, basis.questions, { cells, plan_digest, receipt });
  // The comparison comes after the verification, so a repeated receipt passes the same checks as
  // the first. Equal content returns without a write, and different content throws, because a
  // stored receipt is final.
  const known = await tx.get(keys.recReceipt);
  if (known !== null) {
    return sameJsonContent(known, receipt) ? receipt : throwCoded('RECONCILIATION_RECEIPT_CHANGED');
  }
  // the server has already accepted the execution as it was before the reconciliation
  if (head.state === 'CONFIRMADA_SERVIDOR') throwCoded('RECONCILIATION_EXECUTION_CLOSED');

  tx.put(keys.recReceipt, receipt);
  tx.put(keys.recAccepted, accepted);
  await storeReconciledExecutionState(tx, { ...head, accepted_answered: accepted.answered }, receipt);
  // The staged decisions have served their purpose. They are taken out of the state here because
  // updateReconciliationState only adds or overwrites fields.
  const { staged_decisions: _, ...settled } = state;
  updateReconciliationState(tx, settled, {
    status: receipt.finalized ? 'CONFIRMED' : 'APPLIED_UNFINISHED',
    last_error: null,
    accepted_answered: accepted.answered,
  });
  return receipt;
}

/**
 * Without finalization the answers are applied but the execution stays open: the head keeps
 * CONFLITO with its own error code, and the queue isn't touched. With it, the head is confirmed
 * and the execution leaves the queue.
 */
async function storeReconciledExecutionState(
  tx: StoreTransaction,
  head: HeadRecord,
  { finalized }: ReconciliationReceipt,
): Promise<void> {
  if (!finalized) {
    tx.put(tx.keys.head, withExecutionError(head, 'CONFLITO', 'RECONCILIATION_APPLIED_UNFINISHED'));
    return;
  }
  const queue = await tx.readExecutionQueue();
  const { executionId } = tx.binding;
  // An empty queue passes, as there is nothing to overtake. With [A, B], confirming A leaves [B],
  // while confirming B throws.
  if (queue.ids.length > 0 && queue.ids[0] !== executionId) throwCoded('RECONCILIATION_FIFO_BLOCKED');
  tx.put(tx.keys.head, { ...head, state: 'CONFIRMADA_SERVIDOR', error: null } satisfies HeadRecord);
  tx.put(tx.keys.queue, removeIdFromList(queue, executionId));
  await tx.addExecutionToActiveIndex();
}

export interface ReconciliationFailure {
  code: string;
  /** Whether a retry is useless, as the server has refused the request. */
  isConflict?: boolean;
  /** Whether the execution can never be reconciled. */
  isTerminal?: boolean;
  /** Id of the request that must not be sent again. */
  givenUp?: string;
}

/**
 * Records a failure on the head and, where there is one, on the reconciliation state. Unless the
 * caller says otherwise, the failure counts as a conflict that can still be reconciled.
 */
export async function markReconciliationFailure(
  tx: StoreTransaction,
  { code, isConflict = true, isTerminal = false, givenUp }: ReconciliationFailure,
): Promise<void> {
  const { keys } = tx;
  const head = await tx.readExecutionHead();
  // A failure that arrives after the confirmation must not reopen the execution.
  if (head.state === 'CONFIRMADA_SERVIDOR') return;
  const [apply, receipt] = await Promise.all([tx.get(keys.recApply), tx.get(keys.recReceipt)]);
  // Reads the id straight from the raw record. findReconciliationRequestRecord would throw for an
  // invalid one, and the failure would then not be stored.
  const operation = isRecord(apply) && isRecord(apply.request) ? apply.request.operation_id : undefined;
  // Only the request that was given up is removed. If the failure names request 1 and request 2 is
  // stored by now, request 2 stays. A request with a receipt stays too, as it is the evidence for
  // a repeated receipt.
  if (givenUp && givenUp === operation && receipt === null) tx.remove(keys.recApply);
  const failed = withExecutionError(head, isConflict ? 'CONFLITO' : 'ERRO_RECUPERAVEL', code);
  // if the baseline can't be read, the original failure is still stored
  const storedReconciliation = await findStoredReconciliation(tx, head).catch(() => null);
  // An execution without a usable reconciliation state still gets the failure on its head below.
  if (storedReconciliation) {
    updateReconciliationState(tx, storedReconciliation.state, {
      last_error: failed.error,
      status: isTerminal ? 'IMPEDED' : getReconciliationStatusAfterFailure(code, storedReconciliation.state),
    });
  }
  tx.put(keys.head, failed);
  await tx.addExecutionToActiveIndex();
}

/**
 * A stale plan needs a new analysis, and a divergent one needs the user. Other codes keep the
 * status, so after a failed sending APPLY_PENDING remains and the stored request can be repeated.
 */
function getReconciliationStatusAfterFailure(
  code: string,
  { status }: ReconciliationState,
): ReconciliationStatus {
  if (code === 'RECONCILIATION_PLAN_STALE') return 'AWAITING_ANALYSIS';
  return code === 'RECONCILIATION_RESPONSE_DIVERGENT' ? 'AWAITING_DECISION' : status;
}
