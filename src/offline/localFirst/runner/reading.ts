/** What the screens see of the executions on this phone: one of them whole, or all of them in lists. */
import { CodedError, errorCodeOf } from '../../../text/data/codedErrors';
import { extractIllustrationReferences } from '../../illustrations/references';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { ifDenied, isDamage } from '../records/errorCodes';
import type { ExecutionProgress } from '../records/progress';
import { ANY_EXECUTION } from '../store/localFirstStore';
import type { Discards } from './discards';
import { buildLocalView, type LocalView } from './localView';
import type { LocalWork } from './localWork';

export class Reading {
  constructor(
    private readonly work: LocalWork,
    private readonly discards: Discards,
  ) {}

  async owns(identity: OfflineIdentity, executionId: string, access: 'local' | 'resume' = 'local') {
    return this.work.deps.supported(identity) && this.storeFor(identity, access).owns(executionId);
  }

  /** Null for an execution that this phone doesn't hold. */
  async read(
    identity: OfflineIdentity,
    executionId: string,
    access: 'local' | 'resume' = 'local',
  ): Promise<LocalView | null> {
    if (!this.work.deps.supported(identity)) return null;
    const records = await this.storeFor(identity, access)
      .read(executionId)
      .catch(async (failure) => {
        // unless somebody has begun it, a new copy takes its place
        if (isDamage(errorCodeOf(failure))) await this.orderAgain(identity, executionId);
        throw failure;
      });
    if (!records) return null;
    const view = buildLocalView(records);
    const { snapshot } = view.records.prepared.plan;
    if (extractIllustrationReferences(snapshot).length > 0) {
      view.structure.execution._illustrations_ready = await this.holdsImages(identity, view);
    }
    return view;
  }

  /** Only for an execution that can be filled here and now. */
  async verify(identity: OfflineIdentity, executionId: string): Promise<LocalView> {
    const view = await this.read(identity, executionId);
    if (!view) throw new CodedError('LOCALFIRST_NOT_PREPARED');
    if (['CONFLITO', 'ERRO_RECUPERAVEL'].includes(view.records.head.state)) {
      throw new CodedError('LOCALFIRST_RECOVERY_REQUIRED');
    }
    const { status, _illustrations_ready } = view.structure.execution;
    // work that has begun goes on without them
    if (status === 'PENDENTE' && _illustrations_ready === false) {
      throw new CodedError('ILLUSTRATIONS_NOT_READY');
    }
    return view;
  }

  private async holdsImages(identity: OfflineIdentity, { binding, records }: LocalView): Promise<boolean> {
    const { period } = this.work.begin(identity);
    const { snapshot } = records.prepared.plan;
    const isReady = await this.work.deps.illustrations.ready(identity, binding, snapshot).catch(() => {
      period.assertCurrent();
      return false;
    });
    if (!isReady) await this.orderAgain(identity, binding.executionId);
    return isReady;
  }

  /** Whoever looks next orders what is missing, too: a failure here takes nothing from the screen. */
  private async orderAgain(identity: OfflineIdentity, executionId: string): Promise<void> {
    await this.work
      .begin(identity)
      .store.orderAgain(executionId)
      .catch(() => {});
  }

  /** Null where the phone holds no such image, and why it holds none isn't known. */
  async readIllustration(identity: OfflineIdentity, executionId: string, questionId: string) {
    const { store } = this.work.begin(identity);
    const held = await store.findPrepared(executionId);
    if (!held) return null;
    const { head, prepared } = held;
    const { illustrations } = this.work.deps;
    return illustrations
      .read(identity, head.binding, prepared.plan.snapshot, questionId)
      .catch(async (failure) => {
        await this.orderAgain(identity, executionId);
        throw failure;
      });
  }

  /** How far each of these has come; those that the phone doesn't hold are left out. */
  async batchProgress(
    identity: OfflineIdentity,
    executionIds: readonly string[],
  ): Promise<Record<string, ExecutionProgress>> {
    if (executionIds.length === 0 || !this.work.deps.supported(identity)) return {};
    const held = await this.work.begin(identity).store.batchProgress(ANY_EXECUTION, executionIds);
    const digests = Object.entries(held).map(([id, { snapshotDigest }]) => [id, snapshotDigest] as const);
    const ready = await this.work.deps.illustrations.readyAmong(identity, Object.fromEntries(digests));
    return Object.fromEntries(
      Object.entries(held).map(([id, entry]) => [id, { ...entry, illustrationsReady: ready[id] === true }]),
    );
  }

  async auxiliaryGridState(identity: OfflineIdentity, executionIds: readonly string[]) {
    return this.work.begin(identity).store.auxiliaryGridState(ANY_EXECUTION, executionIds);
  }

  /** In the order of finishing. */
  async finished(identity: OfflineIdentity) {
    return this.work.begin(identity).store.finished(ANY_EXECUTION);
  }

  /** In the order of sending. */
  async pendingFinished(identity: OfflineIdentity) {
    // whoever looks at the queue wants the room back that discarded executions take; a failure shows nothing wrong
    await this.discards.drain(identity).catch(() => {});
    return this.work.begin(identity).store.pendingFinished(ANY_EXECUTION);
  }

  async retainedConflicts(identity: OfflineIdentity) {
    if (!this.work.deps.supported(identity)) return [];
    return this.work.begin(identity).store.listRetainedConflicts(ANY_EXECUTION);
  }

  async pendingWorkCount(identity: OfflineIdentity): Promise<number> {
    if (!this.work.deps.supported(identity)) return 0;
    return this.work.begin(identity).store.countPendingWork(ANY_EXECUTION).catch(ifDenied(0));
  }

  async refusedWorkCount(identity: OfflineIdentity): Promise<number> {
    if (!this.work.deps.supported(identity)) return 0;
    return this.work.begin(identity).store.countRefusedWork(ANY_EXECUTION).catch(ifDenied(0));
  }

  /** For support: whether the records of an execution agree with each other. */
  async diagnose(identity: OfflineIdentity, executionId: string) {
    return this.work.begin(identity).store.diagnose(executionId);
  }

  private storeFor(identity: OfflineIdentity, access: 'local' | 'resume') {
    const job = this.work.begin(identity);
    return access === 'resume' ? job.savingStore : job.store;
  }
}
