/** Sends the executions that were created on this phone, one after the other, whenever the server can be reached. */
import { normaliseError } from '../../../client/errors';
import type { OfflinePeriod } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import type { OfflineCreatedExecution } from '../creationRecords';
import { inVault } from '../creationVault';
import type { CreationWorld } from '../creationWorld';
import { CreatedExecutionUpload } from './createdExecutionUpload';

export interface CreationUploadResult {
  synced: number;
  failed: number;
  blockedReason?: 'NETWORK_UNAVAILABLE';
}

/** After any other answer, and after none, the same request may well succeed later. */
const FINAL_STATUSES: readonly unknown[] = [400, 403, 404, 409, 422];

export class CreatedExecutionsUpload {
  private readonly runs = new Map<OfflinePeriod, Promise<CreationUploadResult>>();
  /** Executions that can only be finished once their photos have arrived. */
  private readonly heldBack = new Map<string, OfflineCreatedExecution>();

  constructor(private readonly world: CreationWorld) {}

  hasActiveSync(): boolean {
    return this.runs.size > 0;
  }

  /** Whoever asks while a run is under way gets that one. Fails while the vault is closed. */
  async sync(identity: OfflineIdentity): Promise<CreationUploadResult> {
    if (this.world.isOffline()) return { synced: 0, failed: 0, blockedReason: 'NETWORK_UNAVAILABLE' };
    const period = this.world.period(identity);
    const run =
      this.runs.get(period) ?? this.sendAll(identity, period).finally(() => this.runs.delete(period));
    this.runs.set(period, run);
    return run;
  }

  /** What has become of the photos that a finish waits for: nothing else calls for a run. */
  async evidenceChanged(identity: OfflineIdentity): Promise<void> {
    const { evidence } = this.world;
    if (this.heldBack.size === 0) return;
    const waiting = await evidence.waitingExecutions();
    let isReleased = false;
    for (const [executionId, entry] of this.heldBack) {
      const refusal = await evidence.refusalOf(executionId);
      if (waiting.has(executionId) && !refusal) continue;
      // changes come in bursts: another call may have seen to it meanwhile
      if (!this.heldBack.delete(executionId)) continue;
      if (refusal) await this.markRefused(identity, entry, 'ERROR', 'EVIDENCE_REFUSED', refusal);
      else isReleased = true;
    }
    if (!isReleased) return;
    // a run under way may have passed them by already
    await Promise.allSettled([this.runs.get(this.world.period(identity))]);
    await this.sync(identity);
  }

  private async sendAll(identity: OfflineIdentity, period: OfflinePeriod): Promise<CreationUploadResult> {
    const result = { synced: 0, failed: 0 };
    const entries = await inVault(this.world, identity, 'local', (vault) => vault.executions());
    await this.handOverLateEvidence(entries);
    for (const entry of entries) {
      if (entry.syncState !== 'CREATED_LOCAL' && entry.syncState !== 'SERVER_CREATED') continue;
      if (this.world.isOffline()) break;
      try {
        const upload = new CreatedExecutionUpload(this.world, identity, period, entry);
        if (await upload.run()) result.synced += 1;
        else if (upload.awaitsEvidenceOf) this.heldBack.set(upload.awaitsEvidenceOf, entry);
      } catch (failure) {
        // what failed because somebody else is at work now says nothing about the execution
        period.assertCurrent();
        result.failed += 1;
        await this.noteRefusal(identity, entry, failure);
      }
    }
    if (result.synced + result.failed > 0) this.world.changed(identity, result.synced > 0);
    // the last photo may have arrived before anybody knew that a finish waits for it
    this.evidenceChanged(identity).catch(() => {});
    return result;
  }

  /** A screen that was opened before the execution was sent still takes photos under its local id. */
  private async handOverLateEvidence(entries: readonly OfflineCreatedExecution[]): Promise<void> {
    const { evidence } = this.world;
    const waiting = await evidence.waitingExecutions();
    for (const { syncState, localId, serverExecutionId } of entries) {
      const isLate = syncState === 'SYNCED' && serverExecutionId !== null && waiting.has(localId);
      if (isLate) await evidence.handOver(localId, serverExecutionId);
    }
  }

  private async noteRefusal(
    identity: OfflineIdentity,
    entry: OfflineCreatedExecution,
    failure: unknown,
  ): Promise<void> {
    const { status, code, message } = normaliseError(failure);
    // a photo's upload has just brought the answer: the next run finds and replaces it
    if (!FINAL_STATUSES.includes(status) || code === 'ANSWER_EXISTS') return;
    await this.markRefused(
      identity,
      entry,
      status === 409 ? 'CONFLICT' : 'ERROR',
      code || `HTTP_${status}`,
      message || 'Não foi possível enviar a execução criada offline.',
    );
  }

  private async markRefused(
    identity: OfflineIdentity,
    { localId }: OfflineCreatedExecution,
    syncState: 'CONFLICT' | 'ERROR',
    errorCode: string,
    errorMessage: string,
  ): Promise<void> {
    await inVault(this.world, identity, 'local', (vault) =>
      vault.changeExecution(localId, () => ({ syncState, errorCode, errorMessage })),
    );
    this.world.changed(identity);
  }
}
