/** Sends the executions that were created on this phone, one after the other, whenever the server can be reached. */
import { type Refusal, serversWord } from '../../refusals';
import type { OfflinePeriod } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isRefused } from '../createdRefusals';
import type { CreatedStep, OfflineCreatedExecution } from '../creationRecords';
import { inVault } from '../creationVault';
import type { CreationWorld } from '../creationWorld';
import { CreatedExecutionUpload } from './createdExecutionUpload';
import { followSentExecutions } from './sentExecutions';

export interface CreationUploadResult {
  synced: number;
  failed: number;
  blockedReason?: 'NETWORK_UNAVAILABLE';
}

interface RefusedStep extends Omit<Refusal, 'holds'> {
  step: CreatedStep;
}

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
    return this.runs.get(period) ?? this.asRun(period, this.sendAll(identity, period));
  }

  /** Does the work while nothing is being sent: else the server could get what it takes back. */
  async whileNothingIsSent<Result>(identity: OfflineIdentity, work: () => Promise<Result>): Promise<Result> {
    const period = this.world.period(identity);
    while (this.runs.has(period)) await Promise.allSettled([this.runs.get(period)]);
    const result = work();
    // whoever wants to send meanwhile does so with the next occasion
    const nothing = { synced: 0, failed: 0 };
    void this.asRun(
      period,
      result.then(
        () => nothing,
        () => nothing,
      ),
    );
    return result;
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
      if (refusal) {
        await this.markRefused(identity, entry, {
          step: 'evidence',
          code: 'EVIDENCE_REFUSED',
          sentence: refusal,
        });
      } else isReleased = true;
    }
    if (!isReleased) return;
    // a run under way may have passed them by already
    await Promise.allSettled([this.runs.get(this.world.period(identity))]);
    await this.sync(identity);
  }

  private asRun(period: OfflinePeriod, work: Promise<CreationUploadResult>): Promise<CreationUploadResult> {
    const run = work.finally(() => this.runs.delete(period));
    this.runs.set(period, run);
    return run;
  }

  private async sendAll(identity: OfflineIdentity, period: OfflinePeriod): Promise<CreationUploadResult> {
    const result = { synced: 0, failed: 0 };
    const entries = await inVault(this.world, identity, 'local', (vault) => vault.executions());
    let hasNews = false;
    let hasEnded = false;
    for (const entry of entries) {
      if (entry.syncState === 'SYNCED') continue;
      if (this.world.isOffline()) break;
      const upload = new CreatedExecutionUpload(this.world, identity, period, entry);
      try {
        if (await upload.run()) result.synced += 1;
        else if (upload.awaitsEvidenceOf) this.heldBack.set(upload.awaitsEvidenceOf, entry);
        // it may be over, and with it what the lists say
        hasNews ||= isRefused(entry) || upload.hasNews;
      } catch (failure) {
        // what failed because somebody else is at work now says nothing about the execution
        period.assertCurrent();
        result.failed += 1;
        const word = serversWord(failure);
        if (!word) continue;
        const ending = upload.endingBy(word);
        hasEnded ||= ending !== null && ending !== entry.errorCode;
        await this.markRefused(identity, entry, { ...word, code: ending ?? word.code, step: upload.step });
      }
    }
    if (hasNews || result.synced + result.failed > 0) {
      this.world.changed(identity, result.synced > 0 || hasEnded);
    }
    // whatever fails here is done with the next run
    await followSentExecutions(this.world, identity, entries).catch(() => {});
    // the last photo may have arrived before anybody knew that a finish waits for it
    this.evidenceChanged(identity).catch(() => {});
    return result;
  }

  private async markRefused(
    identity: OfflineIdentity,
    { localId }: OfflineCreatedExecution,
    { step, status, code, sentence }: RefusedStep,
  ): Promise<void> {
    await inVault(this.world, identity, 'local', (vault) =>
      vault.changeExecution(localId, ({ syncState }) =>
        // the worker has gone on in the server's form meanwhile
        syncState === 'SYNCED'
          ? {}
          : {
              syncState: status === 409 ? 'CONFLICT' : 'ERROR',
              errorCode: code,
              errorMessage: sentence,
              refusedStep: step,
            },
      ),
    );
    this.world.changed(identity);
  }
}
