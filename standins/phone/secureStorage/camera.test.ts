/*
 * Follows camera originals from storing to deletion: unclaimed ones vanish at a restart, claimed
 * ones can be read and discarded by their user, and releasing one requires a stored copy. A photo
 * is claimed by writing a vault entry that contains its name, which the tests do through
 * `transaction`.
 */
import { describe, expect, it } from 'vitest';
import { bytesToBase64 } from '../../../src/text/data/base64';
import { sha256Hex } from '../../../src/text/data/digests';
import { ana, createTestPhone } from './testPhone';

const photo = Uint8Array.of(255, 216, 255, 1, 2, 3);

describe('original photos of the camera', () => {
  it('a photo from the camera is kept after a restart only if an entry in the vault refers to it', async () => {
    const start = createTestPhone();
    const before = start();
    await before.enrol(ana);
    const [forgotten, pending] = [
      await before.camera.storeOriginal(photo.buffer),
      await before.camera.storeOriginal(photo.buffer),
    ];
    // Only this photo is named in an entry. `forgotten` has the same bytes but no reference.
    await before.transaction(ana, ({ put }) => put('pending', JSON.stringify({ captureName: pending })));

    const { camera } = start();
    await camera.deleteUnclaimed();
    expect(await camera.listOriginals()).toEqual([pending]);
    const call = { ...ana, captureName: pending, pendingKey: 'pending' };
    // Reads at most 4 of the 6 bytes, so the whole photo takes two calls.
    const read = (offset: number, captureName = pending) =>
      camera.operations.readPendingCameraCaptureChunk({ ...call, captureName, offset, maxBytes: 4 });
    expect(await read(0)).toEqual({
      exists: true,
      chunkBase64: bytesToBase64(photo.subarray(0, 4)),
      nextOffset: 4,
      eof: false,
    });
    expect(await read(4)).toMatchObject({ nextOffset: 6, eof: true });
    expect(await read(0, forgotten)).toEqual({ exists: false });

    // Discarding for the session applies only to unclaimed photos, so this claimed one stays.
    expect(await camera.operations.discardSessionCameraCapture(call)).toEqual({ deleted: false });
    // Another user must not be able to delete it, even with the right name.
    await expect(
      camera.operations.discardPendingCameraCapture({ ...call, usuarioId: 'bia' }),
    ).rejects.toMatchObject({ code: 'MEDIA_NOT_FOUND' });
    await camera.operations.discardPendingCameraCapture(call);
    // Repeated on purpose: deleting a photo that is already gone must succeed quietly.
    await camera.operations.discardPendingCameraCapture(call);
    expect(await camera.listOriginals()).toEqual([]);
  });

  it('refuses to delete the camera’s original of a photo before a copy has been stored', async () => {
    const { camera, enrol, media, transaction } = createTestPhone()();
    await enrol(ana);
    const captureName = await camera.storeOriginal(photo.buffer);
    await transaction(ana, ({ put }) => put('media', JSON.stringify([captureName])));
    // Extra properties do no harm, so the same object also supplies the scope and media id for
    // staging and committing.
    const release = { ...ana, captureName, mediaId: 'photo-1', referenceKey: 'media' };
    await expect(camera.operations.releaseCameraCapture(release)).rejects.toMatchObject({
      code: 'MEDIA_NOT_FOUND',
    });

    const sha256 = await sha256Hex(photo);
    await media.stageMediaChunk({
      ...release,
      offset: 0,
      chunkBase64: bytesToBase64(photo),
      chunkSha256: sha256,
    });
    await media.commitMedia({ ...release, totalBytes: photo.length, sha256 });
    // The same call as before now succeeds, because the commit has stored the copy.
    await camera.operations.releaseCameraCapture(release);
    expect(await camera.listOriginals()).toEqual([]);
  });
});
