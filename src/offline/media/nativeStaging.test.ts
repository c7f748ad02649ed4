/*
 * Copies a photo of three chunks into a test phone's media store and checks what arrives there.
 * Where a failure is needed, a test spreads the phone's media object and replaces single calls, so
 * that the other calls still reach the same store.
 */
import { expect, test, vi } from 'vitest';
import { ana, createTestPhone } from '../../../standins/phone/secureStorage/testPhone';
import { base64ToBytes } from '../../text/data/base64';
import { stageNativeMedia } from './nativeStaging';

/**
 * Two full chunks of 524,288 bytes and one more byte. As 524,288 isn't a multiple of 251, the
 * chunks start with different bytes, so chunks in the wrong order would be noticed.
 */
const photo = Uint8Array.from({ length: 1_048_577 }, (_, index) => index % 251);
const item = { mediaId: 'photo-1', bytes: photo };

async function startPhone() {
  const phone = createTestPhone()();
  await phone.enrol(ana);
  const sent = vi.spyOn(phone.media, 'stageMediaChunk');
  return { media: phone.media, sent };
}

test('passes a photo completely to the phone’s storage, in chunks', async () => {
  const { media, sent } = await startPhone();
  const staged = await stageNativeMedia(media, ana, { ...item, previewBytes: photo.subarray(0, 9) });
  expect(sent.mock.calls.map(([{ offset }]) => offset)).toEqual([0, 524_288, 1_048_576]);
  expect(staged).toMatchObject({ size: photo.length, hasPreview: true });

  const whole = { ...ana, mediaId: item.mediaId, offset: 0, maxBytes: photo.length };
  const { chunkBase64, chunkSha256 } = await media.readMediaChunk(whole);
  expect(chunkSha256).toBe(staged.sha256);
  expect(Buffer.compare(base64ToBytes(chunkBase64), photo)).toBe(0);
});

test('stores a photo without its preview if the preview is too large', async () => {
  const { media } = await startPhone();
  const previewBytes = photo.subarray(0, 600_000);
  expect(await stageNativeMedia(media, ana, { ...item, previewBytes })).toMatchObject({ hasPreview: false });
});

test('reports an error if the phone has stored a photo only in part, and can then store it again', async () => {
  const { media } = await startPhone();
  const forgetful: typeof media = {
    ...media,
    // Reports 524,287 bytes after the first chunk instead of 524,288, which ends the copy. The
    // chunk is then discarded, so the second attempt can start again at offset 0.
    stageMediaChunk: async (call) => ({ writtenBytes: (await media.stageMediaChunk(call)).writtenBytes - 1 }),
  };
  const code = 'MEDIA_INTEGRITY_MISMATCH';
  await expect(stageNativeMedia(forgetful, ana, item)).rejects.toMatchObject({ code });
  expect(await stageNativeMedia(media, ana, item)).toMatchObject({ size: photo.length });
});

test('if a photo can’t be stored, reports the cause, not a later error during the cleanup', async () => {
  const { media } = await startPhone();
  const closing: typeof media = {
    ...media,
    commitMedia: () => Promise.reject(new Error('OFFLINE_CONTEXT_CHANGED')),
    // The cleanup runs after the failed commit. Its own rejection is swallowed, so the caller gets
    // the commit's error.
    discardMediaStaging: () => Promise.reject(new Error('OFFLINE_AUTHORIZATION_UNAVAILABLE')),
  };
  await expect(stageNativeMedia(closing, ana, item)).rejects.toThrow('OFFLINE_CONTEXT_CHANGED');
});
