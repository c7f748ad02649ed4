/** Reads and validates the phone's records of a conflict. */
import type { AnswerIntent } from '../../../../form/records/uploadRecords';
import { throwCoded } from '../../../../text/data/codedErrors';
import type { HeadRecord } from '../../../localFirst/records/head';
import type { PreparedRecord } from '../../../localFirst/records/prepared';
import { readFinishedPackage } from '../../../localFirst/store/sending/localPackage';
import type { StoreTransaction } from '../../../localFirst/store/transaction';
import { type PlanBasis, type ReconciliationPlan, verifyReconciliationPlan } from '../records/plan';
import type { ReconciliationState } from '../records/state';
import { findStoredReconciliation } from './baselines';

/**
 * The checked records that the steps of a reconciliation share. state.intents and basis.intents
 * are the same object, so both show the worker's latest changes.
 */
export interface Conflict {
  head: HeadRecord;
  prepared: PreparedRecord;
  state: ReconciliationState;
  basis: PlanBasis;
}

/**
 * Common entry for analysing, planning, applying and confirming. A head of version 2 is refused
 * before the other records are read, and a missing baseline is an error here, unlike in
 * findStoredReconciliation.
 */
export async function requireConflictRecords(tx: StoreTransaction): Promise<Conflict> {
  const head = await tx.readExecutionHead();
  if (head.version === 2) throwCoded('DBFIRST_POLICY_LOCKED');
  const prepared = await tx.readPreparedRecord(head);
  const packet = await readFinishedPackage(tx, head);
  const storedReconciliation = await findStoredReconciliation(tx, head);
  if (!storedReconciliation) return throwCoded('RECONCILIATION_BASELINE_UNVERIFIABLE');
  // The stored intents are replaced by the current ones. When a caller passes this state to
  // updateReconciliationState, they are stored along with the change.
  const state = {
    ...storedReconciliation.state,
    intents: await readAnswerChanges(tx, head, storedReconciliation.state),
  };
  const basis = {
    baseline: storedReconciliation.baseline,
    packet,
    packageDigest: String(head.package_digest),
    questions: prepared.plan.questions,
    intents: state.intents,
  };
  return { head, prepared, state, basis };
}

/**
 * Returns what the worker did to each answer. Until the execution is finished, only the answer records are up to date.
 */
async function readAnswerChanges(
  tx: StoreTransaction,
  head: HeadRecord,
  { intents, frozen_intents }: ReconciliationState,
): Promise<Record<string, AnswerIntent>> {
  if (frozen_intents) return intents;
  const changed = (await tx.readAnswers(head)).flatMap(({ question, reconciliation }) =>
    reconciliation ? [[question.id, reconciliation.intent] as const] : [],
  );
  // Answer records win over the stored intents. If the state says UNCHANGED for a question and its
  // answer record holds another intent, the latter is returned. Questions whose answer has no
  // reconciliation data keep the stored intent.
  return { ...intents, ...Object.fromEntries(changed) };
}

/**
 * Verifies the stored plan against the records as they are now, which may have changed since it
 * was saved.
 */
export async function requireReconciliationPlan(
  tx: StoreTransaction,
  { basis }: Conflict,
): Promise<ReconciliationPlan> {
  const plan = await tx.get(tx.keys.recPlan);
  return plan === null ? throwCoded('RECONCILIATION_PLAN_REQUIRED') : verifyReconciliationPlan(plan, basis);
}

/**
 * Replaces the whole record with the given state plus the changes. Pass the latest state: a second
 * call with the same old object would undo the first. To drop an optional field, leave it out of
 * the state, as confirmReconciliation does with staged_decisions.
 */
export function updateReconciliationState(
  tx: StoreTransaction,
  state: ReconciliationState,
  changes: Partial<ReconciliationState>,
): void {
  tx.put(tx.keys.recState, { ...state, ...changes, updated_at: new Date().toISOString() });
}
