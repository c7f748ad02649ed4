/** Uploads the executions that were created on this phone, one after the other. */
import {
  addRefusal,
  compareByLastRefusal,
  getLastingRefusal,
  type Refusal,
  RefusalBackoff,
  toRefusal,
} from '../../refusals';
import type { VaultSession } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { isExecutionRefused, refusalHistoryOf } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import { type CreatedStep, hasExecutionId, type OfflineCreatedExecution } from '../creationRecords';
import { withCreationVault } from '../creationVault';
import { CreatedExecutionUpload } from './createdExecutionUpload';
import { moveLateFilesAndRecordEndedExecutions } from './sentExecutions';

export interface CreationUploadResult {
  synced: number;
  failed: number;
  blockedReason?: 'NETWORK_UNAVAILABLE';
}

interface RefusedStep extends Omit<Refusal, 'blocks'> {
  step: CreatedStep;
}

export class CreationUploadQueue {
  private readonly runs = new Map<VaultSession, Promise<CreationUploadResult>>();
  /** Executions that can be finished only after their evidence has arrived, by their id on the server. */
  private readonly awaitingEvidence = new Map<string, OfflineCreatedExecution>();

  constructor(private readonly deps: CreationDeps) {}

  hasActiveSync(): boolean {
    return this.runs.size > 0;
  }

  /** Returns the upload that is already running, if any. Fails while the vault is closed. */
  async uploadCreatedExecutions(identity: OfflineIdentity): Promise<CreationUploadResult> {
    if (this.deps.isOffline()) return { synced: 0, failed: 0, blockedReason: 'NETWORK_UNAVAILABLE' };
    const vaultSession = this.deps.vaultSession(identity);
    return this.runs.get(vaultSession) ?? this.trackRun(vaultSession, this.sendAll(identity, vaultSession));
  }

  /**
   * Runs `work` while nothing is uploaded, as the server could otherwise get what `work` removes. Throws if `signal`
   * was aborted meanwhile.
   */
  async withUploadPaused<Result>(
    identity: OfflineIdentity,
    work: () => Promise<Result>,
    signal?: AbortSignal,
  ): Promise<Result> {
    const vaultSession = this.deps.vaultSession(identity);
    while (this.runs.has(vaultSession)) await Promise.allSettled([this.runs.get(vaultSession)]);
    signal?.throwIfAborted();
    const result = work();
    // uploads that are requested meanwhile send nothing, and return this empty result
    const nothing = { synced: 0, failed: 0 };
    void this.trackRun(
      vaultSession,
      result.then(
        () => nothing,
        () => nothing,
      ),
    );
    return result;
  }

  /** Lets the next upload retry refused executions without backoff, either the given ones or all. */
  async resetBackoff(identity: OfflineIdentity, executionIds?: readonly string[]): Promise<void> {
    await withCreationVault(this.deps, identity, 'local', (vault) =>
      vault.resetRefusalBackoff((entry) => executionIds?.some((id) => hasExecutionId(entry, id)) ?? true),
    );
  }

  /** Continues executions as soon as their evidence has arrived, instead of with the next sync. */
  async continueUploadsAfterEvidenceChange(identity: OfflineIdentity): Promise<void> {
    const { evidence } = this.deps;
    if (this.awaitingEvidence.size === 0) return;
    const waiting = await evidence.listWaitingExecutions();
    let isReleased = false;
    for (const [executionId, entry] of this.awaitingEvidence) {
      const refusal = await evidence.findRefusalText(executionId);
      if (waiting.has(executionId) && !refusal) continue;
      // several events may come at once, and another call may have handled this execution already
      if (!this.awaitingEvidence.delete(executionId)) continue;
      if (refusal) {
        await this.markRefused(identity, entry, {
          step: 'evidence',
          code: 'EVIDENCE_REFUSED',
          sentence: refusal,
        });
      } else isReleased = true;
    }
    if (!isReleased) return;
    // waits for a running upload, as it may have skipped these executions
    await Promise.allSettled([this.runs.get(this.deps.vaultSession(identity))]);
    await this.uploadCreatedExecutions(identity);
  }

  private trackRun(
    vaultSession: VaultSession,
    work: Promise<CreationUploadResult>,
  ): Promise<CreationUploadResult> {
    const run = work.finally(() => this.runs.delete(vaultSession));
    this.runs.set(vaultSession, run);
    return run;
  }

  private async sendAll(
    identity: OfflineIdentity,
    vaultSession: VaultSession,
  ): Promise<CreationUploadResult> {
    const result = { synced: 0, failed: 0 };
    const entries = await withCreationVault(this.deps, identity, 'local', (vault) => vault.listExecutions());
    let hasNews = false;
    let hasEnded = false;
    let isCutOff = false;
    const backoff = new RefusalBackoff(Date.now);
    for (const entry of entries.toSorted((one, other) =>
      compareByLastRefusal(refusalHistoryOf(one), refusalHistoryOf(other)),
    )) {
      if (entry.syncState === 'SYNCED') continue;
      if (this.deps.isOffline()) break;
      if (!backoff.canSendNow(refusalHistoryOf(entry)) && !(await this.isEvidenceNoLongerRefused(entry)))
        continue;
      const upload = new CreatedExecutionUpload(this.deps, identity, vaultSession, entry);
      try {
        if (await upload.uploadExecution()) result.synced += 1;
        else if (upload.awaitsEvidenceOf) this.awaitingEvidence.set(upload.awaitsEvidenceOf, entry);
        // lists are updated, as they may show a refusal that is over now
        hasNews ||= isExecutionRefused(entry) || upload.hasChangedRefusals;
        backoff.recordSendResult('taken');
      } catch (failure) {
        // throws if the user has changed, as the failure then says nothing about the execution
        vaultSession.assertCurrent();
        result.failed += 1;
        // without a response, the other executions would fail, too
        isCutOff = toRefusal(failure).blocks === 'everything';
        if (isCutOff) break;
        const refusal = getLastingRefusal(failure);
        if (!refusal) continue;
        backoff.recordSendResult('refused');
        const ending = upload.errorCodeOfEndedExecution(refusal);
        hasEnded ||= ending !== null && ending !== entry.errorCode;
        await this.markRefused(identity, entry, {
          ...refusal,
          code: ending ?? refusal.code,
          step: upload.step,
        });
      }
    }
    if (hasNews || result.synced + result.failed > 0) {
      this.deps.changed(identity, result.synced > 0 || hasEnded);
    }
    // errors are ignored, as the next upload tries again
    if (!isCutOff) await moveLateFilesAndRecordEndedExecutions(this.deps, identity, entries).catch(() => {});
    // the last photo may have arrived just before its execution was added to `awaitingEvidence`
    this.continueUploadsAfterEvidenceChange(identity).catch(() => {});
    return result;
  }

  /** Whether refused evidence was accepted or discarded meanwhile, so that its execution needs no more backoff. */
  private async isEvidenceNoLongerRefused({
    refusedStep,
    serverExecutionId,
  }: OfflineCreatedExecution): Promise<boolean> {
    if (refusedStep !== 'evidence' || !serverExecutionId) return false;
    return !(await this.deps.evidence.findRefusalText(serverExecutionId));
  }

  private async markRefused(
    identity: OfflineIdentity,
    { localId }: OfflineCreatedExecution,
    { step, status, code, sentence }: RefusedStep,
  ): Promise<void> {
    await withCreationVault(this.deps, identity, 'local', (vault) =>
      vault.updateExecution(localId, (entry) =>
        // the worker has continued in the server's form meanwhile, so the refusal no longer matters
        entry.syncState === 'SYNCED'
          ? {}
          : {
              syncState: status === 409 ? 'CONFLICT' : 'ERROR',
              errorCode: code,
              errorMessage: sentence,
              refusedStep: step,
              isCreationUnanswered: false,
              refused: addRefusal(refusalHistoryOf(entry), Date.now(), status),
            },
      ),
    );
    this.deps.changed(identity);
  }
}
