/**
 * Stores the originals of photos. When a vault entry first names a photo, that belongs to the vault's user, and
 * survives if the page ends before it has stored the bytes. Other photos are deleted at the next start.
 */
import type { CameraOperations, NativeScope } from '../../../src/native/tovalinOffline';
import { bytesToBase64 } from '../../../src/text/data/base64';
import { ShellFailure } from '../failure';
import type { MinimalResults } from '../minimalResults';
import {
  type DeviceStorage,
  isSameScope,
  type ScopeKey,
  scopeKeyOf,
  type WriteTransaction,
} from './deviceStorage';
import { type DeviceKeys, decrypt, encrypt } from './encryption';

/**
 * The `g` flag makes `match` return all names in a text. Without it, only the first would be
 * found.
 */
const CAPTURE_NAME = /tovalin-camera-[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\.jpg/g;

/**
 * Texts that are `null` or contain no name add nothing. A name that occurs twice is returned
 * twice.
 */
export function findCaptureNames(texts: Iterable<string | null>): string[] {
  return [...texts].flatMap((text) => text?.match(CAPTURE_NAME) ?? []);
}

/**
 * Runs within the caller's transaction, so the claim is stored or rolled back together with the
 * caller's other changes. The first claim stands: a photo that has a custodian keeps it, and an
 * unknown name is ignored.
 */
export async function claimOriginal(
  transaction: WriteTransaction<['entries', 'originals']>,
  name: string,
  custodian: ScopeKey,
) {
  const originals = transaction.objectStore('originals');
  const original = await originals.get(name);
  if (original && !original.custodian) await originals.put({ ...original, custodian }, name);
}

const photoNotFoundError = (reason: string) => new ShellFailure('MEDIA_NOT_FOUND', reason);

function assertCaptureName(name: string) {
  // The match must equal the whole text. For a name with something before or after it, the match
  // is shorter and the name is refused.
  if (findCaptureNames([name])[0] !== name) throw photoNotFoundError('this is no name of a photo');
}

/**
 * An unclaimed photo is refused like one of another user, so it can't be read or discarded through
 * the pending operations.
 */
function assertClaimedBy(custodian: ScopeKey | null, scope: ScopeKey) {
  if (!custodian || !isSameScope(custodian, scope))
    throw photoNotFoundError('it is not in custody of this scope');
}

export interface Camera {
  operations: MinimalResults<CameraOperations>;
  /** Returns the name under which the page gets the photo. */
  storeOriginal(photo: ArrayBuffer): Promise<string>;
  /**
   * Returns the names of all originals, claimed or not, without decrypting a photo.
   */
  listOriginals(): Promise<string[]>;
  /**
   * Meant for the start of the app: a photo that was just taken has no custodian yet and would be
   * deleted too.
   */
  deleteUnclaimed(): Promise<void>;
}

/** Called for each original that is deleted while the app is running. */
type OnDeleted = (name: string) => Promise<void>;

export function createCamera(storage: DeviceStorage, keys: DeviceKeys, onDeleted: OnDeleted): Camera {
  /** Deletes an original that belongs to the caller. Does nothing if it is already deleted. */
  async function deleteOwnOriginal(
    call: NativeScope & { captureName: string },
    check?: (writing: WriteTransaction<['originals', 'media']>) => Promise<void>,
  ) {
    assertCaptureName(call.captureName);
    await storage.write(['originals', 'media'], async (writing) => {
      const originals = writing.objectStore('originals');
      const original = await originals.get(call.captureName);
      if (!original) return;
      assertClaimedBy(original.custodian, scopeKeyOf(call));
      // Runs in the transaction that deletes, so nothing can change between the check and the
      // deletion. If it throws, the original stays.
      await check?.(writing);
      await originals.delete(call.captureName);
    });
    // Reached only when the write has succeeded, but also if the original was already gone. The
    // callback therefore has to cope with repeated calls for a name.
    await onDeleted(call.captureName);
  }

  return {
    operations: {
      releaseCameraCapture: (call) =>
        deleteOwnOriginal(call, async (writing) => {
          // The key is enough as proof, since a commit writes the record and the bytes in one
          // transaction.
          const stored = await writing.objectStore('media').getKey([...scopeKeyOf(call), call.mediaId]);
          if (!stored) throw photoNotFoundError('the photo is not stored yet, so its original stays');
        }),

      discardPendingCameraCapture: (call) => deleteOwnOriginal(call),

      async readPendingCameraCaptureChunk({ captureName, offset, maxBytes, ...scope }) {
        assertCaptureName(captureName);
        const original = await (await storage.database).get('originals', captureName);
        if (!original) return { exists: false };
        assertClaimedBy(original.custodian, scopeKeyOf(scope));
        // The photo is encrypted as a whole, so each chunk decrypts all of it again.
        const photo = new Uint8Array(
          await decrypt(await keys.getEncryptionKey(), original.photo, captureName),
        );
        // `subarray` stops at the end of the photo. With 6 bytes, offset 4 and `maxBytes` 4 it
        // gives 2 bytes, so `nextOffset` is 6 and `eof` is true.
        const chunk = photo.subarray(offset, offset + maxBytes);
        const nextOffset = offset + chunk.length;
        return {
          exists: true,
          chunkBase64: bytesToBase64(chunk),
          nextOffset,
          eof: nextOffset === photo.length,
        };
      },

      async discardSessionCameraCapture({ captureName }) {
        assertCaptureName(captureName);
        let deleted = false;
        await storage.write(['originals'], async ({ store }) => {
          const original = await store.get(captureName);
          // Compared with `null` exactly: for a missing original the left side is `undefined`,
          // which must not count as deleted.
          deleted = original?.custodian === null;
          if (deleted) await store.delete(captureName);
        });
        if (deleted) await onDeleted(captureName);
        return { deleted };
      },
    },

    async storeOriginal(photo) {
      const name = `tovalin-camera-${crypto.randomUUID()}.jpg`;
      // Encrypted before the write, as the transaction would end while waiting for it. `name` is
      // passed here and again when decrypting, so a photo can't be renamed in the database alone.
      const sealed = await encrypt(await keys.getEncryptionKey(), photo, name);
      // `add` fails if the name exists, where `put` would replace the other photo.
      await storage.write(['originals'], ({ store }) => store.add({ custodian: null, photo: sealed }, name));
      return name;
    },

    listOriginals: async () => (await storage.database).getAllKeys('originals'),

    deleteUnclaimed: () =>
      storage.write(['originals'], async ({ store }) => {
        // The cursor visits all originals within one transaction, so no claim can come between the
        // check and the deletion.
        for await (const original of store) {
          if (!original.value.custodian) await original.delete();
        }
      }),
  };
}
