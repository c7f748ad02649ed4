/**
 * Stores the originals of photos. When a vault entry first names a photo, that belongs to the vault's user, and
 * survives if the page ends before it has stored the bytes. Other photos are deleted at the next start.
 */
import type { CameraOperations, NativeScope } from '../../../src/native/tovalinOffline';
import { bytesToBase64 } from '../../../src/text/data/base64';
import { ShellFailure } from '../failure';
import type { Sparing } from '../sparing';
import { type DeviceStorage, isSameScope, type ScopeKey, scopeKeyOf, type Writing } from './deviceStorage';
import { type DeviceKeys, seal, unseal } from './sealing';

/**
 * The `g` flag makes `match` return all names in a text instead of the first one with its details.
 */
const CAPTURE_NAME = /tovalin-camera-[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\.jpg/g;

/**
 * Null texts are skipped. A name that occurs twice is returned twice.
 */
export function captureNamesIn(texts: Iterable<string | null>): string[] {
  return [...texts].flatMap((text) => text?.match(CAPTURE_NAME) ?? []);
}

/**
 * Works inside the caller's transaction, so custody and the entries written there last together or
 * not at all. The first custodian stays, and a photo that is already deleted is ignored.
 */
export async function takeIntoCustody(
  transaction: Writing<['entries', 'originals']>,
  name: string,
  custodian: ScopeKey,
) {
  const originals = transaction.objectStore('originals');
  const original = await originals.get(name);
  if (original && !original.custodian) await originals.put({ ...original, custodian }, name);
}

const notHere = (reason: string) => new ShellFailure('MEDIA_NOT_FOUND', reason);

/**
 * The whole text must be one name: with anything before or after it, the match found is shorter
 * than `name` and differs.
 */
function assertCaptureName(name: string) {
  if (captureNamesIn([name])[0] !== name) throw notHere('this is no name of a photo');
}

/**
 * A photo that nobody has in custody yet is refused too.
 */
function assertCustody(custodian: ScopeKey | null, scope: ScopeKey) {
  if (!custodian || !isSameScope(custodian, scope)) throw notHere('it is not in custody of this scope');
}

export interface Camera {
  operations: Sparing<CameraOperations>;
  /** Returns the name under which the page gets the photo. */
  keep(photo: ArrayBuffer): Promise<string>;
  originals(): Promise<string[]>;
  deleteForgotten(): Promise<void>;
}

/** Called for each original that is deleted while the app is running. */
type OnDeleted = (name: string) => Promise<void>;

export function createCamera(storage: DeviceStorage, keys: DeviceKeys, onDeleted: OnDeleted): Camera {
  /** Deletes an original that belongs to the caller. Does nothing if it is already deleted. */
  async function deleteInCustody(
    call: NativeScope & { captureName: string },
    check?: (writing: Writing<['originals', 'media']>) => Promise<void>,
  ) {
    assertCaptureName(call.captureName);
    // `media` belongs to the transaction so that `check` and the deletion see the same state; no
    // other write to these stores can come between them.
    await storage.write(['originals', 'media'], async (writing) => {
      const originals = writing.objectStore('originals');
      const original = await originals.get(call.captureName);
      // Leaves only the callback, so `onDeleted` below is also called for an original that was
      // already gone.
      if (!original) return;
      assertCustody(original.custodian, scopeKeyOf(call));
      await check?.(writing);
      await originals.delete(call.captureName);
    });
    // Reached only when the deletion has lasted, as `write` waits for the end of the transaction.
    await onDeleted(call.captureName);
  }

  return {
    operations: {
      releaseCameraCapture: (call) =>
        deleteInCustody(call, async (writing) => {
          const stored = await writing.objectStore('media').getKey([...scopeKeyOf(call), call.mediaId]);
          // Throwing aborts the whole transaction before the original is deleted.
          if (!stored) throw notHere('the photo is not stored yet, so its original stays');
        }),

      // Without a check, the original goes even if its photo was never stored as media.
      discardPendingCameraCapture: (call) => deleteInCustody(call),

      async readPendingCameraCaptureChunk({ captureName, offset, maxBytes, ...scope }) {
        assertCaptureName(captureName);
        const original = await (await storage.database).get('originals', captureName);
        if (!original) return { exists: false };
        assertCustody(original.custodian, scopeKeyOf(scope));
        // The original is sealed as one piece, so each chunk unseals all of it. The name must be
        // the one that `keep` sealed it with.
        const photo = new Uint8Array(await unseal(await keys.sealing(), original.photo, captureName));
        const chunk = photo.subarray(offset, offset + maxBytes);
        // For 2500 bytes and a `maxBytes` of 1000, the calls return 1000, 2000 and 2500, the last
        // one with `eof`.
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
          // A missing original gives undefined, not null, and so counts as not deleted.
          deleted = original?.custodian === null;
          if (deleted) await store.delete(captureName);
        });
        if (deleted) await onDeleted(captureName);
        return { deleted };
      },
    },

    async keep(photo) {
      const name = `tovalin-camera-${crypto.randomUUID()}.jpg`;
      // Sealing must be finished before the transaction starts: IndexedDB ends a transaction that
      // has no request pending while other work is awaited.
      const sealed = await seal(await keys.sealing(), photo, name);
      // `add` fails if the name exists, where `put` would replace the other photo.
      await storage.write(['originals'], ({ store }) => store.add({ custodian: null, photo: sealed }, name));
      return name;
    },

    originals: async () => (await storage.database).getAllKeys('originals'),

    // For the start of the app only: a photo just taken has no custodian either and would be
    // deleted as well. `onDeleted` isn't called.
    deleteForgotten: () =>
      storage.write(['originals'], async ({ store }) => {
        for await (const original of store) {
          if (!original.value.custodian) await original.delete();
        }
      }),
  };
}
