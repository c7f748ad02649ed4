/** Reads the executions on this phone for the screens, one by one or as lists. */
import { CodedError, errorCodeOf } from '../../../text/data/codedErrors';
import { extractIllustrationReferences } from '../../illustrations/illustrationReferences';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { fallbackIfDenied, isDamagedRecordsErrorCode } from '../records/errorCodes';
import type { ExecutionProgress } from '../records/progress';
import { ANY_EXECUTION } from '../store/localFirstStore';
import type { ExecutionDiscards } from './discards';
import { buildDisplayedExecution, type DisplayedExecution } from './displayedExecution';
import type { LocalWork } from './localWork';

export class ExecutionReading {
  constructor(
    private readonly work: LocalWork,
    private readonly discards: ExecutionDiscards,
  ) {}

  async owns(identity: OfflineIdentity, executionId: string, access: 'local' | 'resume' = 'local') {
    return this.work.deps.supported(identity) && this.getStoreForAccess(identity, access).owns(executionId);
  }

  /** Null if the phone doesn't hold the execution. */
  async read(
    identity: OfflineIdentity,
    executionId: string,
    access: 'local' | 'resume' = 'local',
  ): Promise<DisplayedExecution | null> {
    if (!this.work.deps.supported(identity)) return null;
    const records = await this.getStoreForAccess(identity, access)
      .read(executionId)
      .catch(async (failure) => {
        // unless the worker has begun the execution, the next download replaces the damaged copy
        if (isDamagedRecordsErrorCode(errorCodeOf(failure)))
          await this.requestExecutionRedownload(identity, executionId);
        throw failure;
      });
    if (!records) return null;
    const view = buildDisplayedExecution(records);
    const { snapshot } = view.records.prepared.plan;
    if (extractIllustrationReferences(snapshot).length > 0) {
      view.structure.execution._illustrations_ready = await this.areFormImagesReady(identity, view);
    }
    return view;
  }

  /** Throws unless the execution can be filled on this phone now. */
  async verify(identity: OfflineIdentity, executionId: string): Promise<DisplayedExecution> {
    const view = await this.read(identity, executionId);
    if (!view) throw new CodedError('LOCALFIRST_NOT_PREPARED');
    if (['CONFLITO', 'ERRO_RECUPERAVEL'].includes(view.records.head.state)) {
      throw new CodedError('LOCALFIRST_RECOVERY_REQUIRED');
    }
    const { status, _illustrations_ready } = view.structure.execution;
    // an execution that was begun can be filled without its images
    if (status === 'PENDENTE' && _illustrations_ready === false) {
      throw new CodedError('ILLUSTRATIONS_NOT_READY');
    }
    return view;
  }

  private async areFormImagesReady(
    identity: OfflineIdentity,
    { binding, records }: DisplayedExecution,
  ): Promise<boolean> {
    const { vaultSession } = this.work.getStoreAccess(identity);
    const { snapshot } = records.prepared.plan;
    const isReady = await this.work.deps.illustrations.ready(identity, binding, snapshot).catch(() => {
      vaultSession.assertCurrent();
      return false;
    });
    if (!isReady) await this.requestExecutionRedownload(identity, binding.executionId);
    return isReady;
  }

  /**
   * Makes the next download replace what is missing. Failures are ignored, as opening the execution again repeats the
   * request.
   */
  private async requestExecutionRedownload(identity: OfflineIdentity, executionId: string): Promise<void> {
    await this.work
      .getStoreAccess(identity)
      .store.requestExecutionRedownload(executionId)
      .catch(() => {});
  }

  /** Null if the phone doesn't hold the execution. */
  async readIllustration(identity: OfflineIdentity, executionId: string, questionId: string) {
    const { store } = this.work.getStoreAccess(identity);
    const held = await store.findPreparedExecution(executionId);
    if (!held) return null;
    const { head, prepared } = held;
    const { illustrations } = this.work.deps;
    return illustrations
      .read(identity, head.binding, prepared.plan.snapshot, questionId)
      .catch(async (failure) => {
        await this.requestExecutionRedownload(identity, executionId);
        throw failure;
      });
  }

  /** Progress by execution id. Executions that the phone doesn't hold are left out. */
  async batchProgress(
    identity: OfflineIdentity,
    executionIds: readonly string[],
  ): Promise<Record<string, ExecutionProgress>> {
    if (executionIds.length === 0 || !this.work.deps.supported(identity)) return {};
    const held = await this.work.getStoreAccess(identity).store.batchProgress(ANY_EXECUTION, executionIds);
    const digests = Object.entries(held).map(([id, { snapshotDigest }]) => [id, snapshotDigest] as const);
    const ready = await this.work.deps.illustrations.getReadinessByExecution(
      identity,
      Object.fromEntries(digests),
    );
    return Object.fromEntries(
      Object.entries(held).map(([id, entry]) => [id, { ...entry, illustrationsReady: ready[id] === true }]),
    );
  }

  async auxiliaryGridState(identity: OfflineIdentity, executionIds: readonly string[]) {
    return this.work.getStoreAccess(identity).store.auxiliaryGridState(ANY_EXECUTION, executionIds);
  }

  /** Finished executions, in the order of finishing. */
  async finished(identity: OfflineIdentity) {
    return this.work.getStoreAccess(identity).store.finished(ANY_EXECUTION);
  }

  /** Finished executions that still have to be sent, in the order of sending. */
  async pendingFinished(identity: OfflineIdentity) {
    // frees the storage of discarded executions first; the queue is shown even if that fails
    await this.discards.resumeMediaCleanups(identity).catch(() => {});
    return this.work.getStoreAccess(identity).store.pendingFinished(ANY_EXECUTION);
  }

  async retainedConflicts(identity: OfflineIdentity) {
    if (!this.work.deps.supported(identity)) return [];
    return this.work.getStoreAccess(identity).store.listRetainedConflicts(ANY_EXECUTION);
  }

  async pendingWorkCount(identity: OfflineIdentity): Promise<number> {
    if (!this.work.deps.supported(identity)) return 0;
    return this.work
      .getStoreAccess(identity)
      .store.countPendingWork(ANY_EXECUTION)
      .catch(fallbackIfDenied(0));
  }

  async countRefusedExecutions(identity: OfflineIdentity): Promise<number> {
    if (!this.work.deps.supported(identity)) return 0;
    return this.work
      .getStoreAccess(identity)
      .store.countRefusedExecutions(ANY_EXECUTION)
      .catch(fallbackIfDenied(0));
  }

  /** For support: checks that the records of an execution match each other. */
  async diagnose(identity: OfflineIdentity, executionId: string) {
    return this.work.getStoreAccess(identity).store.diagnose(executionId);
  }

  private getStoreForAccess(identity: OfflineIdentity, access: 'local' | 'resume') {
    const storeAccess = this.work.getStoreAccess(identity);
    return access === 'resume' ? storeAccess.savingStore : storeAccess.store;
  }
}
