/** Fetches the server's answers when an execution is prepared: the baseline for reconciling later conflicts. */
import { normaliseError } from '../../../client/errors';
import { throwCoded } from '../../../text/data/codedErrors';
import type { LocalWork, StoreAccess } from '../../localFirst/runner/localWork';
import { localFirstErrorCode } from '../../localFirst/runner/queueSync';
import { ANY_EXECUTION } from '../../localFirst/store/localFirstStore';
import { toRefusal } from '../../refusals';
import type { freeze, getStructure } from '../../transports/executionTransports';
import type { prepareReconciliation as requestBaseline } from '../../transports/reconciliationTransports';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isReconciliationEligible } from '../eligibility';
import {
  type FrozenExecution,
  fetchExecutionWithFrozenForm,
  requireFinishPermission,
} from '../preparation/frozenExecution';
import { runExecutionTransaction } from '../runExecutionTransaction';
import {
  buildReconciliationPrepareRequest,
  type ReconciliationBaseline,
  verifyReconciliationBaseline,
} from './records/baseline';
import {
  attachReconciliationBaseline,
  listExecutionsWithoutBaseline,
  planPreparationFromBaseline,
  prepareReconciliation,
} from './store/baselines';

/**
 * `freeze` and `getStructure` serve only `prepare`; the other ways to a baseline need just the
 * reconciliation request.
 */
interface BaselineServer {
  getStructure: typeof getStructure;
  freeze: typeof freeze;
  prepareReconciliation: typeof requestBaseline;
}

export class BaselinePreparation {
  constructor(
    private readonly work: LocalWork,
    private readonly server: BaselineServer,
  ) {}

  /** Prepares the execution with the server's answers. Replaces an earlier copy if the worker hasn't changed it. */
  async prepare(
    identity: OfflineIdentity,
    executionId: string,
    preparationId?: string,
  ): Promise<ReconciliationBaseline> {
    const job = this.work.getStoreAccess(identity);
    job.assertOnline();
    const place = await runExecutionTransaction(job, executionId, requireFinishPermission, 'confirmed');
    const frozen = await fetchExecutionWithFrozenForm(job, place, {
      server: this.server,
      // The right side runs only for an ineligible form, and then throws.
      assertPreparable: (structure) =>
        isReconciliationEligible(structure) || throwCoded('RECONCILIATION_FORM_UNSUPPORTED'),
      // Runs each step without adding a stage, so errors reach the caller of `prepare` unwrapped.
      stage: (_, step) => step(),
    });
    // Looked up before the baseline is requested. Only an execution that already has a head on the
    // phone is stored with `replace`.
    const held = await runExecutionTransaction(job, executionId, (tx) => tx.findExecutionHead(), 'confirmed');
    const received = await fetchReconciliationBaseline(this.server, job, executionId, preparationId);
    const baseline = await this.verifyAndStoreBaseline(job, frozen, received, { replace: held !== null });
    // Reported only after the transaction has succeeded, so listeners find the new copy.
    this.work.deps.changed(identity);
    return baseline;
  }

  /** Returns false if the server offers no baseline. */
  async prepareExecutionFromBaselineIfOffered(job: StoreAccess, frozen: FrozenExecution): Promise<boolean> {
    const received = await fetchBaselineIfOffered(this.server, job, frozen.binding.executionId);
    // On false, `PreparationByQuestion` goes on to request the questions one by one. Any other
    // failure is thrown and ends the preparation.
    if (!received) return false;
    // `PreparationByQuestion` calls this only if it found no copy, so there is nothing to replace.
    await this.verifyAndStoreBaseline(job, frozen, received, { replace: false });
    return true;
  }

  /**
   * The order keeps the store unchanged until the end: the baseline is verified against the
   * binding, the records are planned, the illustrations are prepared, and only then does one
   * transaction write. A failure before it leaves no execution without its illustrations.
   */
  private async verifyAndStoreBaseline(
    job: StoreAccess,
    { structure, binding }: FrozenExecution,
    received: unknown,
    options: { replace: boolean },
  ): Promise<ReconciliationBaseline> {
    const baseline = await verifyReconciliationBaseline(received, binding);
    const planned = planPreparationFromBaseline(baseline, structure);
    await this.work.deps.illustrations.prepare(job.identity, binding, baseline.snapshot);
    // Preparing the illustrations may take a while, so the connection is checked again before
    // writing.
    job.assertOnline();
    await runExecutionTransaction(
      job,
      binding.executionId,
      (tx) => prepareReconciliation(tx, baseline, planned, options),
      'confirmed',
    );
    return baseline;
  }
}

/**
 * Lets `downloadMissingBaselines` be called with an object that can do nothing but request
 * baselines.
 */
type Requests = Pick<BaselineServer, 'prepareReconciliation'>;

/**
 * Adds the server's answers as baselines to executions from the work package, which contains no answers. To be called
 * after each download, as it retries what has failed before.
 */
export async function downloadMissingBaselines(server: Requests, job: StoreAccess): Promise<void> {
  // The list is read once, before the first request. Each baseline is then attached in a
  // transaction of its own, so those stored before a failure remain, and no transaction is open
  // during a request.
  for (const id of await runExecutionTransaction(job, ANY_EXECUTION, listExecutionsWithoutBaseline)) {
    try {
      const received = await fetchReconciliationBaseline(server, job, id);
      await runExecutionTransaction(job, id, (tx) => attachReconciliationBaseline(tx, received));
    } catch (failure) {
      // other failures concern only this execution, which can also be filled and sent without a baseline
      if (toRefusal(failure).blocks === 'everything') throw failure;
    }
  }
}

async function fetchReconciliationBaseline(
  server: Requests,
  job: StoreAccess,
  executionId: string,
  preparationId?: string,
): Promise<unknown> {
  // Without a `preparationId`, the request is built from undefined; only `prepare` can pass one
  // on.
  const body = buildReconciliationPrepareRequest(preparationId);
  const grant = await job.grant();
  job.assertOnline();
  const received = await server.prepareReconciliation(executionId, body, grant, job.identity.serverId);
  // Checked on both sides of the request, so an answer that arrives after going offline isn't
  // used.
  job.assertOnline();
  return received;
}

/** Returns null if the server can't reconcile conflicts of this execution. */
async function fetchBaselineIfOffered(
  server: Requests,
  job: StoreAccess,
  executionId: string,
): Promise<unknown> {
  try {
    return await fetchReconciliationBaseline(server, job, executionId);
  } catch (failure) {
    // Status 404, status 503 and the code for disabled reconciliation mean that there is no
    // baseline to be had. A 409, for instance, is thrown again, so the caller doesn't mistake a
    // refusal for a missing feature.
    const { status } = normaliseError(failure);
    const isOffered =
      status !== 404 && status !== 503 && localFirstErrorCode(failure) !== 'RECONCILIATION_DISABLED';
    if (isOffered) throw failure;
    return null;
  }
}
