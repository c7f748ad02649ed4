/** Reads the phone's records of a conflict for the dialog that resolves it. */
import type { StoreTransaction } from '../../../localFirst/store/transaction';
import { canDecideReconciliation } from '../records/decisions';
import { findReconciliationRequestRecord } from './apply';
import { findStoredReconciliation } from './baselines';
import { requireConflictRecords, requireReconciliationPlan } from './conflict';

export type ConflictReading = Awaited<ReturnType<typeof readReconciliationState>>;

/** Doesn't throw for an execution that can't be reconciled, so that the dialog can explain why. */
export async function readReconciliationState(tx: StoreTransaction) {
  const { keys, binding } = tx;
  const head = await tx.readExecutionHead();
  const isReconcilable = head.version === 1 && head.package_id !== null;
  const storedReconciliation = await findStoredReconciliation(tx, head);
  const hasPlan = isReconcilable && storedReconciliation !== null && (await tx.get(keys.recPlan)) !== null;
  const plan = hasPlan ? await requireReconciliationPlan(tx, await requireConflictRecords(tx)) : null;
  const apply = isReconcilable ? await findReconciliationRequestRecord(tx, head) : null;
  const { ids } = await tx.readExecutionQueue();
  const isBlocked = ids.length > 0 && ids[0] !== binding.executionId && head.state !== 'CONFIRMADA_SERVIDOR';
  return {
    head,
    prepared: await tx.readPreparedRecord(head),
    state: storedReconciliation?.state ?? null,
    plan,
    hasPendingApply: apply !== null && (await tx.get(keys.recReceipt)) === null,
    canDecide: canDecideReconciliation(tx.unlock) && plan?.capabilities.can_decide === true,
    /** Position in the send queue, from 1. */
    fifoPosition: ids.indexOf(binding.executionId) + 1 || null,
    fifoBlockingExecutionId: isBlocked ? (ids[0] ?? null) : null,
  };
}
