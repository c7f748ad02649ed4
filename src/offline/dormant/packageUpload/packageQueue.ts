/**
 * Sends each finished execution as one package, which the server accepts or refuses as a whole. Sends no drafts.
 * Executions that another build has begun to send with the current protocol continue with that one. So do those that
 * another build has prepared for photos or files, as a package contains none.
 */
import { normaliseError } from '../../../client/errors';
import { isAcceptedByServer } from '../../../form/localFirstState';
import { throwCoded } from '../../../text/data/codedErrors';
import { fallbackIfDamaged } from '../../localFirst/records/errorCodes';
import type { HeadRecord } from '../../localFirst/records/head';
import { canonicalExecutionKey, type LocalWork, type StoreAccess } from '../../localFirst/runner/localWork';
import {
  localFirstErrorCode,
  NOTHING_TO_SYNC,
  QueueSync,
  type SyncTotals,
} from '../../localFirst/runner/queueSync';
import { ANY_EXECUTION } from '../../localFirst/store/localFirstStore';
import { requireRecord } from '../../localFirst/vaultEntries';
import type { sendPackage } from '../../transports/packageTransports';
import type { QueueReconciliation } from '../reconciliation/queueReconciliation';
import { runExecutionTransaction } from '../runExecutionTransaction';
import { confirm, markSending, readQueuedPackage } from './confirmation';
import {
  addOutcomeToTotals,
  createUploadConflictOutcome,
  createUploadWaitingOutcome,
  type QueueOutcome,
} from './queueOutcome';

/**
 * A cancelled execution is stored as a conflict too, and only the error code tells them apart.
 * Without this check it would be reported as a conflict that needs reconciliation, and would stop
 * the queue.
 */
const isExecutionCancelled = ({ state, error }: HeadRecord) =>
  state === 'CONFLITO' && error === 'LOCALFIRST_EXECUTION_CANCELLED';

/**
 * A run handles one execution at a time: it reads the head and package, chooses the protocol,
 * sends or reconciles, and adds the outcome to the totals. The state is stored before and after
 * each request, so a later run can continue from the records.
 */
export class PackageQueue extends QueueSync {
  constructor(
    private readonly local: LocalWork,
    private readonly transport: { sendPackage: typeof sendPackage },
    /** Missing if the build doesn't reconcile conflicts. */
    private readonly reconciliation?: QueueReconciliation,
  ) {
    super(local);
  }

  protected override async sendFinishedExecutionsAndDrafts(job: StoreAccess): Promise<SyncTotals> {
    const { identity } = job;
    const totals = { ...NOTHING_TO_SYNC };
    for (const id of await job.store.queueIds(ANY_EXECUTION)) {
      const { head, packet } = await runExecutionTransaction(job, id, async (tx) => ({
        head: await tx.readExecutionHead(),
        // the upload reads a damaged package again, and stores the failure
        packet: await readQueuedPackage(tx).catch(fallbackIfDamaged(null)),
      }));
      // The package is null if it is damaged, and then the head alone decides.
      const isBegunElsewhere = head.version === 2 || packet?.version === 2;
      if (isBegunElsewhere || isAcceptedByServer(head) || isExecutionCancelled(head)) {
        // Gets the same totals object, so a suspension recorded there ends the loop as well.
        await this.sendQueuedExecution(job, id, totals);
      } else {
        const outcome = await this.sendOrReconcileExecution(job, head);
        if (outcome === 'confirmed')
          this.acceptedAt.set(canonicalExecutionKey(identity, id), performance.now());
        addOutcomeToTotals(totals, outcome);
      }
      // Keeps the order of the queue. If the first of two executions loses its response, the
      // totals are 1 pending of 1, and the second stays queued for the next run.
      if (totals.suspended) break;
    }
    return totals;
  }

  private async sendOrReconcileExecution(job: StoreAccess, head: HeadRecord): Promise<QueueOutcome> {
    const { executionId } = head.binding;
    // Comes before the check for a conflict, as an execution in conflict may have a reconciliation
    // request to repeat. Its outcome then replaces the upload.
    const replayed = await this.reconciliation?.resendReconciliationRequest(job, executionId);
    if (replayed) return replayed;
    if (head.state === 'CONFLITO')
      return createUploadConflictOutcome('LOCALFIRST_CONFLICT_REQUIRES_RECONCILIATION');
    // Returns before `markSending`, so being offline leaves the stored state and error as they
    // were.
    if (!this.local.deps.connected()) return createUploadWaitingOutcome('NETWORK_UNAVAILABLE');
    try {
      await this.local.withExecutionLock(job.identity, executionId, () =>
        this.uploadExecutionPackage(job, executionId),
      );
      return 'confirmed';
    } catch (failure) {
      // If the vault session has changed during the upload, this throws, and the failure is
      // neither reconciled nor stored.
      job.vaultSession.assertCurrent();
      return this.reconcileOrStoreUploadFailure(job, executionId, failure);
    }
  }

  private async uploadExecutionPackage(job: StoreAccess, executionId: string): Promise<void> {
    const { changed } = this.local.deps;
    job.assertOnline();
    const packet = await runExecutionTransaction(job, executionId, async (tx) => {
      // Checks the state again under the lock, as the head was read earlier. It is also stricter
      // than `readQueuedPackage`, which would return the package of an execution in conflict or
      // already confirmed.
      await markSending(tx);
      return readQueuedPackage(tx);
    });
    changed(job.identity);
    const grant = await job.grant();
    // Checked a second time because the connection may have gone while the grant was awaited.
    job.assertOnline();
    const { serverId } = job.identity;
    const { status, data } = await this.transport.sendPackage(executionId, packet, grant, serverId);
    job.vaultSession.assertCurrent();
    if (status !== 200) throwCoded('LOCALFIRST_RECEIPT_INVALID');
    const receipt = requireRecord(requireRecord(data).data);
    // `confirm` validates the receipt before it writes anything. If it throws, the caller stores
    // the failure, and the execution stays in the queue.
    await runExecutionTransaction(job, executionId, (tx) => confirm(tx, receipt));
    changed(job.identity, true);
  }

  private async reconcileOrStoreUploadFailure(
    job: StoreAccess,
    executionId: string,
    failure: unknown,
  ): Promise<QueueOutcome> {
    const code = localFirstErrorCode(failure);
    // The status alone decides between conflict and waiting, whatever the code. A 409 with
    // LOCALFIRST_REVISION_CONFLICT stores that code as a conflict, whereas a lost connection
    // without a status can be tried again.
    const isConflict = normaliseError(failure).status === 409;
    const reconciled =
      isConflict && (await this.reconciliation?.reconcileAutomatically(job, executionId, code));
    if (reconciled) return reconciled;
    // if the failure can't be stored, the next run of the queue reports it again
    await job.store.markFailure(executionId, code, isConflict).catch(() => {});
    this.local.deps.changed(job.identity, true);
    // A waiting outcome keeps the original code, as `addOutcomeToTotals` uses it to recognise
    // damaged records and let the queue go on.
    return isConflict
      ? createUploadConflictOutcome('LOCALFIRST_CONFLICT_REQUIRES_RECONCILIATION')
      : createUploadWaitingOutcome(code);
  }
}
