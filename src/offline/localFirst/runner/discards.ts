/**
 * Discards executions that the server no longer accepts, as they were cancelled, deleted or closed elsewhere. Their
 * records are deleted at once, photos and files in steps that can be resumed after an interruption.
 */
import { CodedError } from '../../../text/data/codedErrors';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../vault/nativeMediaBridge';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { pickOwnerIds } from '../../vault/transactions/offlineScope';
import { ANY_EXECUTION } from '../store/localFirstStore';
import type { LocalWork, StoreAccess } from './localWork';

const NOTHING_DISCARDED = { discarded: false, mediaIds: [] as string[], pendingCaptures: [] as string[] };

export class ExecutionDiscards {
  constructor(
    private readonly work: LocalWork,
    /** Nothing is discarded during a sync, as both change the queue. */
    private readonly isSyncing: (identity: OfflineIdentity) => boolean,
  ) {}

  async discardConfirmedCancelled(identity: OfflineIdentity, executionId: string) {
    if (!this.work.deps.supported(identity)) return NOTHING_DISCARDED;
    const storeAccess = this.work.getStoreAccess(identity);
    if (this.isSyncing(identity)) throw new CodedError('LOCALFIRST_DISCARD_BUSY');
    const outcome = await this.work.withQueueLock(identity, () =>
      this.work.withExecutionLock(identity, executionId, async () => {
        const discarded = await storeAccess.savingStore.discardConfirmedCancelled(executionId);
        // if this fails, `resumeMediaCleanups` deletes the remaining media later
        if (discarded.discarded) await this.deleteDiscardedMedia(storeAccess, executionId).catch(() => {});
        return discarded;
      }),
    );
    this.work.deps.changed(identity, true);
    return outcome;
  }

  /** Deletes the media that earlier discards have left behind. */
  async resumeMediaCleanups(identity: OfflineIdentity): Promise<void> {
    if (!this.work.deps.supported(identity) || this.isSyncing(identity)) return;
    const storeAccess = this.work.getStoreAccess(identity);
    await this.work.withQueueLock(identity, async () => {
      for (const { executionId } of await storeAccess.store.listDiscardCleanups(ANY_EXECUTION)) {
        storeAccess.vaultSession.assertCurrent();
        await this.deleteDiscardedMedia(storeAccess, executionId).catch(() => {});
      }
    });
  }

  /** Every step can be repeated, so a cleanup resumes with the step that was interrupted. */
  private async deleteDiscardedMedia(
    { identity, vaultSession, store }: StoreAccess,
    executionId: string,
  ): Promise<void> {
    const cleanup = await store.readDiscardCleanup(executionId);
    if (!cleanup) return;
    const { phone } = this.work.deps;
    const place = pickOwnerIds(identity);
    if (!cleanup.originals_done) {
      for (const { name: captureName, media_id: mediaId } of cleanup.media_items) {
        // signatures and files have no camera original: the shell would refuse to delete one
        if (!CAMERA_CAPTURE_NAME_PATTERN.test(captureName)) continue;
        vaultSession.assertCurrent();
        await phone.releaseCameraCapture({
          ...place,
          captureName,
          mediaId,
          referenceKey: cleanup.referenceKey,
        });
      }
      for (const captureName of cleanup.pending_captures) {
        vaultSession.assertCurrent();
        await phone.discardPendingCameraCapture({ ...place, captureName, pendingKey: cleanup.pendingKey });
      }
      await store.checkpointDiscardCleanup(executionId, false);
    }
    for (const mediaId of cleanup.media_ids) {
      vaultSession.assertCurrent();
      await phone.purgeMedia({ ...place, mediaId });
    }
    await store.checkpointDiscardCleanup(executionId, true);
  }
}
