/*
 * Commits an entry that names one of two photos, leaves a second transaction open, then kills the
 * simulated phone and checks what the reopened one still has. Afterwards the surviving photo
 * becomes media, in steps whose order matters: it is staged first, and only then is the capture
 * released.
 */
import { expect, test } from 'vitest';
import { MemoryPhone } from '../../../standins/phone/memory/memoryPhone';
import { sha256Hex } from '../../text/data/digests';
import { stageNativeMedia } from '../media/nativeStaging';

const ana = { serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia' };
const photo = Uint8Array.from({ length: 600_000 }, (_, index) => index % 251);

async function commit(phone: MemoryPhone, key: string, json: string) {
  await phone.unlock(ana);
  const { transactionId } = await phone.beginTransaction(ana);
  await phone.putEntry({ transactionId, key, json });
  await phone.commitTransaction({ transactionId });
}

test('after the app was killed, the simulated phone still has all committed entries and their photos', async () => {
  const killed = new MemoryPhone();
  killed.grants.add('ana@sabia');
  // Only the first name goes into a committed entry. No entry names the second, so the reopened
  // phone reports that photo as missing.
  const [captureName, forgotten] = [killed.takePhoto(photo), killed.takePhoto(photo)];
  await commit(killed, 'pending', JSON.stringify({ captureName }));
  const { transactionId } = await killed.beginTransaction(ana);
  // Stays uncommitted: if this write outlived the kill, the entry would be `null` and no longer
  // name the photo.
  await killed.putEntry({ transactionId, key: 'pending', json: 'null' });

  const phone = killed.killAndReopen();
  await expect(phone.commitTransaction({ transactionId })).rejects.toThrow('OFFLINE_TRANSACTION_CLOSED');
  expect(phone.entries.get('ana@sabia/pending')).toContain(captureName);
  const capture = { ...ana, captureName, pendingKey: 'pending', offset: 0, maxBytes: photo.length };
  expect(await phone.readPendingCameraCaptureChunk(capture)).toMatchObject({ exists: true, eof: true });
  expect(await phone.readPendingCameraCaptureChunk({ ...capture, captureName: forgotten })).toMatchObject({
    exists: false,
  });

  const release = { ...capture, mediaId: 'photo', referenceKey: 'media' };
  // A release before staging must fail, or the capture would be gone before its media exists.
  await expect(phone.releaseCameraCapture(release)).rejects.toThrow('MEDIA_NOT_FOUND');
  await stageNativeMedia(phone, ana, { mediaId: 'photo', bytes: photo });
  await phone.releaseCameraCapture(release);
  expect(phone.disk.captures.size).toBe(0);
  expect(await phone.readMediaChunk({ ...release, maxBytes: photo.length })).toMatchObject({
    chunkSha256: await sha256Hex(photo),
    eof: true,
  });
});
