/*
 * Keeps the photos and files of a simulated phone in memory. The bridge's operations pass through
 * `runOperation`, which logs the name and does the work between two hooks. An upload gathers its
 * chunks in `staged`, which belongs to this object, until `commitMedia` checks them and moves them
 * to `disk`, which can outlive it. Media calls need an offline grant, while camera photos are
 * guarded by their custodian.
 */
import type { MediaBridge } from '../../../src/offline/vault/selectedServerCalls';
import type { OfflineScope } from '../../../src/offline/vault/transactions/offlineScope';
import { base64ToBytes, bytesToBase64 } from '../../../src/text/data/base64';
import { CodedError } from '../../../src/text/data/codedErrors';
import { sha256Hex } from '../../../src/text/data/digests';

type Bytes = Uint8Array<ArrayBuffer>;

/** Data that survives when the app ends, by user and Portal. */
export interface MemoryDisk {
  /** Users with an offline grant, as `user@portal`. */
  grants: Set<string>;
  /** Committed entries of the vault: `user@portal/key` to JSON text. */
  entries: Map<string, string>;
  /** By `user@portal/mediaId`. */
  media: Map<string, { bytes: Bytes; previewBase64?: string }>;
  /** Photos of the camera, by name. `custodian` is the user whose vault contains that name. */
  captures: Map<string, { photo: Bytes; custodian: string | null }>;
}

/**
 * Only user and Portal count: user `7` in Portal `3` gives `7@3`. The user must come first, as
 * `revokeIdentity` searches for grants by that beginning.
 */
export const scopeNameOf = ({ usuarioId, empresaId }: OfflineScope) => `${usuarioId}@${empresaId}`;

/**
 * Counts decoded bytes, not base64 characters. A preview of exactly this size is still accepted.
 */
const PREVIEW_LIMIT = 524_288;

/**
 * Wrong offsets, lengths and digests all end in the same code, so callers can't tell them apart.
 */
function assertMediaIntact(isIntact: boolean): void {
  if (!isIntact) throw new CodedError('MEDIA_INTEGRITY_MISMATCH');
}

/** The part of `MemoryPhone` that stores photos and files. */
export class MemoryMedia implements MediaBridge {
  /** Names of all called operations, in order. */
  readonly calls: string[] = [];
  /** Runs before each operation, so that tests can delay it or make it fail. */
  beforeOperation: (operation: string) => unknown = () => undefined;
  /** Runs after each operation, so that tests can delay or lose its result. */
  beforeResult: (operation: string) => unknown = () => undefined;
  /**
   * Becomes false in `killAndReopen` and stays so; the restarted phone is a new object.
   */
  protected isAlive = true;
  /**
   * Uses the same keys as `disk.media`. As it isn't part of the disk, unfinished uploads are lost
   * at a restart.
   */
  private readonly staged = new Map<string, Bytes>();

  constructor(readonly disk: MemoryDisk) {}

  /** Simulates that the worker takes a photo, and returns its name. */
  takePhoto(photo: Bytes): string {
    // `findOwnCapture` insists on this beginning, and `commitTransaction` searches entries for the
    // whole name, so the name must be unique.
    const name = `tovalin-camera-${crypto.randomUUID()}.jpg`;
    // Nobody owns the photo until a committed vault entry contains its name.
    this.disk.captures.set(name, { photo, custodian: null });
    return name;
  }

  /**
   * Chunks must arrive in order and without gaps. With 4 bytes staged, the next call must have
   * offset 4; if it brings 3 bytes, `writtenBytes` is 7. Sending the same chunk again then fails,
   * because the staged length has moved on.
   */
  stageMediaChunk(call: Parameters<MediaBridge['stageMediaChunk']>[0]) {
    return this.runOperation('stageMediaChunk', async () => {
      const place = this.mediaKeyOf(call);
      const before = this.staged.get(place) ?? new Uint8Array();
      const chunk = base64ToBytes(call.chunkBase64);
      assertMediaIntact(before.length === call.offset && (await sha256Hex(chunk)) === call.chunkSha256);
      const after = new Uint8Array(before.length + chunk.length);
      after.set(before);
      after.set(chunk, before.length);
      this.staged.set(place, after);
      return { writtenBytes: after.length };
    });
  }

  /**
   * Both checks come before any change, so after a failure the staged bytes are still there for
   * another attempt or for `discardMediaStaging`. Media without bytes can't be committed.
   */
  commitMedia(call: Parameters<MediaBridge['commitMedia']>[0]) {
    return this.runOperation('commitMedia', async () => {
      const place = this.mediaKeyOf(call);
      const { mediaId, totalBytes, previewBase64 } = call;
      const bytes = this.staged.get(place) ?? new Uint8Array();
      const sha256 = await sha256Hex(bytes);
      assertMediaIntact(bytes.length > 0 && bytes.length === totalBytes && sha256 === call.sha256);
      assertMediaIntact(base64ToBytes(previewBase64 ?? '').length <= PREVIEW_LIMIT);
      this.staged.delete(place);
      // Replaces whatever was committed under the same key before.
      this.disk.media.set(place, { bytes, previewBase64 });
      return { mediaId, byteSize: bytes.length, sha256, hasPreview: previewBase64 !== undefined };
    });
  }

  /**
   * Having nothing staged is no error, but a missing grant is.
   */
  discardMediaStaging(call: Parameters<MediaBridge['discardMediaStaging']>[0]) {
    return this.runOperation('discardMediaStaging', () => {
      this.staged.delete(this.mediaKeyOf(call));
    });
  }

  /**
   * Callers pass `nextOffset` back until `eof`. For 10 bytes and a `maxBytes` of 4, the offsets 0,
   * 4 and 8 lead to 4, 8 and 10, and only the third result has `eof`.
   */
  readMediaChunk(call: Parameters<MediaBridge['readMediaChunk']>[0]) {
    return this.runOperation('readMediaChunk', async () => {
      const { offset, maxBytes } = call;
      const { bytes } = this.stored(call);
      const chunk = bytes.slice(offset, offset + maxBytes);
      // Reading at or beyond the end is a failure, not an empty chunk.
      assertMediaIntact(chunk.length > 0);
      const nextOffset = offset + chunk.length;
      return {
        chunkBase64: bytesToBase64(chunk),
        chunkSha256: await sha256Hex(chunk),
        offset,
        nextOffset,
        eof: nextOffset === bytes.length,
      };
    });
  }

  readMediaPreview(call: Parameters<MediaBridge['readMediaPreview']>[0]) {
    return this.runOperation('readMediaPreview', () => ({ previewBase64: this.stored(call).previewBase64 }));
  }

  /**
   * May be repeated, since deleting an absent key does nothing.
   */
  purgeMedia(call: Parameters<MediaBridge['purgeMedia']>[0]) {
    return this.runOperation('purgeMedia', () => {
      this.disk.media.delete(this.mediaKeyOf(call));
    });
  }

  listMediaIds(scope: OfflineScope) {
    return this.runOperation('listMediaIds', () => {
      // Building the prefix with `mediaKeyOf` also checks the grant. The slash after the scope
      // keeps `7@3/` from matching the media of `7@30/`.
      const prefix = this.mediaKeyOf({ ...scope, mediaId: '' });
      const places = [...this.disk.media.keys()].filter((place) => place.startsWith(prefix));
      return { mediaIds: places.map((place) => place.slice(prefix.length)) };
    });
  }

  releaseCameraCapture(call: Parameters<MediaBridge['releaseCameraCapture']>[0]) {
    return this.runOperation('releaseCameraCapture', () => {
      // An original that is already gone counts as released, so the call can be repeated after its
      // result was lost.
      if (!this.findOwnCapture(call)) return;
      // Called only for its check: it throws if the media isn't committed, so that the original
      // isn't deleted while it may be the only copy.
      this.stored(call);
      this.disk.captures.delete(call.captureName);
    });
  }

  /**
   * Unlike `releaseCameraCapture`, this doesn't ask for a committed copy: the photo is given up.
   */
  discardPendingCameraCapture(call: Parameters<MediaBridge['discardPendingCameraCapture']>[0]) {
    return this.runOperation('discardPendingCameraCapture', () => {
      if (this.findOwnCapture(call)) this.disk.captures.delete(call.captureName);
    });
  }

  readPendingCameraCaptureChunk(call: Parameters<MediaBridge['readPendingCameraCaptureChunk']>[0]) {
    return this.runOperation('readPendingCameraCaptureChunk', () => {
      const photo = this.findOwnCapture(call);
      // A deleted photo is a regular answer here, and `eof` ends the caller's loop.
      if (!photo) return { exists: false, chunkBase64: '', nextOffset: 0, eof: true };
      const chunk = photo.subarray(call.offset, call.offset + call.maxBytes);
      const nextOffset = call.offset + chunk.length;
      return {
        exists: true,
        chunkBase64: bytesToBase64(chunk),
        nextOffset,
        eof: nextOffset === photo.length,
      };
    });
  }

  discardSessionCameraCapture({ captureName }: { captureName: string }) {
    return this.runOperation('discardSessionCameraCapture', () => {
      // The comparison must be with null exactly: an unknown name gives undefined, and so
      // `deleted: false`. A photo with a custodian stays.
      const isForgotten = this.disk.captures.get(captureName)?.custodian === null;
      return { deleted: isForgotten && this.disk.captures.delete(captureName) };
    });
  }

  /** Once the app is killed, operations do nothing and never return. */
  protected async runOperation<Result>(
    operation: string,
    work: () => Result | Promise<Result>,
  ): Promise<Result> {
    // Logged before anything can fail or wait, so `calls` also contains operations that never did
    // their work.
    this.calls.push(operation);
    await this.beforeOperation(operation);
    // Checked after the hook, because the app may be killed while the hook waits.
    await this.blockIfKilled();
    const result = await work();
    // The work is already done here: if this hook throws, the caller sees a failure although the
    // change remains.
    await this.beforeResult(operation);
    await this.blockIfKilled();
    return result;
  }

  /**
   * Waiting for undefined simply continues; the other promise never settles, so the operation
   * hangs for good.
   */
  private blockIfKilled() {
    return this.isAlive ? undefined : new Promise<never>(() => {});
  }

  /** Throws without an offline grant. The vault needn't be open. */
  private mediaKeyOf(call: OfflineScope & { mediaId: string }): string {
    const scope = scopeNameOf(call);
    // Checked on each call, so a revoked grant also stops an upload or a read between two chunks.
    if (!this.disk.grants.has(scope)) throw new CodedError('OFFLINE_AUTHORIZATION_UNAVAILABLE');
    return `${scope}/${call.mediaId}`;
  }

  private stored(call: OfflineScope & { mediaId: string }) {
    const media = this.disk.media.get(this.mediaKeyOf(call));
    if (!media) throw new CodedError('MEDIA_NOT_FOUND');
    return media;
  }

  /** Null if the photo is already deleted. */
  private findOwnCapture(call: OfflineScope & { captureName: string }): Bytes | null {
    if (!call.captureName.startsWith('tovalin-camera-')) throw new CodedError('MEDIA_NOT_FOUND');
    const capture = this.disk.captures.get(call.captureName);
    // A photo without a custodian is refused as well, since null equals no scope name. The code is
    // the same as for unknown media, so it doesn't reveal that the photo exists.
    if (capture && capture.custodian !== scopeNameOf(call)) throw new CodedError('MEDIA_NOT_FOUND');
    return capture?.photo ?? null;
  }
}
