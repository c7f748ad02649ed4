/** Resolves conflicts of the send queue that need no decision by the user. */
import { normaliseError } from '../../../client/errors';
import type { LocalJob } from '../../localFirst/runner/localWork';
import { localFirstErrorCode } from '../../localFirst/runner/queueSync';
import { inConflict, type QueueOutcome, waiting } from '../packageUpload/queueOutcome';
import { recordsOf } from '../recordsOf';
import type { Reconciliation } from './reconciliation';
import { getPendingReconciliationApply } from './store/apply';
import { hasReconciliationBaseline } from './store/baselines';

/** Codes with which the server refuses an execution because its own copy has changed. */
const RECONCILABLE: readonly string[] = ['LOCALFIRST_REVISION_CONFLICT', 'OFFLINE_EXECUTION_NOT_EDITABLE'];
const REFUSALS: readonly unknown[] = [403, 409, 422];

export class QueueReconciliation {
  constructor(
    private readonly reconciliation: Pick<Reconciliation, 'analyze' | 'apply' | 'replay'>,
    private readonly connected: () => boolean,
  ) {}

  /** Sends a request again whose response was lost. Null if there is none. */
  async replay(job: LocalJob, executionId: string): Promise<QueueOutcome | null> {
    const pending = await recordsOf(job, executionId, getPendingReconciliationApply).catch(() => null);
    if (!pending) return null;
    if (!this.connected()) return waiting('NETWORK_UNAVAILABLE');
    try {
      const receipt = await this.reconciliation.replay(job, executionId);
      return receipt?.finalized ? 'confirmed' : inConflict('RECONCILIATION_APPLIED_UNFINISHED');
    } catch (failure) {
      job.period.assertCurrent();
      const code = localFirstErrorCode(failure);
      return REFUSALS.includes(normaliseError(failure).status) ? inConflict(code) : waiting(code);
    }
  }

  /** Called after the server has refused a package with this code. Null if the conflict can't be reconciled. */
  async settle(job: LocalJob, executionId: string, code: string): Promise<QueueOutcome | null> {
    if (!RECONCILABLE.includes(code)) return null;
    // an unreadable baseline counts as missing, so that the user still learns of the conflict
    const hasBaseline = await recordsOf(job, executionId, hasReconciliationBaseline).catch(() => false);
    if (!hasBaseline) return null;
    try {
      const plan = await this.reconciliation.analyze(job, executionId);
      if (plan.divergent_count > 0) return inConflict('RECONCILIATION_RESPONSE_DIVERGENT');
      if (plan.capabilities.can_finish) {
        const { finalized } = await this.reconciliation.apply(job, executionId, {});
        if (finalized) return 'confirmed';
      }
      return inConflict('LOCALFIRST_CONFLICT_REQUIRES_RECONCILIATION');
    } catch (failure) {
      job.period.assertCurrent();
      return inConflict(localFirstErrorCode(failure));
    }
  }
}
