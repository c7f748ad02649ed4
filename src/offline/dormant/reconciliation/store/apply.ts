/**
 * Prepares the request that applies a reconciliation. It is stored before it is sent: after a lost response, the phone
 * repeats the same request and doesn't create a second one.
 */
import type { OfflineBinding } from '../../../../form/records/uploadRecords';
import { sameJsonContent } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { randomUuid } from '../../../../text/data/identifiers';
import { applyRecordMismatch } from '../../../localFirst/earlierBuilds/earlierReconciliation';
import type { ExecutionEnvelope } from '../../../localFirst/records/envelope';
import type { HeadRecord } from '../../../localFirst/records/head';
import { readFinishedPackage } from '../../../localFirst/store/sending/localPackage';
import type { StoreTransaction } from '../../../localFirst/store/transaction';
import { isInPast } from '../records/checks';
import {
  canDecideReconciliation,
  type ReconciliationDecision,
  validateReconciliationDecisions,
} from '../records/decisions';
import { filterConflictingAnswers, type ReconciliationPlan } from '../records/plan';
import type { ApplyRequest } from '../records/receipt';
import { buildConflictAnalysisRequest } from './analysis';
import { requireConflictRecords, requireReconciliationPlan, updateReconciliationState } from './conflict';

/**
 * Ties a request to the package and the plan for which it was made. The plan_digest repeats the
 * request's expected_plan_digest, so that a newer plan can be recognised without opening the
 * request.
 */
export interface ApplyRecord extends ExecutionEnvelope<'tovalin.mobile.reconciliation-apply-record'> {
  binding: OfflineBinding;
  package_id: string;
  package_digest: string;
  plan_digest: string;
  request: ApplyRequest;
  created_at: string;
}

/**
 * When prepareReconciliationApply gets neither option, it assumes no decisions and finishes the
 * execution.
 */
export interface ApplyOptions {
  decisions?: ReconciliationDecision[];
  /** Whether to finish the execution after applying the decisions. */
  finish?: boolean;
}

/**
 * Null means that no request is stored. A record that doesn't fit the head or the finished package
 * throws instead, so callers can't mistake it for a missing one. The record is also returned when
 * its receipt has arrived, and callers that want an unanswered request must check recReceipt
 * themselves.
 */
export async function findReconciliationRequestRecord(
  tx: StoreTransaction,
  head: HeadRecord,
): Promise<ApplyRecord | null> {
  const record = await tx.get(tx.keys.recApply);
  if (record === null) return null;
  if (applyRecordMismatch(record, head, await readFinishedPackage(tx, head))) {
    throwCoded('RECONCILIATION_APPLY_RECORD_INVALID');
  }
  return record as ApplyRecord;
}

/** Returns the stored request whose response is missing. */
export async function getPendingReconciliationApply(tx: StoreTransaction): Promise<ApplyRequest | null> {
  const head = await tx.readExecutionHead();
  // A stored receipt means that the response has arrived, even if the execution itself wasn't
  // finished.
  const isOpen = head.state !== 'CONFIRMADA_SERVIDOR' && (await tx.get(tx.keys.recReceipt)) === null;
  return isOpen ? ((await findReconciliationRequestRecord(tx, head))?.request ?? null) : null;
}

/**
 * Returns the request to send, either the stored one or a new one. The stored request is looked up
 * before the queue check, as that check is looser for a repeat, and the plan is read before both
 * paths because each of them compares or copies its digest.
 */
export async function prepareReconciliationApply(
  tx: StoreTransaction,
  { decisions = [], finish = true }: ApplyOptions,
): Promise<ApplyRequest> {
  const conflict = await requireConflictRecords(tx);
  const { head, state } = conflict;
  const isClosed = head.state === 'CONFIRMADA_SERVIDOR' || (await tx.get(tx.keys.recReceipt)) !== null;
  if (isClosed) throwCoded('RECONCILIATION_EXECUTION_CLOSED');
  const stored = await findReconciliationRequestRecord(tx, head);
  const { ids } = await tx.readExecutionQueue();
  // The execution must be first in the send queue. With the queue [B, A], A is blocked until B is
  // gone. An empty queue passes only when a request is already stored, so a new request needs the
  // execution to be in the queue.
  if (ids[0] !== tx.binding.executionId && !(stored && ids.length === 0)) {
    throwCoded('RECONCILIATION_FIFO_BLOCKED');
  }
  const plan = await requireReconciliationPlan(tx, conflict);
  if (stored) {
    // A repeat must have the same plan, finish flag and decisions. It then gets the stored request
    // with its original operation_id, and the expiry and permission checks below aren't reached.
    // Different input is refused, because one execution holds one open request at a time.
    const isSame =
      stored.plan_digest === plan.plan_digest &&
      stored.request.finish === finish &&
      sameJsonContent(stored.request.decisions, decisions);
    return isSame ? stored.request : throwCoded('RECONCILIATION_OPERATION_PENDING');
  }

  if (isInPast(plan.expires_at)) throwCoded('RECONCILIATION_BASELINE_EXPIRED');
  assertMayResolveConflict(tx, plan);
  // Finishing needs its own permission, which isn't checked when the decisions are applied without
  // finishing.
  if (finish) assertMayFinishExecution(tx, plan);
  // The operation_id is drawn once, here, and lives on in the stored record. The decisions are
  // validated while the object is built, so a validation error leaves neither a stored request nor
  // a changed status.
  const request: ApplyRequest = {
    kind: 'tovalin.mobile.reconciliation-apply',
    version: 1,
    operation_id: randomUuid(),
    analysis: buildConflictAnalysisRequest(conflict),
    expected_server_revision: plan.current_revision,
    expected_plan_digest: plan.plan_digest,
    finish,
    decisions: validateDecisionsForPlan(decisions, plan),
  };
  tx.put(tx.keys.recApply, buildReconciliationRequestRecord(request, head));
  updateReconciliationState(tx, state, { status: 'APPLY_PENDING', last_error: null });
  return request;
}

/**
 * Takes the binding, generation and package digest from the head, and the package id and plan
 * digest from the request. findReconciliationRequestRecord later checks the record against the
 * head and the package.
 */
function buildReconciliationRequestRecord(
  request: ApplyRequest,
  { binding, generation, package_digest }: HeadRecord,
): ApplyRecord {
  return {
    kind: 'tovalin.mobile.reconciliation-apply-record',
    version: 1,
    binding,
    generation,
    package_id: request.analysis.original_package.package_id,
    package_digest: String(package_digest),
    plan_digest: request.expected_plan_digest,
    request,
    created_at: new Date().toISOString(),
  };
}

/**
 * Hands over the ids of the conflicting answers, so that decisions are validated against exactly
 * the questions that this plan leaves open.
 */
const validateDecisionsForPlan = (decisions: unknown, plan: ReconciliationPlan) =>
  validateReconciliationDecisions(
    decisions,
    filterConflictingAnswers(plan).map(({ question_id }) => question_id),
  );

/**
 * Deciding needs both the phone's unlocked permissions and the capability that the server put in
 * the plan. With a divergent_count of 0 there is nothing to decide, and a worker without either
 * may go on.
 */
function assertMayResolveConflict({ unlock }: StoreTransaction, plan: ReconciliationPlan): void {
  const mayDecide = canDecideReconciliation(unlock) && plan.capabilities.can_decide;
  if (plan.divergent_count > 0 && !mayDecide) throwCoded('RECONCILIATION_PERMISSION_DENIED');
}

/**
 * The phone must hold the wildcard or EXECUCOES_FINALIZAR, and the plan must allow finishing.
 * Either one missing gives the same error.
 */
function assertMayFinishExecution({ unlock }: StoreTransaction, { capabilities }: ReconciliationPlan): void {
  const hasPermission = ['*', 'EXECUCOES_FINALIZAR'].some((code) => unlock.permissions.includes(code));
  if (!hasPermission || !capabilities.can_finish) throwCoded('RECONCILIATION_PERMISSION_DENIED');
}

/** Stores the user's decisions until earlier executions of the send queue are sent. */
export async function saveStagedReconciliationDecisions(
  tx: StoreTransaction,
  decisions: unknown,
): Promise<ReconciliationDecision[]> {
  const conflict = await requireConflictRecords(tx);
  if (conflict.head.state === 'CONFIRMADA_SERVIDOR') throwCoded('RECONCILIATION_EXECUTION_CLOSED');
  // A stored request already carries its decisions, and a receipt settles them. Staging others at
  // that point would leave two differing sets.
  const applyRecords = await Promise.all([tx.get(tx.keys.recReceipt), tx.get(tx.keys.recApply)]);
  if (applyRecords.some((record) => record !== null)) throwCoded('RECONCILIATION_OPERATION_PENDING');
  const plan = await requireReconciliationPlan(tx, conflict);
  assertMayResolveConflict(tx, plan);
  // The position in the queue isn't checked here, as waiting for it is why decisions are staged.
  // They are validated against the current plan, replace any that were staged before, and leave
  // the status unchanged. confirmReconciliation removes them.
  const staged_decisions = validateDecisionsForPlan(decisions, plan);
  updateReconciliationState(tx, conflict.state, { staged_decisions });
  return staged_decisions;
}
