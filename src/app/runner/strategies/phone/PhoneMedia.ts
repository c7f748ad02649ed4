/**
 * The photos, signatures and files that the phone's store holds for the execution, as the screen shows them. On other
 * roads that is nothing, and whoever asks for it needn't know.
 */
import { KeyedQueue } from '../../../../client/keyedQueue';
import { isVaultLockError } from '../../../../form/failureCodes';
import type { PendingCapture } from '../../../../offline/localFirst/records/media';
import { discardSessionCameraCaptureIfOwned } from '../../../../offline/vault/nativeMediaBridge';
import { base64DataUrl } from '../../media/draftFiles';
import type { RunnerDeps } from '../../opened/runnerDeps';
import { failureSentence } from '../../saving/failureSentence';
import { START_LOCATION_NEEDED, type StartGate } from '../../start/StartGate';
import type { RunnerStore } from '../../state/RunnerStore';
import { isFrozen, isLocalFirst, isStartSuspended } from '../../state/runnerFacts';
import type { Batch } from '../saveStrategy';
import { makeOfflineThumbnail } from './offlineThumbnail';
import { previewType } from './phoneFiles';

export class PhoneMedia {
  private recovery: Promise<void> | null = null;
  private reads = 0;
  /** Whose small picture was asked for; a read that failed is repeated at the next occasion. */
  private readonly requested = new Set<string>();
  private readonly queue = new KeyedQueue();

  constructor(
    private readonly store: RunnerStore,
    private readonly deps: RunnerDeps,
    private readonly gate: StartGate,
  ) {}

  private get identity() {
    return isLocalFirst(this.store.read()) ? this.deps.identity : null;
  }

  /** One file after the other takes each step. */
  inTurn(step: 'register' | 'keep', batch: Batch, task: () => Promise<void>): Promise<void> {
    return this.queue.run(step, async () => {
      if (batch.lockRefusal) throw batch.lockRefusal;
      try {
        await task();
      } catch (failure) {
        if (isVaultLockError(failure)) batch.lockRefusal = failure;
        throw failure;
      }
    });
  }

  /** What can't be read now is read at the next occasion; the screen keeps what it shows. */
  async read({ recover = false } = {}): Promise<void> {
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
    // before they are shown: they would seem to have failed
    const recovery = recover && captures.items.length > 0 && this.recoverCaptures();
    // from an older read, a photo that was stored meanwhile would vanish again; where nothing is shown yet, nothing can
    if (turn === this.reads || !this.store.read().isMediaRead) {
      this.store.dispatch({ type: 'capturesRead', captures: captures.items });
      this.store.dispatch({ type: 'localMediaRead', items });
      void this.readPreviews();
    }
    await recovery;
  }

  /** For whoever looks for what is missing: a photo that the screen has still to hear of isn't. */
  async whenRead(): Promise<void> {
    if (!this.store.read().isMediaRead) await this.read();
  }

  /** Photos that the camera holds. */
  async readCaptures(): Promise<readonly PendingCapture[]> {
    const { identity, deps, store } = this;
    if (!identity) return [];
    const captures = await deps.localFirst.media
      .readPendingMedia(identity, deps.executionId)
      .catch(() => null);
    if (captures) store.dispatch({ type: 'capturesRead', captures: captures.items });
    return captures?.items ?? [];
  }

  /** Takes over what the camera still holds from before the app was closed. Calls during one share it. */
  recoverCaptures(): Promise<void> {
    this.recovery ??= this.recover().finally(() => {
      this.recovery = null;
    });
    return this.recovery;
  }

  private async recover(): Promise<void> {
    if (!this.identity) return;
    this.store.dispatch({ type: 'recoveryStarted' });
    // what fails as a whole is for the next occasion: the photos stay with the camera
    const errors = await this.takeOverCaptures().catch(() => undefined);
    this.store.dispatch({ type: 'recoveryEnded', errors });
  }

  /** Returns why photos could not be taken over, by their names. */
  private async takeOverCaptures(): Promise<Record<string, string> | undefined> {
    const { identity, deps, store, gate } = this;
    const captures = (await this.readCaptures()).filter(this.isLeft);
    if (!identity || captures.length === 0 || isFrozen(store.read())) return undefined;
    // one that was taken while no position could be had begins the work only now; of that the worker is told once
    const isTold = isStartSuspended(store.read(), deps.rights);
    if (isTold || !(await gate.allowsLocalWork())) {
      return Object.fromEntries(captures.map(({ capture_name }) => [capture_name, START_LOCATION_NEEDED]));
    }
    try {
      const { recovered, errors, missing } = await deps.localFirst.media.recoverPendingMedia(
        identity,
        deps.executionId,
        makeOfflineThumbnail,
        this.isLeft,
      );
      if (recovered > 0) gate.workStored();
      return Object.fromEntries([
        ...errors.map(({ captureName, message }) => [captureName, message]),
        ...missing.map((name) => [name, 'MEDIA_CAMERA_CAPTURE_UNAVAILABLE']),
      ]);
    } finally {
      await this.read();
    }
  }

  /** People come back from the camera with each photo: all would be read again for nothing. */
  get mayHoldLeftovers(): boolean {
    const { isMediaRead, media } = this.store.read();
    return !isMediaRead || media.captures.some(this.isLeft);
  }

  /** Each photo brings people back from the camera, while this screen may still be storing the one before. */
  private readonly isLeft = ({ question_id, capture_name }: PendingCapture) => {
    const files = this.store.read().drafts[question_id]?.files ?? [];
    return !files.some(({ file, status }) => file.name === capture_name && status === 'uploading');
  };

  async forgetCapture(selector: { id: string; captureName: string }): Promise<void> {
    const { identity, deps, store } = this;
    if (!identity) return;
    const { items: captures } = await deps.localFirst.media.removePendingMedia(
      identity,
      deps.executionId,
      selector,
    );
    store.dispatch({ type: 'capturesRead', captures });
  }

  /** The worker gives up a photo that could not be taken over from the camera. */
  async discardCapture({ id, capture_name }: { id: string; capture_name: string }): Promise<void> {
    try {
      await this.forgetCapture({ id, captureName: capture_name });
      await discardSessionCameraCaptureIfOwned(capture_name);
      const { [capture_name]: _, ...errors } = this.store.read().media.captureErrors;
      this.store.dispatch({ type: 'recoveryEnded', errors });
    } catch (failure) {
      this.deps.stage.fail(failureSentence(failure));
    }
  }

  async remove(questionId: string, mediaId: string): Promise<void> {
    const { identity, deps, store } = this;
    if (!identity) return;
    const { items } = await deps.localFirst.media.removeMediaAttachment(identity, deps.executionId, {
      questionId,
      mediaId,
    });
    this.requested.delete(mediaId);
    store.dispatch({ type: 'localMediaRead', items });
  }

  private async readPreviews(): Promise<void> {
    const { identity, deps, store } = this;
    if (!identity) return;
    const { items, previews } = store.read().media;
    const missing = items.filter(
      ({ media_id, has_preview }) => has_preview && !previews[media_id] && !this.requested.has(media_id),
    );
    for (const { media_id: mediaId } of missing) this.requested.add(mediaId);
    // one after the other: a page of photos must not hold up the worker's next answer
    for (const { media_id: mediaId, tipo } of missing) {
      const preview = await deps.localFirst.media.readMediaPreview(identity, mediaId).catch(() => null);
      if (preview) {
        store.dispatch({ type: 'previewRead', mediaId, url: base64DataUrl(preview, previewType(tipo)) });
      } else this.requested.delete(mediaId);
    }
  }
}
