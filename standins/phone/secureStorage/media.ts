/** Stores photos, signatures, files and images of questions. Uploaded chunks stay in memory until the commit. */
import type { MediaOperations, NativeScope } from '../../../src/native/tovalinOffline';
import { base64ToBytes, bytesToBase64 } from '../../../src/text/data/base64';
import { sha256Hex } from '../../../src/text/data/digests';
import { ShellFailure } from '../failure';
import type { Authorization } from './authorization';
import { type DeviceStorage, keysStartingWith, type ScopeKey, scopeKeyOf } from './deviceStorage';
import { type DeviceKeys, decrypt, encrypt } from './encryption';

type MediaCall = NativeScope & { mediaId: string };

/** Files are encrypted in pieces of this size, so that reading a part decrypts only that part. */
const PIECE_SIZE = 524_288;
const PREVIEW_LIMIT = 524_288;

const integrityError = (reason: string) => new ShellFailure('MEDIA_INTEGRITY_MISMATCH', reason);

/**
 * The scope's elements come first, so that `listMediaIds` can select all media of a scope by the
 * beginning of the key.
 */
const mediaKeyOf = (call: MediaCall): [...ScopeKey, mediaId: string] => [...scopeKeyOf(call), call.mediaId];
/**
 * Not a key in the database, where all pieces are in one record. It is the place given to
 * `encrypt`, so that a piece moved to another index or another photo can't be decrypted.
 */
const partKeyOf = (call: MediaCall, part: number | 'preview') => [...mediaKeyOf(call), part];

export function createMediaOperations(
  authorization: Authorization,
  storage: DeviceStorage,
  keys: DeviceKeys,
): MediaOperations {
  const staged = new Map<string, Blob>();
  const assertGranted = (call: NativeScope) => authorization.assertGranted(scopeKeyOf(call));
  // A Map compares arrays by identity, so the key is turned into text.
  const stagingNameOf = (call: MediaCall) => JSON.stringify(mediaKeyOf(call));
  // Nothing staged counts as an empty Blob, so the first chunk must have the offset 0.
  const stagedFor = (call: MediaCall) => staged.get(stagingNameOf(call)) ?? new Blob();

  // The grant is checked before the lookup, so a caller without one doesn't learn whether the id
  // exists.
  async function stored(call: MediaCall) {
    await assertGranted(call);
    const media = await (await storage.database).get('media', mediaKeyOf(call));
    if (!media) throw new ShellFailure('MEDIA_NOT_FOUND', 'nothing is stored under this id');
    return media;
  }

  async function sealPieces(key: CryptoKey, call: MediaCall, bytes: ArrayBuffer) {
    // 1,048,577 bytes give three pieces, the last with one byte: `slice` stops at the end of the
    // data.
    const count = Math.ceil(bytes.byteLength / PIECE_SIZE);
    return Promise.all(
      Array.from({ length: count }, async (_, index) => {
        const piece = bytes.slice(index * PIECE_SIZE, (index + 1) * PIECE_SIZE);
        const { iv, data } = await encrypt(key, piece, partKeyOf(call, index));
        return { iv, data: new Blob([data]) };
      }),
    );
  }

  return {
    async stageMediaChunk(call) {
      await assertGranted(call);
      const chunk = base64ToBytes(call.chunkBase64);
      if ((await sha256Hex(chunk)) !== call.chunkSha256) throw integrityError('the chunk is damaged');
      // From here to `staged.set` nothing is awaited. With a wait between them, two chunks that
      // arrive together could both extend the same Blob, and one would be lost.
      const before = stagedFor(call);
      if (before.size !== call.offset) throw integrityError(`the next chunk begins at ${before.size}`);
      const after = new Blob([before, chunk]);
      staged.set(stagingNameOf(call), after);
      return { writtenBytes: after.size };
    },

    async commitMedia(call) {
      await assertGranted(call);
      const bytes = await stagedFor(call).arrayBuffer();
      const { byteLength: byteSize } = bytes;
      const sha256 = await sha256Hex(bytes);
      // An empty upload is refused even if the caller declares zero bytes.
      if (!byteSize || byteSize !== call.totalBytes || sha256 !== call.sha256) {
        throw integrityError('what was staged is not the whole');
      }
      const previewBytes = call.previewBase64 ? base64ToBytes(call.previewBase64) : null;
      if (previewBytes && previewBytes.length > PREVIEW_LIMIT)
        throw integrityError('the preview is too large');

      const key = await keys.getEncryptionKey(scopeKeyOf(call));
      // Everything is encrypted before the write begins, because an IndexedDB transaction ends by
      // itself while it waits for other work such as encryption.
      const pieces = await sealPieces(key, call, bytes);
      const preview = previewBytes && (await encrypt(key, previewBytes, partKeyOf(call, 'preview')));
      await storage.write(['media'], ({ store }) =>
        store.put({ byteSize, pieces, preview }, mediaKeyOf(call)),
      );
      // Only after the write has succeeded, so that a failed commit can be repeated without
      // staging the chunks again.
      staged.delete(stagingNameOf(call));
      return { mediaId: call.mediaId, byteSize, sha256, hasPreview: preview !== null };
    },

    async discardMediaStaging(call) {
      await assertGranted(call);
      staged.delete(stagingNameOf(call));
    },

    async readMediaChunk(call) {
      const { offset, maxBytes } = call;
      const { byteSize, pieces } = await stored(call);
      const nextOffset = Math.min(offset + maxBytes, byteSize);
      // Also refuses an offset at the end of the file and a `maxBytes` of zero or less, since
      // `nextOffset` is then not beyond `offset`. A reader must stop at `eof`.
      if (!(offset >= 0 && offset < nextOffset)) throw integrityError('there are no bytes at this offset');

      const key = await keys.getEncryptionKey(scopeKeyOf(call));
      const first = Math.floor(offset / PIECE_SIZE);
      // Opens only the pieces that the range touches: 300,000 to 600,000 needs the pieces 0 and 1,
      // as the end is rounded up to 2 and excluded.
      const opened = await Promise.all(
        pieces.slice(first, Math.ceil(nextOffset / PIECE_SIZE)).map(async ({ iv, data }, index) => {
          const sealed = { iv, data: await data.arrayBuffer() };
          // `index` counts within the selected pieces, so `first` is added to get the place under
          // which the piece was encrypted.
          return decrypt(key, sealed, partKeyOf(call, first + index));
        }),
      );
      // The range is now relative to the first opened piece. For 600,000 to 900,000 that is piece
      // 1, which starts at 524,288, so the bytes 75,712 to 375,712 are cut out.
      const start = first * PIECE_SIZE;
      const chunk = await new Blob(opened).slice(offset - start, nextOffset - start).arrayBuffer();
      return {
        chunkBase64: bytesToBase64(new Uint8Array(chunk)),
        chunkSha256: await sha256Hex(chunk),
        offset,
        nextOffset,
        eof: nextOffset === byteSize,
      };
    },

    async readMediaPreview(call) {
      const { preview } = await stored(call);
      // A photo without a preview is no error, unlike an unknown id, for which `stored` throws.
      if (!preview) return {};
      const key = await keys.getEncryptionKey(scopeKeyOf(call));
      const bytes = await decrypt(key, preview, partKeyOf(call, 'preview'));
      return { previewBase64: bytesToBase64(new Uint8Array(bytes)) };
    },

    async purgeMedia(call) {
      await assertGranted(call);
      // Deleting an id that isn't stored succeeds too. Chunks staged under the id are kept.
      await storage.write(['media'], ({ store }) => store.delete(mediaKeyOf(call)));
    },

    async listMediaIds(call) {
      await assertGranted(call);
      // Reads only the keys of the records, so nothing has to be decrypted.
      const places = await (await storage.database).getAllKeys('media', keysStartingWith(scopeKeyOf(call)));
      return { mediaIds: places.map(([, , , mediaId]) => mediaId) };
    },
  };
}
