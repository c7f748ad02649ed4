/*
 * Fills each store of a simulated phone through the normal operations, then reads the raw database
 * and searches it for the plain content. Photo, preview and answer share one phrase, so a single
 * search covers all three; the grant is searched for separately.
 */
import { expect, it } from 'vitest';
import { bytesToBase64 } from '../../../src/text/data/base64';
import { sha256Hex } from '../../../src/text/data/digests';
import { ana, createTestPhone } from './testPhone';

/** All text that can be read in a stored value without decrypting it. */
async function readableIn(value: unknown): Promise<string> {
  // A blob's content isn't among its properties, so it has to be read explicitly.
  if (value instanceof Blob) return value.text();
  if (value instanceof ArrayBuffer) return new TextDecoder().decode(value);
  if (typeof value !== 'object' || value === null) return String(value);
  // Descends into arrays and objects, so nested values such as the pieces of a file are searched
  // as well.
  return (await Promise.all(Object.values(value).map(readableIn))).join(' ');
}

it('stores answers, photos and the offline grant only in encrypted form', async () => {
  const phone = createTestPhone()();
  await phone.enrol(ana);
  const { grant } = await phone.vault.unlock(ana);
  const photo = new TextEncoder().encode('the broken lock');
  const call = { ...ana, mediaId: 'photo-1' };
  const chunk = { chunkBase64: bytesToBase64(photo), chunkSha256: await sha256Hex(photo) };
  await phone.transaction(ana, ({ put }) => put('answer', '"the broken lock"'));
  await phone.media.stageMediaChunk({ ...call, ...chunk, offset: 0 });
  await phone.media.commitMedia({
    ...call,
    totalBytes: photo.length,
    sha256: chunk.chunkSha256,
    previewBase64: chunk.chunkBase64,
  });
  await phone.camera.storeOriginal(photo.buffer);

  const { database } = phone.storage;
  const stores = [...(await database).objectStoreNames];
  const contents = await Promise.all(stores.map(async (store) => (await database).getAll(store)));
  // No store may be empty, including one added later. Otherwise the search below would pass
  // without having examined anything there.
  expect(contents.map((values) => values.length > 0)).toEqual(stores.map(() => true));
  const disk = await readableIn(contents);
  expect(disk).not.toContain('the broken lock');
  expect(disk).not.toContain(grant);
});
