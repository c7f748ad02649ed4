/** What the queue does by itself about a conflict: everything for which nobody has to choose. */
import { normaliseError } from '../../../client/errors';
import type { LocalJob } from '../../localFirst/runner/localWork';
import { localFirstErrorCode } from '../../localFirst/runner/queueSync';
import { inConflict, type QueueOutcome, waiting } from '../packageUpload/queueOutcome';
import { recordsOf } from '../recordsOf';
import type { Reconciliation } from './reconciliation';
import { getPendingReconciliationApply } from './store/apply';
import { hasReconciliationBaseline } from './store/baselines';

/** The server says that its copy has changed. */
const RECONCILABLE: readonly string[] = ['LOCALFIRST_REVISION_CONFLICT', 'OFFLINE_EXECUTION_NOT_EDITABLE'];
const REFUSALS: readonly unknown[] = [403, 409, 422];

export class QueueReconciliation {
  constructor(
    private readonly reconciliation: Pick<Reconciliation, 'analyze' | 'apply' | 'replay'>,
    private readonly connected: () => boolean,
  ) {}

  /** Null where no request waits for its response. */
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

  /** After the server has refused the package with this code; null where there is nothing to compare. */
  async settle(job: LocalJob, executionId: string, code: string): Promise<QueueOutcome | null> {
    if (!RECONCILABLE.includes(code)) return null;
    // one that can't be read is none: the worker must still learn of the conflict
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
