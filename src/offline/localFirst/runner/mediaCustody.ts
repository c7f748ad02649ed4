/**
 * Photos, signatures and files of an execution. The phone's media store holds their bytes, the vault only names
 * them. The camera keeps the original of each photo until the photo is named there: so a photo outlives an app that
 * dies at any moment, and is found again when the execution is opened next.
 */

import type { MediaType, OfflineBinding, PackageMediaItem } from '../../../form/records/uploadRecords';
import { base64ToBytes } from '../../../text/data/base64';
import { CodedError, codeOf } from '../../../text/data/codedErrors';
import { sha256Hex } from '../../../text/data/digests';
import { randomUuid } from '../../../text/data/identifiers';
import { stageNativeMedia } from '../../media/nativeStaging';
import { CAMERA_CAPTURE_NAME_PATTERN } from '../../vault/nativeMediaBridge';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { localFirstKeys } from '../records/keys';
import type { MediaIndexItem, PendingCapture } from '../records/media';
import type { LocalFirstWorld, LocalJob, LocalWork } from './localWork';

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

interface CommitOptions {
  /** The name under which the screen knows the photo while it is being stored. */
  pendingId?: string;
  replaceExistingForQuestion?: boolean;
}

type MakePreview = (bytes: Uint8Array<ArrayBuffer>, mime: string) => Promise<Uint8Array | null>;

const RECOVERY_CHUNK_BYTES = 524_288;

const isCameraPhoto = ({ tipo, name }: Pick<PackageMediaItem, 'tipo' | 'name'>) =>
  tipo === 'FOTO' && CAMERA_CAPTURE_NAME_PATTERN.test(name);

/**
 * Tells the camera that its originals are no longer needed. Done whenever the photos are read or sent, so one call
 * that fails costs nothing.
 */
export async function releaseCommittedCameraCaptures(
  phone: LocalFirstWorld['phone'],
  binding: OfflineBinding,
  items: readonly PackageMediaItem[],
): Promise<void> {
  const photos = items.filter(isCameraPhoto);
  if (photos.length === 0) return;
  const { mediaIndex: referenceKey } = await localFirstKeys(binding);
  const { serverId, usuarioId, empresaId } = binding;
  const place = { serverId, usuarioId, empresaId, referenceKey };
  await Promise.allSettled(
    photos.map(({ name, media_id }) =>
      phone.releaseCameraCapture({ ...place, captureName: name, mediaId: media_id }),
    ),
  );
}

export class MediaCustody {
  constructor(private readonly work: LocalWork) {}

  async readMediaAttachments(identity: OfflineIdentity, executionId: string): Promise<MediaIndexItem[]> {
    const { store } = this.work.begin(identity);
    const binding = await store.find(executionId);
    if (!binding) return [];
    const items = await store.readMediaAttachments(executionId);
    await releaseCommittedCameraCaptures(this.work.world.phone, binding, items);
    return items;
  }

  /** As base64; null for media without one. */
  async readMediaPreview(identity: OfflineIdentity, mediaId: string): Promise<string | null> {
    const { serverId, usuarioId, empresaId } = identity;
    const answer = await this.work.world.phone.readMediaPreview({ serverId, usuarioId, empresaId, mediaId });
    return answer.previewBase64;
  }

  async saveMediaAttachment(
    identity: OfflineIdentity,
    executionId: string,
    media: CapturedMedia,
    options: CommitOptions = {},
  ) {
    const job = this.work.begin(identity);
    const sha256 = await sha256Hex(media.bytes);
    return this.change(identity, executionId, async () => {
      job.period.assertCurrent();
      if (isCameraPhoto({ tipo: media.mediaType, name: media.name })) {
        const custody = await job.savingStore.registerPendingMedia(executionId, {
          ...media,
          id: options.pendingId,
          captureName: media.name,
          size: media.bytes.length,
          sha256,
          replaceExistingForQuestion: options.replaceExistingForQuestion,
        });
        if (custody.committedItem) return this.describeCommitted(job, executionId, custody.committedItem);
      }
      return this.commit(job, executionId, media, options);
    });
  }

  /** What takes away media that a draft on its way still names waits for that; all else is stored at once. */
  private async change<Result>(identity: OfflineIdentity, executionId: string, task: () => Promise<Result>) {
    const alone = () => this.work.onMedia(identity, executionId, task);
    try {
      return await alone();
    } catch (failure) {
      if (codeOf(failure) !== 'DBFIRST_DRAFT_MEDIA_REPLAY_PENDING') throw failure;
      return this.work.onExecution(identity, executionId, alone);
    }
  }

  /**
   * Writes down that the camera holds a photo for this question, before anything else is done with it. Waits for
   * nobody: until then, the photo dies with the app.
   */
  async registerPendingCameraCapture(
    identity: OfflineIdentity,
    executionId: string,
    capture: Parameters<LocalJob['store']['registerPendingMedia']>[1],
  ) {
    const { savingStore } = this.work.begin(identity);
    return savingStore.registerPendingMedia(executionId, capture);
  }

  async readPendingMedia(identity: OfflineIdentity, executionId: string, resumable = false) {
    const job = this.work.begin(identity);
    return (resumable ? job.savingStore : job.store).readPendingMedia(executionId);
  }

  /** For photos that the worker gives up: the camera deletes its original unless a question has taken the photo. */
  async removePendingMedia(
    identity: OfflineIdentity,
    executionId: string,
    selector: { id?: string; captureName?: string; questionId?: string },
  ) {
    const job = this.work.begin(identity);
    const { savingStore: store } = job;
    return this.work.onMedia(identity, executionId, async () => {
      const before = await store.readPendingMedia(executionId);
      const committed = await store.readMediaAttachments(executionId);
      const after = await store.removePendingMedia(executionId, selector);
      const kept = new Set(after.items.map((item) => item.id));
      const removed = before.items.filter((item) => !kept.has(item.id));
      await this.dropOriginals(job, executionId, before.pendingKey, removed, committed);
      this.work.world.changed(identity);
      return after;
    });
  }

  async removeMediaAttachment(
    identity: OfflineIdentity,
    executionId: string,
    { mediaId, questionId }: { mediaId: string; questionId: string },
  ) {
    const job = this.work.begin(identity);
    const { savingStore: store } = job;
    return this.change(identity, executionId, async () => {
      const items = await store.readMediaAttachments(executionId);
      const wanted = items.filter((item) => item.media_id === mediaId && item.question_id === questionId);
      // while the vault still names the photo: afterwards the camera would keep its original for ever
      await this.release(job, executionId, wanted);
      const answer = await store.removeMediaAttachment(executionId, { questionId, mediaId });
      if (answer.removed) await this.purge(identity, [mediaId]);
      this.work.world.changed(identity);
      return answer;
    });
  }

  /** Takes over the photos that the camera still holds because the app died before they were stored. */
  async recoverPendingMedia(identity: OfflineIdentity, executionId: string, makePreview?: MakePreview) {
    const job = this.work.begin(identity);
    const { savingStore: store } = job;
    const outcome = {
      recovered: 0,
      remaining: 0,
      missing: [] as string[],
      errors: [] as { captureName: string; message: string }[],
    };
    return this.work.onMedia(identity, executionId, async () => {
      const { pendingKey, items } = await store.readPendingMedia(executionId);
      for (const capture of items) {
        job.period.assertCurrent();
        try {
          const isFound = await this.recover(job, executionId, pendingKey, capture, makePreview);
          if (isFound) outcome.recovered += 1;
          else outcome.missing.push(capture.capture_name);
        } catch (failure) {
          job.period.assertCurrent();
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

  /** False when the camera no longer has the photo. */
  private async recover(
    job: LocalJob,
    executionId: string,
    pendingKey: string,
    capture: PendingCapture,
    makePreview?: MakePreview,
  ): Promise<boolean> {
    const { capture_name: name, question_id: questionId, mime, captured_at, latitude, longitude } = capture;
    const registered = await job.savingStore.registerPendingMedia(executionId, {
      questionId,
      captureName: name,
      mime,
      size: capture.size,
      sha256: capture.sha256,
    });
    if (registered.committedItem) {
      await this.describeCommitted(job, executionId, registered.committedItem);
      return true;
    }
    const bytes = await this.readOriginal(job, pendingKey, capture);
    if (!bytes) return false;
    // a photo without its small picture is still the photo
    const previewBytes = await makePreview?.(bytes, mime).catch(() => null);
    await this.commit(
      job,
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

  private async readOriginal(
    { identity, period }: LocalJob,
    pendingKey: string,
    { capture_name: captureName, size, sha256 }: PendingCapture,
  ): Promise<Uint8Array<ArrayBuffer> | null> {
    const { serverId, usuarioId, empresaId } = identity;
    const bytes = new Uint8Array(size);
    for (let offset = 0, isComplete = false; !isComplete; ) {
      period.assertCurrent();
      const chunk = await this.work.world.phone.readPendingCameraCaptureChunk({
        serverId,
        usuarioId,
        empresaId,
        captureName,
        pendingKey,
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
   * Copies the bytes first and names them in the vault afterwards: a large photo takes its time, and the worker's
   * next answer must not wait for it.
   */
  private async commit(
    job: LocalJob,
    executionId: string,
    media: CapturedMedia,
    { replaceExistingForQuestion }: CommitOptions,
  ) {
    const { identity, period, savingStore: store } = job;
    const { phone } = this.work.world;
    const { questionId, mediaType, name, mime, capturedAt, latitude, longitude } = media;
    const mediaId = randomUuid();
    try {
      const staged = await stageNativeMedia(phone, identity, { ...media, mediaId });
      const item: PackageMediaItem = {
        media_id: mediaId,
        client_upload_id: randomUuid(),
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
      period.assertCurrent();
      const saved = await store.saveMediaAttachment(
        executionId,
        { questionId, item, hasPreview: staged.hasPreview },
        { replaceExistingForQuestion, trackActive: true },
      );
      const savedItem = saved.items.find((candidate) => candidate.media_id === mediaId) ?? null;
      await this.release(job, executionId, savedItem ? [savedItem] : []);
      await this.purge(identity, saved.replacedMediaIds);
      this.work.world.changed(identity);
      return { items: saved.items, savedItem, answered: saved.answered, total: saved.total };
    } catch (failure) {
      if (period.isCurrent()) await this.purgeUnlessNamed(job, executionId, mediaId);
      throw failure;
    }
  }

  /** Phone and vault may have stored bytes and name although their answers got lost. */
  private async purgeUnlessNamed({ identity, savingStore }: LocalJob, executionId: string, mediaId: string) {
    const items = await savingStore.readMediaAttachments(executionId).catch(() => null);
    if (items && !items.some((item) => item.media_id === mediaId)) await this.purge(identity, [mediaId]);
  }

  private async describeCommitted(job: LocalJob, executionId: string, savedItem: MediaIndexItem) {
    const { savingStore: store } = job;
    const items = await store.readMediaAttachments(executionId);
    await this.release(job, executionId, [savedItem]);
    const { answered, total } = await store.progress(executionId);
    this.work.world.changed(job.identity);
    return { items, savedItem, answered, total };
  }

  private async release({ savingStore }: LocalJob, executionId: string, items: readonly PackageMediaItem[]) {
    const binding = items.length > 0 ? await savingStore.find(executionId) : null;
    if (binding) await releaseCommittedCameraCaptures(this.work.world.phone, binding, items);
  }

  private async dropOriginals(
    job: LocalJob,
    executionId: string,
    pendingKey: string,
    captures: readonly PendingCapture[],
    committed: readonly MediaIndexItem[],
  ) {
    const { serverId, usuarioId, empresaId } = job.identity;
    for (const { capture_name: captureName } of captures) {
      const item = committed.find(({ name }) => name === captureName);
      if (item) await this.release(job, executionId, [item]);
      else {
        await this.work.world.phone
          .discardPendingCameraCapture({ serverId, usuarioId, empresaId, captureName, pendingKey })
          // the camera deletes what nobody names when the app starts next
          .catch(() => {});
      }
    }
  }

  /** Bytes that nothing names any more cost room, not work: one that can't be deleted now is left. */
  private async purge({ serverId, usuarioId, empresaId }: OfflineIdentity, mediaIds: readonly string[]) {
    const { phone } = this.work.world;
    await Promise.allSettled(
      mediaIds.map((mediaId) => phone.purgeMedia({ serverId, usuarioId, empresaId, mediaId })),
    );
  }
}
