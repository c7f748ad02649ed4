/** The bytes of photos, signatures, files and question images. Staged bytes stay in memory until the commit. */
import type { MediaOperations, NativeScope } from '../../../src/native/tovalinOffline';
import { ShellFailure } from '../failure';
import type { Authorization } from './authorization';
import { beginningWith, type DeviceStorage, type ScopeKey, scopeKeyOf } from './deviceStorage';
import { fromBase64, join, sha256Hex, toBase64 } from './encoding';
import { type DeviceKeys, type Sealed, seal, unseal } from './sealing';

type MediaCall = NativeScope & { mediaId: string };

/** Sealed piece by piece, so that reading a part of a large file opens only that part. */
const PIECE_SIZE = 524_288;
/**
 * Bytes after decoding, not characters of base64. It applies only to the preview.
 */
const PREVIEW_LIMIT = 524_288;

const mismatch = (reason: string) => new ShellFailure('MEDIA_INTEGRITY_MISMATCH', reason);

/**
 * The same place is the database key and is handed to `seal` and `unseal`, so both sides must
 * build it here.
 */
const placeOf = (call: MediaCall): [...ScopeKey, mediaId: string] => [...scopeKeyOf(call), call.mediaId];
/**
 * Never a database key: the sealed preview lies inside the `media` record. This place only goes to
 * `seal` and `unseal`.
 */
const previewPlaceOf = (call: MediaCall) => [...placeOf(call), 'preview'];
const piecePlaceOf = (call: MediaCall, index: number): [...ScopeKey, mediaId: string, index: number] => [
  ...placeOf(call),
  index,
];

export function createMedia(
  authorization: Authorization,
  storage: DeviceStorage,
  keys: DeviceKeys,
): MediaOperations {
  // Chunks by staging name, in order and without gaps. They belong to this one instance, so after
  // a restart staging begins again at offset 0.
  const staged = new Map<string, Uint8Array[]>();
  const assertGranted = (call: NativeScope) => authorization.assertGranted(scopeKeyOf(call));
  // A `Map` compares arrays by identity, so the place is turned into text to find the same entry
  // again.
  const stagingNameOf = (call: MediaCall) => JSON.stringify(placeOf(call));

  async function sealPieces(key: CryptoKey, call: MediaCall, bytes: Uint8Array<ArrayBuffer>) {
    // A file of 1,200,000 bytes gives 3 pieces: two full ones and a last one of 151,424 bytes.
    const count = Math.ceil(bytes.length / PIECE_SIZE);
    return Promise.all(
      Array.from({ length: count }, async (_, index) => {
        const place = piecePlaceOf(call, index);
        const piece = bytes.subarray(index * PIECE_SIZE, (index + 1) * PIECE_SIZE);
        return { place, sealed: await seal(key, piece, place) };
      }),
    );
  }

  async function open(call: MediaCall, sealed: Sealed, place: IDBValidKey) {
    const key = await keys.sealing(scopeKeyOf(call));
    // Only a failure of `unseal` becomes this error. If the key can't be fetched, that failure
    // reaches the caller unchanged.
    return unseal(key, sealed, place).catch(() => {
      throw new ShellFailure('MEDIA_DECRYPT_FAILED', 'the stored bytes are damaged');
    });
  }

  async function openPiece(call: MediaCall, index: number) {
    const place = piecePlaceOf(call, index);
    const sealed = await (await storage.database).get('mediaPieces', place);
    // The `media` record promises this piece, so its absence means damage and not an unknown id.
    if (!sealed) throw new ShellFailure('MEDIA_CORRUPT', 'a part of the file is gone');
    return new Uint8Array(await open(call, sealed, place));
  }

  // Both reading operations begin here, so the grant is checked before anything is looked up.
  async function stored(call: MediaCall) {
    await assertGranted(call);
    const media = await (await storage.database).get('media', placeOf(call));
    if (!media) throw new ShellFailure('MEDIA_NOT_FOUND', 'nothing is stored under this id');
    return media;
  }

  return {
    async stageMediaChunk(call) {
      await assertGranted(call);
      const chunk = fromBase64(call.chunkBase64);
      if ((await sha256Hex(chunk)) !== call.chunkSha256) throw mismatch('the chunk is damaged');
      // From here to `staged.set` nothing is awaited. Two chunks that arrive at once therefore
      // can't overwrite each other's list; the later one sees the new end.
      const before = staged.get(stagingNameOf(call)) ?? [];
      const end = before.reduce((size, { length }) => size + length, 0);
      // Chunks must arrive in order. After chunks of 4 and 3 bytes only offset 7 is accepted, so
      // sending a chunk twice fails as well.
      if (end !== call.offset) throw mismatch(`the next chunk begins at ${end}`);
      staged.set(stagingNameOf(call), [...before, chunk]);
      return { writtenBytes: end + chunk.length };
    },

    async commitMedia(call) {
      await assertGranted(call);
      // Without staged chunks this is an empty array, which the check below refuses.
      const bytes = join(staged.get(stagingNameOf(call)) ?? []);
      const sha256 = await sha256Hex(bytes);
      if (!bytes.length || bytes.length !== call.totalBytes || sha256 !== call.sha256) {
        throw mismatch('what was staged is not the whole');
      }
      const previewBytes = call.previewBase64 ? fromBase64(call.previewBase64) : null;
      if (previewBytes && previewBytes.length > PREVIEW_LIMIT) throw mismatch('the preview is too large');

      // All sealing happens before the write, because an IndexedDB transaction ends by itself
      // while other work is awaited.
      const key = await keys.sealing(scopeKeyOf(call));
      const preview = previewBytes && (await seal(key, previewBytes, previewPlaceOf(call)));
      const pieces = await sealPieces(key, call, bytes);
      await storage.write(['media', 'mediaPieces'], (writing) => {
        const mediaPieces = writing.objectStore('mediaPieces');
        // The old pieces are deleted before the new ones are put, as requests of a transaction run
        // in the order they were made. Otherwise a shorter file would keep the last pieces of a
        // longer one, or the deletion would take the new pieces.
        return Promise.all([
          writing.objectStore('media').put({ byteSize: bytes.length, preview }, placeOf(call)),
          mediaPieces.delete(beginningWith(placeOf(call))),
          ...pieces.map(({ place, sealed }) => mediaPieces.put(sealed, place)),
        ]);
      });
      // Only after the write has succeeded, so that a failed commit can be repeated without
      // staging again.
      staged.delete(stagingNameOf(call));
      return { mediaId: call.mediaId, byteSize: bytes.length, sha256, hasPreview: preview !== null };
    },

    async discardMediaStaging(call) {
      await assertGranted(call);
      staged.delete(stagingNameOf(call));
    },

    async readMediaChunk(call) {
      const { byteSize } = await stored(call);
      const { offset } = call;
      const nextOffset = Math.min(offset + call.maxBytes, byteSize);
      // Written as a negation so that `NaN` is refused too. An offset at the end of the file also
      // fails, so a reader has to stop at `eof`.
      if (!(offset >= 0 && offset < nextOffset)) throw mismatch('there are no bytes at this offset');

      const first = Math.floor(offset / PIECE_SIZE);
      // The last byte read is at `nextOffset - 1`; without the subtraction, a read that ends on a
      // border would ask for one piece too many. Offset 524,286 with 4 bytes ends at 524,290 and
      // needs pieces 0 and 1.
      const last = Math.floor((nextOffset - 1) / PIECE_SIZE);
      const pieces = await Promise.all(
        Array.from({ length: last - first + 1 }, (_, index) => openPiece(call, first + index)),
      );
      const start = first * PIECE_SIZE;
      // `pieces` begin at `start` and not at the beginning of the file, so both ends are shifted
      // by it.
      const chunk = join(pieces).subarray(offset - start, nextOffset - start);
      return {
        chunkBase64: toBase64(chunk),
        chunkSha256: await sha256Hex(chunk),
        offset,
        nextOffset,
        eof: nextOffset === byteSize,
      };
    },

    async readMediaPreview(call) {
      const { preview } = await stored(call);
      if (!preview) return { previewBase64: null };
      return { previewBase64: toBase64(new Uint8Array(await open(call, preview, previewPlaceOf(call)))) };
    },

    async purgeMedia(call) {
      await assertGranted(call);
      await storage.write(['media', 'mediaPieces'], (writing) =>
        Promise.all([
          writing.objectStore('media').delete(placeOf(call)),
          writing.objectStore('mediaPieces').delete(beginningWith(placeOf(call))),
        ]),
      );
    },

    async listMediaIds(call) {
      await assertGranted(call);
      const places = await (await storage.database).getAllKeys('media', beginningWith(scopeKeyOf(call)));
      // The first three parts of a key are the scope; the fourth is the media id.
      return { mediaIds: places.map(([, , , mediaId]) => mediaId) };
    },
  };
}
