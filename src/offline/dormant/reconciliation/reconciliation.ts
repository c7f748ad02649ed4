/**
 * Three-way merge of an execution that was finished on the phone and changed on the server. The server compares both
 * with the answers at the time of the preparation, the user chooses where both sides differ, and the server applies the
 * result.
 */
import { normaliseError } from '../../../client/errors';
import { throwCoded } from '../../../text/data/codedErrors';
import { isRecord } from '../../../text/data/records';
import { assertConsultationGrant } from '../../localFirst/binding';
import type { LocalWork, StoreAccess } from '../../localFirst/runner/localWork';
import { localFirstErrorCode } from '../../localFirst/runner/queueSync';
import { requireRecord } from '../../localFirst/vaultEntries';
import type { readReceipt } from '../../transports/packageTransports';
import type { analyzeReconciliation, applyReconciliation } from '../../transports/reconciliationTransports';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { recoverOwnReceipt } from '../packageUpload/receiptRecovery';
import { runExecutionTransaction } from '../runExecutionTransaction';
import { buildConflictDialogContent, type ConflictResolutionView } from './conflictView';
import type { ReconciliationDecision } from './records/decisions';
import type { ReconciliationPlan } from './records/plan';
import type { ApplyRequest, ReconciliationReceipt } from './records/receipt';
import { buildReconciliationAnalysis, saveReconciliationPlan } from './store/analysis';
import {
  type ApplyOptions,
  getPendingReconciliationApply,
  prepareReconciliationApply,
  saveStagedReconciliationDecisions,
} from './store/apply';
import { confirmReconciliation, markReconciliationFailure } from './store/outcome';
import { readReconciliationState } from './store/reading';
import { isUnreconcilableCode } from './unreconcilable';

/**
 * The server calls that the class needs, handed in by the caller. The first yields a plan, the
 * second a receipt, and readReceipt is only passed on to recoverOwnReceipt.
 */
interface ReconciliationServer {
  analyzeReconciliation: typeof analyzeReconciliation;
  applyReconciliation: typeof applyReconciliation;
  readReceipt: typeof readReceipt;
}

/** Error codes of requests that came too early or too late. They aren't stored, as the reconciliation hasn't failed. */
const WRONG_TIME_CODES: readonly string[] = [
  'RECONCILIATION_OPERATION_PENDING',
  'RECONCILIATION_FIFO_BLOCKED',
  'RECONCILIATION_EXECUTION_CLOSED',
];

/**
 * Requests are sent between two store transactions, not inside one: the first transaction yields
 * the request, the second takes in the response. Whatever can change during the wait, such as the
 * connection or the vault session, is therefore checked again afterwards. Where both locks are
 * needed, the queue lock is taken before the execution lock. Keep that order, as taking them the
 * other way round elsewhere could leave two tasks waiting for each other.
 */
export class Reconciliation {
  constructor(
    private readonly work: LocalWork,
    private readonly server: ReconciliationServer,
  ) {}

  /**
   * Needs neither a connection nor a lock: it runs one transaction with 'local' and
   * assertConsultationGrant, and turns the state it read into the content of the dialog.
   */
  readConflictResolutionView(
    identity: OfflineIdentity,
    executionId: string,
  ): Promise<ConflictResolutionView> {
    const job = this.work.getStoreAccess(identity);
    // As an async function, it also turns a synchronous throw into a rejected promise.
    const read = async () =>
      runExecutionTransaction(job, executionId, readReconciliationState, 'local', assertConsultationGrant);
    return read().then(buildConflictDialogContent);
  }

  /**
   * Doesn't take the queue lock, unlike applying, so an analysis needn't wait for the queue.
   */
  analyzeConflict(identity: OfflineIdentity, executionId: string): Promise<ReconciliationPlan> {
    return this.requestReconciliationPlan(this.work.getStoreAccess(identity), executionId);
  }

  /** Stores the user's decisions until earlier executions of the send queue are sent. */
  storeDecisionsForLater(
    identity: OfflineIdentity,
    executionId: string,
    decisions: ReconciliationDecision[],
  ) {
    const job = this.work.getStoreAccess(identity);
    return this.work.withExecutionLock(identity, executionId, async () => {
      const staged = await runExecutionTransaction(job, executionId, (tx) =>
        saveStagedReconciliationDecisions(tx, decisions),
      );
      // Reached only if the transaction succeeded, so decisions that were refused aren't announced
      // as a change.
      this.work.deps.changed(identity);
      return staged;
    });
  }

  applyReconciliation(identity: OfflineIdentity, executionId: string, options: ApplyOptions) {
    const job = this.work.getStoreAccess(identity);
    // applyReconciliationPlan takes the execution lock but not the queue lock, so code that
    // already holds the queue lock can call it directly.
    return this.work.withQueueLock(identity, () => this.applyReconciliationPlan(job, executionId, options));
  }

  /** Repeats a reconciliation request whose response was lost. Returns null if there is none. */
  resendUnansweredReconciliation(identity: OfflineIdentity, executionId: string) {
    const job = this.work.getStoreAccess(identity);
    return this.work.withQueueLock(identity, () => this.resendReconciliationRequest(job, executionId));
  }

  /** Locks only the execution, as callers may already hold the lock of the send queue. */
  requestReconciliationPlan(job: StoreAccess, executionId: string): Promise<ReconciliationPlan> {
    const { identity, vaultSession } = job;
    return this.work.withExecutionLock(identity, executionId, async () => {
      // Checked inside the lock, as the connection may be lost while waiting for it. It stands
      // before the try block, so being offline at this point isn't stored as a failure.
      job.assertOnline();
      try {
        const request = await runExecutionTransaction(job, executionId, buildReconciliationAnalysis);
        const grant = await job.grant();
        // Getting the grant is asynchronous, so the connection is checked once more right before
        // the request.
        job.assertOnline();
        const { serverId } = identity;
        const received = await this.server.analyzeReconciliation(executionId, request, grant, serverId);
        // The response may arrive after the session has changed. The plan must not be saved then,
        // and storeAndThrowFailure repeats this check, so no failure is stored either.
        vaultSession.assertCurrent();
        const plan = await runExecutionTransaction(job, executionId, (tx) =>
          saveReconciliationPlan(tx, received),
        );
        this.work.deps.changed(identity);
        return plan;
      } catch (failure) {
        // With this code there is no failure to store: the package has already been confirmed, so
        // its receipt is fetched instead.
        if (localFirstErrorCode(failure) !== 'RECONCILIATION_PACKAGE_ALREADY_CONFIRMED') {
          return this.storeAndThrowFailure(job, executionId, failure);
        }
        // If this throws, its error reaches the caller in place of the first one, and no change is
        // announced.
        await recoverOwnReceipt(job, executionId, this.server.readReceipt);
        this.work.deps.changed(identity);
        // Still thrown after a successful recovery, as there is no plan to return.
        throw failure;
      }
    });
  }

  applyReconciliationPlan(
    job: StoreAccess,
    executionId: string,
    options: ApplyOptions,
  ): Promise<ReconciliationReceipt> {
    return this.work.withExecutionLock(job.identity, executionId, async () => {
      job.assertOnline();
      // The catch belongs to the preparation alone. Failures while sending are stored by
      // sendReconciliationRequest together with the operation id, and would be stored twice if
      // this catch covered them too.
      const request = await runExecutionTransaction(job, executionId, (tx) =>
        prepareReconciliationApply(tx, options),
      ).catch((failure: unknown) => {
        if (WRONG_TIME_CODES.includes(localFirstErrorCode(failure))) throw failure;
        // Passes no operation id, as nothing was sent: no operation is given up.
        return this.storeAndThrowFailure(job, executionId, failure);
      });
      return this.sendReconciliationRequest(job, executionId, request);
    });
  }

  resendReconciliationRequest(job: StoreAccess, executionId: string): Promise<ReconciliationReceipt | null> {
    return this.work.withExecutionLock(job.identity, executionId, async () => {
      job.assertOnline();
      const request = await runExecutionTransaction(job, executionId, getPendingReconciliationApply);
      // Without a pending request, the result is null and nothing is sent. Otherwise the request
      // goes out as it was read, with its operation_id, by which the server recognises a
      // repetition.
      return request && this.sendReconciliationRequest(job, executionId, request);
    });
  }

  /**
   * Both callers hold the execution lock while this runs, so the request can't be prepared or
   * confirmed by another task of the same execution meanwhile.
   */
  private async sendReconciliationRequest(
    job: StoreAccess,
    executionId: string,
    request: ApplyRequest,
  ): Promise<ReconciliationReceipt> {
    const { identity, vaultSession } = job;
    // The grant and the connection are checked before the try block: if either fails, the request
    // hasn't left the phone, and no failure is stored for it.
    const grant = await job.grant();
    job.assertOnline();
    try {
      const response = await this.server.applyReconciliation(executionId, request, grant, identity.serverId);
      vaultSession.assertCurrent();
      // Other success codes count as failures too: a 202 or 204 brings no usable receipt.
      if (response.status !== 200) throwCoded('RECONCILIATION_RECEIPT_INVALID');
      const body = requireRecord(response.data);
      // Accepts the receipt both as the body itself and wrapped in a `data` member.
      const received = isRecord(body.data) ? body.data : body;
      // Runs inside the try block, so a receipt that is refused here is stored as a failure of
      // this operation.
      const receipt = await runExecutionTransaction(job, executionId, (tx) =>
        confirmReconciliation(tx, received),
      );
      this.work.deps.changed(identity, receipt.finalized);
      return receipt;
    } catch (failure) {
      return this.storeAndThrowFailure(job, executionId, failure, request.operation_id);
    }
  }

  /** Stores the failure and throws it. If the user has changed meanwhile, stores nothing. */
  private async storeAndThrowFailure(
    job: StoreAccess,
    executionId: string,
    failure: unknown,
    operationId?: string,
  ): Promise<never> {
    // If this throws, its error replaces the original failure.
    job.vaultSession.assertCurrent();
    const code = localFirstErrorCode(failure);
    // Whatever isn't transient counts as a conflict. A 503, for example, gives isConflict false
    // and givenUp undefined, so the operation stays open for a repetition.
    // RECONCILIATION_PLAN_STALE with status 409 gives isConflict true and givenUp set to the
    // operation id.
    const isConflict = !isTransientFailure(failure, code);
    const isTerminal = isUnreconcilableCode(code);
    // A stale plan ends the operation but isn't terminal by this rule alone, whereas a terminal
    // code ends both.
    const isAbandoned = isConflict && (isTerminal || code === 'RECONCILIATION_PLAN_STALE');
    const storedFailure = { code, isConflict, isTerminal, givenUp: isAbandoned ? operationId : undefined };
    // if the failure can't be stored, the caller still gets the original one
    await runExecutionTransaction(job, executionId, (tx) =>
      markReconciliationFailure(tx, storedFailure),
    ).catch(() => {});
    // The flag is true only if an operation was sent, even when storing its failure didn't work.
    this.work.deps.changed(job.identity, operationId !== undefined);
    throw failure;
  }
}

/**
 * Tells failures that may pass by themselves from real refusals. A failure without a status counts
 * as 0, so only the network flag or its code can make it transient.
 */
function isTransientFailure(failure: unknown, code: string): boolean {
  const { status = 0, isNetworkError } = normaliseError(failure);
  return (
    isNetworkError === true ||
    status >= 500 ||
    status === 429 ||
    code === 'NETWORK_UNAVAILABLE' ||
    code === 'RECONCILIATION_STORAGE_FAILURE'
  );
}
