/*
 * Puts a photo through the simulated phone in chunks, commits it, and checks that it comes back
 * whole after a restart while damaged or misplaced parts are refused. A shared helper enrols one
 * user and stages the photo, but leaves the commit to the test. The tests depend on this order:
 * staged chunks are only in memory, so just a committed photo can be read by a restarted phone.
 */
import { describe, expect, it } from 'vitest';
import { base64ToBytes, bytesToBase64 } from '../../../src/text/data/base64';
import { sha256Hex } from '../../../src/text/data/digests';
import { ana, createTestPhone } from './testPhone';

const CHUNK = 524_288;
/**
 * 1,048,577 bytes, so the last chunk is a single byte. The pattern repeats every 251 bytes, which
 * doesn't divide the chunk size: the second chunk begins with the value 200, not 0, so swapped
 * chunks would change the hash.
 */
const photo = Uint8Array.from({ length: CHUNK * 2 + 1 }, (_, index) => index % 251);
const call = { ...ana, mediaId: 'photo-1' };

async function phoneWithStagedPhoto() {
  const start = createTestPhone();
  const phone = start();
  await phone.enrol(ana);
  for (let offset = 0; offset < photo.length; offset += CHUNK) {
    const chunk = photo.subarray(offset, offset + CHUNK);
    const chunkSha256 = await sha256Hex(chunk);
    await phone.media.stageMediaChunk({ ...call, offset, chunkBase64: bytesToBase64(chunk), chunkSha256 });
  }
  const whole = { ...call, totalBytes: photo.length, sha256: await sha256Hex(photo) };
  return { ...phone, start, whole };
}

describe('stored photos', () => {
  it('a stored photo can be read after a restart of the app, but isn’t listed for other users', async () => {
    const { start, media, whole, enrol } = await phoneWithStagedPhoto();
    expect(await media.listMediaIds(ana)).toEqual({ mediaIds: [] });
    await media.commitMedia(whole);
    // The same user needs a grant for the second Portal too. Otherwise listing there would be
    // refused instead of returning an empty list.
    await enrol({ ...ana, empresaId: 'ipe' });

    const restarted = start().media;
    const parts: BlobPart[] = [];
    let next = { nextOffset: 0, eof: false };
    while (!next.eof) {
      // 300,000 doesn't divide the size of the stored pieces, so the second read, from 300,000 to
      // 600,000, crosses the border at 524,288.
      const chunk = await restarted.readMediaChunk({ ...call, offset: next.nextOffset, maxBytes: 300_000 });
      parts.push(base64ToBytes(chunk.chunkBase64));
      next = chunk;
    }
    expect(await sha256Hex(await new Blob(parts).arrayBuffer())).toBe(whole.sha256);
    expect(await restarted.listMediaIds({ ...ana, empresaId: 'ipe' })).toEqual({ mediaIds: [] });
    await expect(restarted.listMediaIds({ ...ana, usuarioId: 'bia' })).rejects.toMatchObject({
      code: 'OFFLINE_AUTHORIZATION_UNAVAILABLE',
    });
  });

  it('refuses to store a photo with a damaged, misplaced or surplus part', async () => {
    const { media, whole } = await phoneWithStagedPhoto();
    const chunk = {
      ...call,
      chunkBase64: bytesToBase64(photo.subarray(0, 9)),
      chunkSha256: await sha256Hex(photo.subarray(0, 9)),
    };
    const code = 'MEDIA_INTEGRITY_MISMATCH';
    await expect(media.stageMediaChunk({ ...chunk, offset: 0 })).rejects.toMatchObject({ code });
    await expect(
      media.stageMediaChunk({ ...chunk, offset: photo.length, chunkSha256: whole.sha256 }),
    ).rejects.toMatchObject({ code });
    // Nine more bytes with a correct offset and hash are accepted here. Only the commit can notice
    // them, as it finds 1,048,586 bytes instead of 1,048,577.
    await media.stageMediaChunk({ ...chunk, offset: photo.length });
    await expect(media.commitMedia(whole)).rejects.toMatchObject({ code });
  });
});
