/**
 * Photos, signatures and files of an execution. Their bytes are in the phone's media store, their records in the vault.
 * The shell keeps the original of each camera photo until the vault has its record, so photos survive if the app is
 * killed, and are recovered when the execution is opened again.
 */
import { isFailureOfKind } from '../../../form/failureCodes';
import type { MediaType, PackageMediaItem } from '../../../form/records/uploadRecords';
import { base64ToBytes } from '../../../text/data/base64';
import { CodedError, errorCodeOf } from '../../../text/data/codedErrors';
import { sha256Hex } from '../../../text/data/digests';
import { randomUuid } from '../../../text/data/identifiers';
import { isCameraPhoto, purgeMedia, releaseCommittedCameraCaptures } from '../../media/mediaCleanup';
import { stageNativeMedia } from '../../media/nativeStaging';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { pickOwnerIds } from '../../vault/transactions/offlineScope';
import type { MediaIndexItem, PendingCapture } from '../records/media';
import type { LocalWork, StoreAccess } from './localWork';

export interface CapturedMedia {
  questionId: string;
  mediaType: MediaType;
  name: string;
  mime: string;
  bytes: Uint8Array<ArrayBuffer>;
  previewBytes?: Uint8Array | null;
  capturedAt?: string | null;
  latitude?: number | null;
  longitude?: number | null;
}

interface StoreMediaOptions {
  /** The screen's id for the file: storing it again under the same id creates no duplicate. */
  pendingId?: string;
  replaceExistingForQuestion?: boolean;
}

type MakePreview = (bytes: Uint8Array<ArrayBuffer>, mime: string) => Promise<Uint8Array | null>;

const RECOVERY_CHUNK_BYTES = 524_288;

export class LocalMedia {
  constructor(private readonly work: LocalWork) {}

  async readMediaAttachments(identity: OfflineIdentity, executionId: string): Promise<MediaIndexItem[]> {
    const { store } = this.work.getStoreAccess(identity);
    const binding = await store.find(executionId);
    if (!binding) return [];
    const items = await store.readMediaAttachments(executionId);
    await releaseCommittedCameraCaptures(this.work.deps.phone, binding, items);
    return items;
  }

  /** Returns the preview as base64, or null if there is none. */
  async readMediaPreview(identity: OfflineIdentity, mediaId: string): Promise<string | null> {
    const { phone } = this.work.deps;
    return (await phone.readMediaPreview({ ...pickOwnerIds(identity), mediaId })).previewBase64 ?? null;
  }

  async saveMediaAttachment(
    identity: OfflineIdentity,
    executionId: string,
    media: CapturedMedia,
    options: StoreMediaOptions = {},
  ) {
    const storeAccess = this.work.getStoreAccess(identity);
    const sha256 = await sha256Hex(media.bytes);
    return this.runMediaChange(identity, executionId, async () => {
      storeAccess.vaultSession.assertCurrent();
      if (isCameraPhoto({ tipo: media.mediaType, name: media.name })) {
        const custody = await storeAccess.savingStore.registerPendingMedia(executionId, {
          ...media,
          id: options.pendingId,
          captureName: media.name,
          size: media.bytes.length,
          sha256,
          replaceExistingForQuestion: options.replaceExistingForQuestion,
        });
        if (custody.committedItem)
          return this.finishAlreadyStoredMedia(storeAccess, executionId, custody.committedItem);
      }
      return this.storeMedia(storeAccess, executionId, media, options);
    });
  }

  /**
   * Runs the change at once. If the change removes media of a draft that is being sent, waits until the server has the
   * draft.
   */
  private async runMediaChange<Result>(
    identity: OfflineIdentity,
    executionId: string,
    task: () => Promise<Result>,
  ) {
    const runLocked = () => this.work.withMediaLock(identity, executionId, task);
    try {
      return await runLocked();
    } catch (failure) {
      if (errorCodeOf(failure) !== 'DBFIRST_DRAFT_MEDIA_REPLAY_PENDING') throw failure;
      return this.work.withExecutionLock(identity, executionId, runLocked);
    }
  }

  /**
   * Records that the camera holds a photo for this question. Waits for no lock and, if the vault is open, for no other
   * transaction: until this is stored, the photo is lost if the app is killed.
   */
  async registerPendingCameraCapture(
    identity: OfflineIdentity,
    executionId: string,
    capture: Parameters<StoreAccess['store']['registerPendingMedia']>[1],
  ) {
    const { urgentStore, savingStore } = this.work.getStoreAccess(identity);
    try {
      return await urgentStore.registerPendingMedia(executionId, capture);
    } catch (failure) {
      if (!isFailureOfKind(failure, 'vaultClosed')) throw failure;
      return savingStore.registerPendingMedia(executionId, capture);
    }
  }

  async readPendingMedia(identity: OfflineIdentity, executionId: string, resumable = false) {
    const storeAccess = this.work.getStoreAccess(identity);
    return (resumable ? storeAccess.savingStore : storeAccess.store).readPendingMedia(executionId);
  }

  /** Removes photos that the worker discarded before they were stored, and the shell's originals. */
  async removePendingMedia(
    identity: OfflineIdentity,
    executionId: string,
    selector: { id?: string; captureName?: string; questionId?: string },
  ) {
    const storeAccess = this.work.getStoreAccess(identity);
    const { savingStore: store } = storeAccess;
    return this.work.withMediaLock(identity, executionId, async () => {
      const before = await store.readPendingMedia(executionId);
      const committed = await store.readMediaAttachments(executionId);
      const after = await store.removePendingMedia(executionId, selector);
      const kept = new Set(after.items.map((item) => item.id));
      const removed = before.items.filter((item) => !kept.has(item.id));
      await this.deleteCameraOriginals(storeAccess, executionId, before.pendingKey, removed, committed);
      this.work.deps.changed(identity);
      return after;
    });
  }

  async removeMediaAttachment(
    identity: OfflineIdentity,
    executionId: string,
    { mediaId, questionId }: { mediaId: string; questionId: string },
  ) {
    const storeAccess = this.work.getStoreAccess(identity);
    const { savingStore: store } = storeAccess;
    return this.runMediaChange(identity, executionId, async () => {
      const items = await store.readMediaAttachments(executionId);
      const wanted = items.filter((item) => item.media_id === mediaId && item.question_id === questionId);
      // done before the record is removed, as the shell only deletes originals of photos that the vault has a record of
      await this.releaseStoredCameraOriginals(storeAccess, executionId, wanted);
      const outcome = await store.removeMediaAttachment(executionId, { questionId, mediaId });
      if (outcome.removed) await purgeMedia(this.work.deps.phone, identity, [mediaId]);
      this.work.deps.changed(identity);
      return outcome;
    });
  }

  /**
   * Stores the photos that the camera still holds because the app was killed. `shouldRecover` leaves out those that are
   * just being stored: their originals would be deleted too early.
   */
  async recoverPendingMedia(
    identity: OfflineIdentity,
    executionId: string,
    makePreview?: MakePreview,
    shouldRecover: (capture: PendingCapture) => boolean = () => true,
  ) {
    const storeAccess = this.work.getStoreAccess(identity);
    const { savingStore: store } = storeAccess;
    const outcome = {
      recovered: 0,
      remaining: 0,
      missing: [] as string[],
      errors: [] as { captureName: string; message: string }[],
    };
    return this.work.withMediaLock(identity, executionId, async () => {
      const { pendingKey, items } = await store.readPendingMedia(executionId);
      for (const capture of items) {
        storeAccess.vaultSession.assertCurrent();
        if (!shouldRecover(capture)) continue;
        try {
          const isFound = await this.recoverCameraPhoto(
            storeAccess,
            executionId,
            pendingKey,
            capture,
            makePreview,
          );
          if (isFound) outcome.recovered += 1;
          else outcome.missing.push(capture.capture_name);
        } catch (failure) {
          storeAccess.vaultSession.assertCurrent();
          const message = failure instanceof Error ? failure.message : String(failure);
          outcome.errors.push({
            captureName: capture.capture_name,
            message: message || 'MEDIA_CAMERA_RECOVERY_FAILED',
          });
        }
      }
      if (items.length > 0) outcome.remaining = (await store.readPendingMedia(executionId)).items.length;
      return outcome;
    });
  }

  /** False if the camera no longer has the photo. */
  private async recoverCameraPhoto(
    storeAccess: StoreAccess,
    executionId: string,
    pendingKey: string,
    capture: PendingCapture,
    makePreview?: MakePreview,
  ): Promise<boolean> {
    const { capture_name: name, question_id: questionId, mime, captured_at, latitude, longitude } = capture;
    const registered = await storeAccess.savingStore.registerPendingMedia(executionId, {
      questionId,
      captureName: name,
      mime,
      size: capture.size,
      sha256: capture.sha256,
    });
    if (registered.committedItem) {
      await this.finishAlreadyStoredMedia(storeAccess, executionId, registered.committedItem);
      return true;
    }
    const bytes = await this.readCameraOriginal(storeAccess, pendingKey, capture);
    if (!bytes) return false;
    // the photo is stored even if its preview can't be created
    const previewBytes = await makePreview?.(bytes, mime).catch(() => null);
    await this.storeMedia(
      storeAccess,
      executionId,
      {
        questionId,
        mediaType: 'FOTO',
        name,
        mime,
        bytes,
        previewBytes,
        capturedAt: captured_at,
        latitude,
        longitude,
      },
      { replaceExistingForQuestion: capture.replace_existing_for_question },
    );
    return true;
  }

  private async readCameraOriginal(
    { identity, vaultSession }: StoreAccess,
    pendingKey: string,
    { capture_name: captureName, size, sha256 }: PendingCapture,
  ): Promise<Uint8Array<ArrayBuffer> | null> {
    const photo = { ...pickOwnerIds(identity), captureName, pendingKey };
    const bytes = new Uint8Array(size);
    for (let offset = 0, isComplete = false; !isComplete; ) {
      vaultSession.assertCurrent();
      const chunk = await this.work.deps.phone.readPendingCameraCaptureChunk({
        ...photo,
        offset,
        maxBytes: RECOVERY_CHUNK_BYTES,
      });
      if (!chunk.exists) return null;
      if (!(chunk.nextOffset > offset)) throw new CodedError('MEDIA_CAMERA_CAPTURE_UNAVAILABLE');
      if (chunk.nextOffset > size) throw new CodedError('MEDIA_CAMERA_CAPTURE_MISMATCH');
      bytes.set(base64ToBytes(chunk.chunkBase64), offset);
      offset = chunk.nextOffset;
      isComplete = chunk.eof;
      if (isComplete && offset !== size) throw new CodedError('MEDIA_CAMERA_CAPTURE_MISMATCH');
    }
    if ((await sha256Hex(bytes)) !== sha256) throw new CodedError('MEDIA_CAMERA_CAPTURE_MISMATCH');
    return bytes;
  }

  /**
   * Copies the bytes before the vault transaction starts: a large photo takes long, and the worker's next answer must
   * not wait for it.
   */
  private async storeMedia(
    storeAccess: StoreAccess,
    executionId: string,
    media: CapturedMedia,
    { pendingId = randomUuid(), replaceExistingForQuestion }: StoreMediaOptions,
  ) {
    const { identity, vaultSession, savingStore: store } = storeAccess;
    const { phone } = this.work.deps;
    const { questionId, mediaType, name, mime, capturedAt, latitude, longitude } = media;
    const mediaId = randomUuid();
    try {
      const staged = await stageNativeMedia(phone, identity, { ...media, mediaId });
      const item: PackageMediaItem = {
        media_id: mediaId,
        client_upload_id: pendingId,
        question_id: questionId,
        tipo: mediaType,
        name,
        mime,
        size: staged.size,
        sha256: staged.sha256,
        ...(capturedAt != null && { captured_at: capturedAt }),
        ...(latitude != null && { latitude }),
        ...(longitude != null && { longitude }),
      };
      vaultSession.assertCurrent();
      const saved = await store.saveMediaAttachment(
        executionId,
        { questionId, item, hasPreview: staged.hasPreview },
        { replaceExistingForQuestion, trackActive: true },
      );
      const savedItem = saved.items.find((candidate) => candidate.media_id === mediaId) ?? null;
      await this.releaseStoredCameraOriginals(storeAccess, executionId, savedItem ? [savedItem] : []);
      await purgeMedia(phone, identity, saved.replacedMediaIds);
      this.work.deps.changed(identity);
      return { items: saved.items, savedItem, answered: saved.answered, total: saved.total };
    } catch (failure) {
      if (vaultSession.isCurrent()) await this.purgeMediaUnlessRecorded(storeAccess, executionId, mediaId);
      throw failure;
    }
  }

  /** Deletes the bytes unless the vault has a record of them: the record may be stored although the call failed. */
  private async purgeMediaUnlessRecorded(
    { identity, savingStore }: StoreAccess,
    executionId: string,
    mediaId: string,
  ) {
    const items = await savingStore.readMediaAttachments(executionId).catch(() => null);
    const isNamed = !items || items.some((item) => item.media_id === mediaId);
    if (!isNamed) await purgeMedia(this.work.deps.phone, identity, [mediaId]);
  }

  private async finishAlreadyStoredMedia(
    storeAccess: StoreAccess,
    executionId: string,
    savedItem: MediaIndexItem,
  ) {
    const { savingStore: store } = storeAccess;
    const items = await store.readMediaAttachments(executionId);
    await this.releaseStoredCameraOriginals(storeAccess, executionId, [savedItem]);
    const { answered, total } = await store.progress(executionId);
    this.work.deps.changed(storeAccess.identity);
    return { items, savedItem, answered, total };
  }

  private async releaseStoredCameraOriginals(
    { savingStore }: StoreAccess,
    executionId: string,
    items: readonly PackageMediaItem[],
  ) {
    const binding = items.length > 0 ? await savingStore.find(executionId) : null;
    if (binding) await releaseCommittedCameraCaptures(this.work.deps.phone, binding, items);
  }

  private async deleteCameraOriginals(
    storeAccess: StoreAccess,
    executionId: string,
    pendingKey: string,
    captures: readonly PendingCapture[],
    committed: readonly MediaIndexItem[],
  ) {
    const place = { ...pickOwnerIds(storeAccess.identity), pendingKey };
    for (const { capture_name: captureName } of captures) {
      const item = committed.find(({ name }) => name === captureName);
      if (item) await this.releaseStoredCameraOriginals(storeAccess, executionId, [item]);
      else {
        await this.work.deps.phone
          .discardPendingCameraCapture({ ...place, captureName })
          // ignored, as the shell deletes originals without a record when the app starts next
          .catch(() => {});
      }
    }
  }
}
