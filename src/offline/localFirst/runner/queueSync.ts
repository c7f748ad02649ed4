/**
 * Sends finished executions in the order of finishing, and then drafts of those that are still being filled. A finished
 * execution that can't be sent blocks those finished after it, but no drafts. One that was finished elsewhere leaves
 * the queue. One with damaged records stays and is skipped. There is no retry timer: the next sync sends the same
 * request again.
 */
import { normaliseError } from '../../../client/errors';
import { isAcceptedByServer } from '../../../form/localFirstState';
import type { DbFirstRequest } from '../../../form/records/uploadRecords';
import { CodedError, errorCodeOf } from '../../../text/data/codedErrors';
import { purgeMedia, releaseCommittedCameraCaptures } from '../../media/mediaCleanup';
import {
  failureCode,
  getLastingRefusal,
  isBackingOff,
  type Refusal,
  RefusalBackoff,
  toRefusal,
} from '../../refusals';
import type { VaultSession } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import {
  CHANGED_BY_PLANNER,
  errorCodeForEndedStatus,
  fallbackIfDenied,
  isDamagedRecordsErrorCode,
  shouldLeaveQueueOnError,
} from '../records/errorCodes';
import { ANY_EXECUTION } from '../store/localFirstStore';
import { requireRecord } from '../vaultEntries';
import { canonicalExecutionKey, canonicalIdentityKey, type LocalWork, type StoreAccess } from './localWork';
import { uploadOfflineMedia } from './mediaUpload';

/** Results of a sync, or the sum of several. */
export interface SyncTotals {
  total: number;
  confirmed: number;
  pending: number;
  conflicts: number;
  /** Whether the sync ended before everything was sent. */
  suspended: boolean;
  suspendedReason?: string;
}

export const NOTHING_TO_SYNC: SyncTotals = {
  total: 0,
  confirmed: 0,
  pending: 0,
  conflicts: 0,
  suspended: false,
};

export function addSyncTotals(a: SyncTotals, b: SyncTotals): SyncTotals {
  const suspendedReason = a.suspendedReason ?? b.suspendedReason;
  return {
    total: a.total + b.total,
    confirmed: a.confirmed + b.confirmed,
    pending: a.pending + b.pending,
    conflicts: a.conflicts + b.conflicts,
    suspended: a.suspended || b.suspended,
    ...(suspendedReason && { suspendedReason }),
  };
}

/** The server has rejected the request itself: a retry succeeds only after something was changed. */
const PERMANENT_FAILURE_STATUSES: readonly unknown[] = [403, 409, 422];

/** What a failure blocks: the executions finished later, or the whole sync. Undefined after a success. */
type Blocked = Refusal['blocks'] | undefined;

interface SyncRun {
  vaultSession: VaultSession;
  task: Promise<SyncTotals>;
}

export class QueueSync {
  private readonly runs = new Map<string, SyncRun>();
  /** When the server accepted each execution, by `performance.now()`. */
  protected readonly acceptedAt = new Map<string, number>();

  constructor(private readonly work: LocalWork) {}

  hasActiveSync(identity?: OfflineIdentity): boolean {
    return identity ? this.runs.has(canonicalIdentityKey(identity)) : this.runs.size > 0;
  }

  /** Whether the server accepted the execution after `moment`: responses to earlier requests are stale. */
  wasExecutionAcceptedSince(identity: OfflineIdentity, executionId: string, moment: number): boolean {
    return (this.acceptedAt.get(canonicalExecutionKey(identity, executionId)) ?? 0) > moment;
  }

  /** Starts a sync, or joins the one that is running. */
  async sync(identity: OfflineIdentity): Promise<SyncTotals> {
    if (!this.work.deps.supported(identity)) return NOTHING_TO_SYNC;
    const storeAccess = this.work.getStoreAccess(identity);
    const key = canonicalIdentityKey(identity);
    const running = this.runs.get(key);
    if (running?.vaultSession === storeAccess.vaultSession) return running.task;

    const run: SyncRun = {
      vaultSession: storeAccess.vaultSession,
      task: this.work
        .withQueueLock(identity, () =>
          this.sendFinishedExecutionsAndDrafts(storeAccess).catch(fallbackIfDenied(NOTHING_TO_SYNC)),
        )
        .finally(() => {
          if (this.runs.get(key) === run) this.runs.delete(key);
        }),
    };
    this.runs.set(key, run);
    return run.task;
  }

  /** Resolves at once if no sync is running. */
  async waitForCurrentSync(identity: OfflineIdentity): Promise<void> {
    await Promise.allSettled([this.runs.get(canonicalIdentityKey(identity))?.task]);
  }

  /** A running sync has read the queue before the last execution was added, so this starts another one. */
  async syncAfterCurrentSync(identity: OfflineIdentity): Promise<void> {
    await this.waitForCurrentSync(identity);
    if (this.work.deps.connected()) await this.sync(identity);
  }

  protected async sendFinishedExecutionsAndDrafts(storeAccess: StoreAccess): Promise<SyncTotals> {
    const totals = { ...NOTHING_TO_SYNC };
    let blocked: Blocked;
    for (const id of await storeAccess.store.queueIds(ANY_EXECUTION)) {
      blocked = await this.sendQueuedExecution(storeAccess, id, totals);
      if (blocked) break;
    }
    const backoff = new RefusalBackoff(Date.now);
    for (const { id, refused } of await storeAccess.store.listBegunExecutions(ANY_EXECUTION)) {
      if (blocked === 'everything') break;
      if (backoff.canSendNow(refused))
        blocked = await this.sendChangedDraft(storeAccess, id, totals, backoff);
    }
    return totals;
  }

  /**
   * Ends the backoff of executions that the server refused, so that the next sync sends them. Without `executionIds`,
   * ends it for all.
   */
  async resetBackoff(identity: OfflineIdentity, executionIds?: readonly string[]): Promise<void> {
    if (!this.work.deps.supported(identity)) return;
    await this.work.getStoreAccess(identity).store.resetBackoff(ANY_EXECUTION, executionIds);
  }

  protected async sendQueuedExecution(
    storeAccess: StoreAccess,
    executionId: string,
    totals: SyncTotals,
  ): Promise<Blocked> {
    const { identity, store } = storeAccess;
    const head = await store.progress(executionId);
    totals.total += 1;
    if (isAcceptedByServer(head)) {
      totals.confirmed += 1;
      return undefined;
    }
    if (head.state === 'CONFLITO' && head.errorCode === 'LOCALFIRST_EXECUTION_CANCELLED') {
      totals.conflicts += 1;
      return markSyncSuspended(totals, head.errorCode, 'this');
    }
    if (!this.work.deps.connected()) {
      totals.pending += 1;
      return markSyncSuspended(totals, 'NETWORK_UNAVAILABLE', 'everything');
    }
    const isEarly = isBackingOff('refusedFinish', head.refused, Date.now());
    if (isEarly && !(await this.hasExecutionEnded(storeAccess, executionId, head.errorCode))) {
      totals.conflicts += 1;
      return markSyncSuspended(totals, head.errorCode ?? '', 'this');
    }
    try {
      await this.work.withExecutionLock(identity, executionId, () =>
        this.sendFinishedExecution(storeAccess, executionId),
      );
      totals.confirmed += 1;
      return undefined;
    } catch (failure) {
      const { code, isPermanent } = this.addFailureToTotals(storeAccess, failure, totals);
      const { status, blocks } = toRefusal(failure);
      // if the failure can't be stored, the execution blocks the others until a later sync stores it
      const isNoted = await store
        .markFailure(executionId, code, isPermanent, getLastingRefusal(failure))
        .then(
          () => true,
          () => false,
        );
      this.work.deps.changed(identity);
      const isOver = isNoted && isPermanent && shouldLeaveQueueOnError(code);
      const isAlone = status === undefined ? isDamagedRecordsErrorCode(code) : isOver;
      return isAlone ? undefined : markSyncSuspended(totals, code, blocks);
    }
  }

  /** Whether the execution has ended since a planner's change blocked it: then the server accepts the finish. */
  private async hasExecutionEnded(
    storeAccess: StoreAccess,
    executionId: string,
    refusal: string | null,
  ): Promise<boolean> {
    if (refusal !== CHANGED_BY_PLANNER) return false;
    const { serverId } = storeAccess.identity;
    const status = await this.work.deps.probeRemovedExecutionStatus(
      executionId,
      await storeAccess.grant(),
      serverId,
    );
    return errorCodeForEndedStatus(status) !== null;
  }

  private async sendFinishedExecution(storeAccess: StoreAccess, executionId: string): Promise<void> {
    const { identity, store } = storeAccess;
    storeAccess.assertOnline();
    const request = await this.getFinishRequest(storeAccess, executionId);
    this.work.deps.changed(identity);
    const receipt = await this.sendUploadRequest(storeAccess, request, (progress) =>
      // failures are ignored, as the stored progress is only displayed
      store.updateMediaUploadState(executionId, progress).catch(() => {}),
    );
    // set before the receipt is stored, so that a download in between ignores older responses of the server
    this.acceptedAt.set(canonicalExecutionKey(identity, executionId), performance.now());
    await store.confirmDbFirst(executionId, receipt);
    await this.purgeSentMedia(storeAccess, request);
    this.work.deps.changed(identity, true);
  }

  private async getFinishRequest(storeAccess: StoreAccess, executionId: string): Promise<DbFirstRequest> {
    const { store } = storeAccess;
    const reserve = () => store.reserveDbFirst(executionId);
    return reserve().catch(async (failure) => {
      const isDraftOpen = errorCodeOf(failure) === 'DBFIRST_DRAFT_REPLAY_PENDING';
      const draft = isDraftOpen && (await store.readUnconfirmedDraft(executionId));
      if (!draft) throw failure;
      await store.confirmDraft(executionId, await this.sendUploadRequest(storeAccess, draft));
      return reserve();
    });
  }

  private async sendChangedDraft(
    storeAccess: StoreAccess,
    executionId: string,
    totals: SyncTotals,
    backoff: RefusalBackoff,
  ): Promise<Blocked> {
    let blocked: Blocked;
    try {
      const isSent = await this.work.withExecutionLock(storeAccess.identity, executionId, async () => {
        if (!(await this.sendDraft(storeAccess, executionId))) return false;
        // the first call may have repeated an older draft whose receipt was lost: this one sends the changes made since
        await this.sendDraft(storeAccess, executionId);
        return true;
      });
      if (!isSent) return undefined;
      backoff.recordSendResult('taken');
      totals.confirmed += 1;
    } catch (failure) {
      const { code } = this.addFailureToTotals(storeAccess, failure, totals);
      // drafts are independent of each other: a failed one stops the others only if nothing can be sent
      if (toRefusal(failure).blocks === 'everything') blocked = markSyncSuspended(totals, code, 'everything');
      const refusal = getLastingRefusal(failure);
      if (refusal) backoff.recordSendResult('refused');
      // if the refusal can't be stored, the draft is only sent once more than necessary
      if (refusal || isDamagedRecordsErrorCode(code))
        await storeAccess.store.markDraftRefused(executionId, refusal?.status).catch(() => {});
    }
    totals.total += 1;
    this.work.deps.changed(storeAccess.identity);
    return blocked;
  }

  /** Must run under the execution's lock. False if the server already has all answers. */
  private async sendDraft(storeAccess: StoreAccess, executionId: string): Promise<boolean> {
    storeAccess.assertOnline();
    // waits for a photo that is being stored, as it belongs to the draft
    const request = await this.work.withMediaLock(storeAccess.identity, executionId, () =>
      storeAccess.store.reserveDraft(executionId),
    );
    if (!request) return false;
    const receipt = await this.sendUploadRequest(storeAccess, request);
    await storeAccess.store.confirmDraft(executionId, receipt);
    return true;
  }

  /**
   * Uploads the media, then sends the request, which is the same byte for byte on each retry. Returns the receipt
   * without validating it.
   */
  private async sendUploadRequest(
    storeAccess: StoreAccess,
    request: DbFirstRequest,
    onProgress?: Parameters<typeof uploadOfflineMedia>[0]['onProgress'],
  ): Promise<Record<string, unknown>> {
    const { deps } = this.work;
    const { binding, media_items = [] } = request.original_package;
    const grant = await storeAccess.grant();
    const assertOnline = () => storeAccess.assertOnline();
    assertOnline();
    await releaseCommittedCameraCaptures(deps.phone, binding, media_items);
    await uploadOfflineMedia({ request, grant, deps, onProgress, assertOnline });
    assertOnline();
    const response = await deps.sendDbFirst(binding.executionId, request, grant, binding.serverId);
    storeAccess.vaultSession.assertCurrent();
    if (response.status !== 200) throw new CodedError('DBFIRST_RECEIPT_INVALID');
    return requireRecord(requireRecord(response.data).data);
  }

  /** Deletes the phone's copy of media that the server has received. */
  private async purgeSentMedia(storeAccess: StoreAccess, request: DbFirstRequest): Promise<void> {
    const { phone } = this.work.deps;
    const { binding, media_items = [] } = request.original_package;
    if (media_items.length === 0) return;
    await releaseCommittedCameraCaptures(phone, binding, media_items);
    const mediaIds = await storeAccess.store
      .consumeConfirmedMediaPurgeIds(binding.executionId)
      .catch(() => []);
    await purgeMedia(phone, binding, mediaIds);
  }

  /**
   * Counts a failure and returns its code. Throws if the user has changed: then the failure says nothing about the
   * execution, and the sync ends.
   */
  private addFailureToTotals(storeAccess: StoreAccess, failure: unknown, totals: SyncTotals) {
    storeAccess.vaultSession.assertCurrent();
    const code = localFirstErrorCode(failure);
    const isPermanent =
      code === 'LOCALFIRST_EXECUTION_CANCELLED' ||
      PERMANENT_FAILURE_STATUSES.includes(normaliseError(failure).status);
    if (isPermanent) totals.conflicts += 1;
    else totals.pending += 1;
    return { code, isPermanent };
  }
}

function markSyncSuspended(totals: SyncTotals, reason: string, blocked: Refusal['blocks']): Blocked {
  totals.suspended = true;
  totals.suspendedReason = reason;
  return blocked;
}

/** Returns the code of the server or the phone, or the error message if there is none. */
export function localFirstErrorCode(failure: unknown): string {
  const message = failure instanceof Error ? failure.message : '';
  return failureCode(failure) || message || 'LOCALFIRST_FAILED';
}
