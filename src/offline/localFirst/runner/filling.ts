/** Stores what the worker does in an execution on this phone, from the first answer to the finish. */
import { isAcceptedByServer } from '../../../form/localFirstState';
import type {
  AnswerPayload,
  ExecutionStructure,
  GeolocationCapture,
} from '../../../form/records/executionRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { CodedError } from '../../../text/data/codedErrors';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { OnFinishStage } from '../store/finishing';
import type { LocalWork } from './localWork';
import type { ExecutionPreparation } from './preparation';
import type { QueueSync } from './queueSync';
import type { ExecutionReading } from './reading';

export class ExecutionFilling {
  constructor(
    private readonly work: LocalWork,
    private readonly reading: ExecutionReading,
    private readonly preparation: ExecutionPreparation,
    private readonly queue: QueueSync,
  ) {}

  /** Returns the answer as stored. Doesn't report the change, as the runner does that itself. */
  async save(identity: OfflineIdentity, executionId: string, answer: AnswerPayload): Promise<AnswerPayload> {
    const { savingStore } = this.work.getStoreAccess(identity);
    const { payload } = await savingStore.save(executionId, answer, { trackActive: true });
    return payload;
  }

  async saveFinalObservation(identity: OfflineIdentity, executionId: string, text: string | null) {
    const { savingStore } = this.work.getStoreAccess(identity);
    return savingStore.saveFinalObservation(executionId, text);
  }

  /** Keeps the first recorded position and ignores later ones. */
  async recordStartGeolocation(
    identity: OfflineIdentity,
    executionId: string,
    capture: GeolocationCapture | null,
  ) {
    if (!capture) return null;
    const { savingStore } = this.work.getStoreAccess(identity);
    const stored = await savingStore.recordStartGeolocation(executionId, capture);
    this.work.deps.changed(identity);
    return stored;
  }

  /** Adds the execution to the queue. Waits for a photo that is being stored, but never for the server. */
  async finish(
    identity: OfflineIdentity,
    executionId: string,
    onStage: OnFinishStage = () => {},
    position: GeolocationCapture | null = null,
  ) {
    const storeAccess = this.work.getStoreAccess(identity);
    onStage('SQLCIPHER_WAIT');
    const finished = await this.work.withMediaLock(identity, executionId, () =>
      storeAccess.savingStore.finalize(executionId, onStage, position, this.work.deps.freezeIntents),
    );
    onStage('SQLCIPHER_COMMITTED');
    this.work.deps.changed(identity);
    if (this.work.deps.connected()) {
      // sent in the background: the next sync retries what fails now
      this.queue.syncAfterCurrentSync(identity).catch(() => {});
    }
    return finished;
  }

  /**
   * Compares the phone's copy with the execution that the server has just sent, and returns the one to show. If they
   * contradict each other, marks a conflict and throws.
   */
  async reconcile(identity: OfflineIdentity, online: ExecutionStructure) {
    const { id, status, formulario_snapshot } = online.execution;
    const local = await this.reading.read(identity, id, 'resume');
    if (!local) return online;
    const { head, prepared } = local.records;
    if (isAcceptedByServer(head)) return local.structure;
    if (status === 'CANCELADA')
      return this.blockExecutionAndThrow(identity, id, 'LOCALFIRST_EXECUTION_CANCELLED');

    const startedBefore = prepared.structure.execution.status === 'EM_ANDAMENTO';
    const isExpected =
      ['FINALIZADA', 'AGUARDANDO_REVISAO', startedBefore ? 'EM_ANDAMENTO' : 'PENDENTE'].includes(status) ||
      (status === 'EM_ANDAMENTO' && (await this.preparation.canContinueFilling(identity, online)));
    return isExpected && sameJsonContent(formulario_snapshot, prepared.plan.snapshot)
      ? local.structure
      : this.blockExecutionAndThrow(identity, id, 'LOCALFIRST_REVISION_CONFLICT');
  }

  private async blockExecutionAndThrow(
    identity: OfflineIdentity,
    executionId: string,
    code: string,
  ): Promise<never> {
    await this.block(identity, executionId, code);
    throw new CodedError(code);
  }

  /** Blocks an execution that the worker may no longer fill. The answers are kept. */
  async block(identity: OfflineIdentity, executionId: string, code: string): Promise<void> {
    const { savingStore } = this.work.getStoreAccess(identity);
    if (await savingStore.block(executionId, code)) this.work.deps.changed(identity);
  }
}
