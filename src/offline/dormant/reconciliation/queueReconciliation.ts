/** Resolves conflicts of the send queue that need no decision by the user. */
import { normaliseError } from '../../../client/errors';
import type { StoreAccess } from '../../localFirst/runner/localWork';
import { localFirstErrorCode } from '../../localFirst/runner/queueSync';
import {
  createUploadConflictOutcome,
  createUploadWaitingOutcome,
  type QueueOutcome,
} from '../packageUpload/queueOutcome';
import { runExecutionTransaction } from '../runExecutionTransaction';
import type { Reconciliation } from './reconciliation';
import { getPendingReconciliationApply } from './store/apply';
import { hasReconciliationBaseline } from './store/baselines';

/** Error codes with which the server refuses an execution that has changed on the server since its preparation. */
const RECONCILABLE_CODES: readonly string[] = [
  'LOCALFIRST_REVISION_CONFLICT',
  'OFFLINE_EXECUTION_NOT_EDITABLE',
];
const REFUSAL_STATUSES: readonly unknown[] = [403, 409, 422];

export class QueueReconciliation {
  constructor(
    private readonly reconciliation: Pick<
      Reconciliation,
      'requestReconciliationPlan' | 'applyReconciliationPlan' | 'resendReconciliationRequest'
    >,
    private readonly connected: () => boolean,
  ) {}

  /** Repeats a reconciliation request whose response was lost. Returns null if there is none. */
  async resendReconciliationRequest(job: StoreAccess, executionId: string): Promise<QueueOutcome | null> {
    const pending = await runExecutionTransaction(job, executionId, getPendingReconciliationApply).catch(
      () => null,
    );
    if (!pending) return null;
    if (!this.connected()) return createUploadWaitingOutcome('NETWORK_UNAVAILABLE');
    try {
      const receipt = await this.reconciliation.resendReconciliationRequest(job, executionId);
      return receipt?.finalized
        ? 'confirmed'
        : createUploadConflictOutcome('RECONCILIATION_APPLIED_UNFINISHED');
    } catch (failure) {
      job.vaultSession.assertCurrent();
      const code = localFirstErrorCode(failure);
      return REFUSAL_STATUSES.includes(normaliseError(failure).status)
        ? createUploadConflictOutcome(code)
        : createUploadWaitingOutcome(code);
    }
  }

  /**
   * `code` is the error code with which the server has refused the execution. Returns null if the conflict can't be
   * reconciled.
   */
  async reconcileAutomatically(
    job: StoreAccess,
    executionId: string,
    code: string,
  ): Promise<QueueOutcome | null> {
    if (!RECONCILABLE_CODES.includes(code)) return null;
    // an unreadable baseline counts as missing, so that the user still learns of the conflict
    const hasBaseline = await runExecutionTransaction(job, executionId, hasReconciliationBaseline).catch(
      () => false,
    );
    if (!hasBaseline) return null;
    try {
      const plan = await this.reconciliation.requestReconciliationPlan(job, executionId);
      if (plan.divergent_count > 0) return createUploadConflictOutcome('RECONCILIATION_RESPONSE_DIVERGENT');
      if (plan.capabilities.can_finish) {
        const { finalized } = await this.reconciliation.applyReconciliationPlan(job, executionId, {});
        if (finalized) return 'confirmed';
      }
      return createUploadConflictOutcome('LOCALFIRST_CONFLICT_REQUIRES_RECONCILIATION');
    } catch (failure) {
      job.vaultSession.assertCurrent();
      return createUploadConflictOutcome(localFirstErrorCode(failure));
    }
  }
}
