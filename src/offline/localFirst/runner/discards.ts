/**
 * Gives up what the server no longer takes: an execution that was cancelled, deleted or closed by somebody else.
 * Its records go at once; its photos and files follow in steps that an interruption only delays.
 */
import { CodedError } from '../../../text/data/codedErrors';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../vault/nativeMediaBridge';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { ownerOf } from '../../vault/transactions/offlineScope';
import { ANY_EXECUTION } from '../store/localFirstStore';
import type { LocalJob, LocalWork } from './localWork';

const NOTHING_DISCARDED = { discarded: false, mediaIds: [] as string[], pendingCaptures: [] as string[] };

export class Discards {
  constructor(
    private readonly work: LocalWork,
    /** Sending and discarding would pull the queue from under each other. */
    private readonly isSending: (identity: OfflineIdentity) => boolean,
  ) {}

  async discardConfirmedCancelled(identity: OfflineIdentity, executionId: string) {
    if (!this.work.deps.supported(identity)) return NOTHING_DISCARDED;
    const job = this.work.begin(identity);
    if (this.isSending(identity)) throw new CodedError('LOCALFIRST_DISCARD_BUSY');
    const outcome = await this.work.onQueue(identity, () =>
      this.work.onExecution(identity, executionId, async () => {
        const discarded = await job.savingStore.discardConfirmedCancelled(executionId);
        // the records are gone; what is left of the media goes the next time that the queue is looked at
        if (discarded.discarded) await this.cleanUp(job, executionId).catch(() => {});
        return discarded;
      }),
    );
    this.work.deps.changed(identity, true);
    return outcome;
  }

  /** Finishes what earlier discards have left. */
  async drain(identity: OfflineIdentity): Promise<void> {
    if (!this.work.deps.supported(identity) || this.isSending(identity)) return;
    const job = this.work.begin(identity);
    await this.work.onQueue(identity, async () => {
      for (const { executionId } of await job.store.listDiscardCleanups(ANY_EXECUTION)) {
        job.period.assertCurrent();
        await this.cleanUp(job, executionId).catch(() => {});
      }
    });
  }

  /** Each step may be repeated, so a cleanup that was cut begins its last step again. */
  private async cleanUp({ identity, period, store }: LocalJob, executionId: string): Promise<void> {
    const cleanup = await store.readDiscardCleanup(executionId);
    if (!cleanup) return;
    const { phone } = this.work.deps;
    const place = ownerOf(identity);
    if (!cleanup.originals_done) {
      for (const { name: captureName, media_id: mediaId } of cleanup.media_items) {
        // signatures and files never were the camera's: it would refuse them, again and again
        if (!CAMERA_CAPTURE_NAME_PATTERN.test(captureName)) continue;
        period.assertCurrent();
        await phone.releaseCameraCapture({
          ...place,
          captureName,
          mediaId,
          referenceKey: cleanup.referenceKey,
        });
      }
      for (const captureName of cleanup.pending_captures) {
        period.assertCurrent();
        await phone.discardPendingCameraCapture({ ...place, captureName, pendingKey: cleanup.pendingKey });
      }
      await store.checkpointDiscardCleanup(executionId, false);
    }
    for (const mediaId of cleanup.media_ids) {
      period.assertCurrent();
      await phone.purgeMedia({ ...place, mediaId });
    }
    await store.checkpointDiscardCleanup(executionId, true);
  }
}
