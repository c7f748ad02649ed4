/**
 * Shows and changes the photos, signatures and files that the phone stores for an execution. With save strategies other
 * than `phone`, calls do nothing.
 */
import { KeyedQueue } from '../../../../client/keyedQueue';
import { isVaultLockedError } from '../../../../form/failureCodes';
import type { PendingCapture } from '../../../../offline/localFirst/records/media';
import { discardSessionCameraCaptureIfOwned } from '../../../../offline/vault/nativeMediaBridge';
import { base64DataUrl } from '../../media/draftFiles';
import type { RunnerDeps } from '../../opened/runnerDeps';
import { formatFailure } from '../../saving/formatFailure';
import { START_LOCATION_NEEDED, type StartGate } from '../../start/StartGate';
import type { RunnerStore } from '../../state/RunnerStore';
import { hasFillingEnded, isBlockedByMissingStartLocation, isLocalFirst } from '../../state/runnerFacts';
import type { FileBatch } from '../saveStrategy';
import { makeOfflineThumbnail } from './offlineThumbnail';
import { previewMimeType } from './phoneFiles';

export class PhoneMedia {
  private runningRecovery: Promise<void> | null = null;
  private reads = 0;
  /** Ids of media whose thumbnail was requested. Removed after an error, so that the next refresh tries again. */
  private readonly requestedPreviews = new Set<string>();
  private readonly queue = new KeyedQueue();

  constructor(
    private readonly store: RunnerStore,
    private readonly deps: RunnerDeps,
    private readonly gate: StartGate,
  ) {}

  private get identity() {
    return isLocalFirst(this.store.getState()) ? this.deps.identity : null;
  }

  /**
   * Runs the steps of saving files one at a time. If the worker refuses the screen lock, the rest of the batch fails
   * without asking again.
   */
  runFileSaveStepInQueue(
    step: 'register' | 'keep',
    batch: FileBatch,
    task: () => Promise<void>,
  ): Promise<void> {
    return this.queue.runAfterPreviousTasks(step, async () => {
      if (batch.lockRefusal) throw batch.lockRefusal;
      try {
        await task();
      } catch (failure) {
        if (isVaultLockedError(failure)) batch.lockRefusal = failure;
        throw failure;
      }
    });
  }

  /** Updates the media on the screen. If they can't be read, the screen keeps what it shows until the next call. */
  async refreshMedia({ recover = false } = {}): Promise<void> {
    const { identity, deps } = this;
    if (!identity) return;
    this.reads += 1;
    const turn = this.reads;
    const items = await deps.localFirst.media
      .readMediaAttachments(identity, deps.executionId)
      .catch(() => null);
    const captures = await deps.localFirst.media
      .readPendingMedia(identity, deps.executionId)
      .catch(() => null);
    if (!items || !captures) return;
    // recovery starts first, as the screen would otherwise show the camera photos as failed
    const recovery = recover && captures.items.length > 0 && this.recoverCameraPhotos();
    // ignores a stale read, as it may lack a photo that was stored meanwhile
    if (turn === this.reads || !this.store.getState().isMediaRead) {
      this.store.dispatch({ type: 'capturesRead', captures: captures.items });
      this.store.dispatch({ type: 'localMediaRead', items });
      void this.loadMediaPreviews();
    }
    await recovery;
  }

  /** Reads the media if that has not worked yet, so that no stored photo is reported as missing. */
  async loadMediaIfMissing(): Promise<void> {
    if (!this.store.getState().isMediaRead) await this.refreshMedia();
  }

  /** Returns the camera photos that the vault hasn't stored yet. */
  async readPendingCameraPhotos(): Promise<readonly PendingCapture[]> {
    const { identity, deps, store } = this;
    if (!identity) return [];
    const captures = await deps.localFirst.media
      .readPendingMedia(identity, deps.executionId)
      .catch(() => null);
    if (captures) store.dispatch({ type: 'capturesRead', captures: captures.items });
    return captures?.items ?? [];
  }

  /**
   * Stores camera photos that were taken, but not stored before the app was closed. Simultaneous calls share one run.
   */
  recoverCameraPhotos(): Promise<void> {
    this.runningRecovery ??= this.runCameraPhotoRecovery().finally(() => {
      this.runningRecovery = null;
    });
    return this.runningRecovery;
  }

  private async runCameraPhotoRecovery(): Promise<void> {
    if (!this.identity) return;
    this.store.dispatch({ type: 'recoveryStarted' });
    // if this fails, the next recovery tries again
    const errors = await this.storePendingCameraPhotos().catch(() => undefined);
    this.store.dispatch({ type: 'recoveryEnded', errors });
  }

  /** Returns the errors of photos that could not be stored, by file name. */
  private async storePendingCameraPhotos(): Promise<Record<string, string> | undefined> {
    const { identity, deps, store, gate } = this;
    const captures = (await this.readPendingCameraPhotos()).filter(this.isRecoverablePhoto);
    if (!identity || captures.length === 0 || hasFillingEnded(store.getState())) return undefined;
    // storing a photo starts the execution, which may need a start location; a dialog reports a missing one only once
    const isTold = isBlockedByMissingStartLocation(store.getState(), deps.rights);
    if (isTold || !(await gate.canSaveAnswersOnPhone())) {
      return Object.fromEntries(captures.map(({ capture_name }) => [capture_name, START_LOCATION_NEEDED]));
    }
    try {
      const { recovered, errors, missing } = await deps.localFirst.media.recoverPendingMedia(
        identity,
        deps.executionId,
        makeOfflineThumbnail,
        this.isRecoverablePhoto,
      );
      if (recovered > 0) gate.onAnswerOrFileSaved();
      return Object.fromEntries([
        ...errors.map(({ captureName, message }) => [captureName, message]),
        ...missing.map((name) => [name, 'MEDIA_CAMERA_CAPTURE_UNAVAILABLE']),
      ]);
    } finally {
      await this.refreshMedia();
    }
  }

  /**
   * Whether to look for unstored photos when the worker returns from the camera. Avoids reading all media each time.
   */
  get mayHavePendingCameraPhotos(): boolean {
    const { isMediaRead, media } = this.store.getState();
    return !isMediaRead || media.captures.some(this.isRecoverablePhoto);
  }

  /** False while this form is still storing the photo, for example when the worker has already taken the next one. */
  private readonly isRecoverablePhoto = ({ question_id, capture_name }: PendingCapture) => {
    const files = this.store.getState().drafts[question_id]?.files ?? [];
    return !files.some(({ file, status }) => file.name === capture_name && status === 'uploading');
  };

  async removePendingCameraPhoto(selector: { id: string; captureName: string }): Promise<void> {
    const { identity, deps, store } = this;
    if (!identity) return;
    const { items: captures } = await deps.localFirst.media.removePendingMedia(
      identity,
      deps.executionId,
      selector,
    );
    store.dispatch({ type: 'capturesRead', captures });
  }

  /** Discards a photo that could not be stored from the camera. */
  async discardCameraPhoto({ id, capture_name }: { id: string; capture_name: string }): Promise<void> {
    try {
      await this.removePendingCameraPhoto({ id, captureName: capture_name });
      await discardSessionCameraCaptureIfOwned(capture_name);
      const { [capture_name]: _, ...errors } = this.store.getState().media.captureErrors;
      this.store.dispatch({ type: 'recoveryEnded', errors });
    } catch (failure) {
      this.deps.stage.fail(formatFailure(failure));
    }
  }

  async removeMedia(questionId: string, mediaId: string): Promise<void> {
    const { identity, deps, store } = this;
    if (!identity) return;
    const { items } = await deps.localFirst.media.removeMediaAttachment(identity, deps.executionId, {
      questionId,
      mediaId,
    });
    this.requestedPreviews.delete(mediaId);
    store.dispatch({ type: 'localMediaRead', items });
  }

  private async loadMediaPreviews(): Promise<void> {
    const { identity, deps, store } = this;
    if (!identity) return;
    const { items, previews } = store.getState().media;
    const missing = items.filter(
      ({ media_id, has_preview }) =>
        has_preview && !previews[media_id] && !this.requestedPreviews.has(media_id),
    );
    for (const { media_id: mediaId } of missing) this.requestedPreviews.add(mediaId);
    // reads thumbnails one at a time: many at once would delay the worker's next answer
    for (const { media_id: mediaId, tipo } of missing) {
      const preview = await deps.localFirst.media.readMediaPreview(identity, mediaId).catch(() => null);
      if (preview) {
        store.dispatch({ type: 'previewRead', mediaId, url: base64DataUrl(preview, previewMimeType(tipo)) });
      } else this.requestedPreviews.delete(mediaId);
    }
  }
}
