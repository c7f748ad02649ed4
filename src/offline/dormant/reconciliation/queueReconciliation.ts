/** Resolves conflicts of the send queue that need no decision by the user. */
import { normaliseError } from '../../../client/errors';
import type { LocalJob } from '../../localFirst/runner/localWork';
import { localFirstErrorCode } from '../../localFirst/runner/queueSync';
import { conflictOutcome, type QueueOutcome, waitingOutcome } from '../packageUpload/queueOutcome';
import { runStoreTransaction } from '../runStoreTransaction';
import type { Reconciliation } from './reconciliation';
import { getPendingReconciliationApply } from './store/apply';
import { hasReconciliationBaseline } from './store/baselines';

/** Codes with which the server refuses an execution because its own copy has changed. */
const RECONCILABLE_CODES: readonly string[] = [
  'LOCALFIRST_REVISION_CONFLICT',
  'OFFLINE_EXECUTION_NOT_EDITABLE',
];
const REFUSAL_STATUSES: readonly unknown[] = [403, 409, 422];

export class QueueReconciliation {
  constructor(
    private readonly reconciliation: Pick<Reconciliation, 'analyze' | 'apply' | 'replay'>,
    private readonly connected: () => boolean,
  ) {}

  /** Repeats the request whose response was lost, if there is one. */
  async replay(job: LocalJob, executionId: string): Promise<QueueOutcome | null> {
    const pending = await runStoreTransaction(job, executionId, getPendingReconciliationApply).catch(
      () => null,
    );
    if (!pending) return null;
    if (!this.connected()) return waitingOutcome('NETWORK_UNAVAILABLE');
    try {
      const receipt = await this.reconciliation.replay(job, executionId);
      return receipt?.finalized ? 'confirmed' : conflictOutcome('RECONCILIATION_APPLIED_UNFINISHED');
    } catch (failure) {
      job.vaultSession.assertCurrent();
      const code = localFirstErrorCode(failure);
      return REFUSAL_STATUSES.includes(normaliseError(failure).status)
        ? conflictOutcome(code)
        : waitingOutcome(code);
    }
  }

  /**
   * Called after the server has refused an execution with this error code. Null if the conflict can't be reconciled.
   */
  async reconcileAutomatically(
    job: LocalJob,
    executionId: string,
    code: string,
  ): Promise<QueueOutcome | null> {
    if (!RECONCILABLE_CODES.includes(code)) return null;
    // an unreadable baseline counts as missing, so that the user still learns of the conflict
    const hasBaseline = await runStoreTransaction(job, executionId, hasReconciliationBaseline).catch(
      () => false,
    );
    if (!hasBaseline) return null;
    try {
      const plan = await this.reconciliation.analyze(job, executionId);
      if (plan.divergent_count > 0) return conflictOutcome('RECONCILIATION_RESPONSE_DIVERGENT');
      if (plan.capabilities.can_finish) {
        const { finalized } = await this.reconciliation.apply(job, executionId, {});
        if (finalized) return 'confirmed';
      }
      return conflictOutcome('LOCALFIRST_CONFLICT_REQUIRES_RECONCILIATION');
    } catch (failure) {
      job.vaultSession.assertCurrent();
      return conflictOutcome(localFirstErrorCode(failure));
    }
  }
}
