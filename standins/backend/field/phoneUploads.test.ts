/*
 * Runs the chunked photo upload against a test server, from opening a session to the last chunk.
 * Both tests begin with startUpload, which opens a session for one photo and returns a function
 * that sends parts of it. The first loses a response and resumes; the second sends parts that fail
 * the check of a chunk or of the whole file.
 */
import { expect, it } from 'vitest';
import { buildPhotoItem, getQuestionByTitle, TestWorker } from './testWorker';

/**
 * More than one chunk and less than two: with a chunk_size of 524,288, the second part has 375,712
 * bytes.
 */
const PHOTO = Buffer.alloc(900_000, 'photo');

async function startUpload() {
  const worker = await TestWorker.start();
  const { item, form } = await worker.ready('Produtos próximos do vencimento');
  const photo = buildPhotoItem(getQuestionByTitle(form, 'Foto da etiqueta').id, PHOTO);
  const { data: session } = await worker.openUpload(item.id, photo);
  const send = (offset: number, bytes: Buffer, digest?: string) =>
    worker.sendChunk(item.id, session.session_id, offset, bytes, digest);
  return { worker, id: item.id, photo, session, send };
}

it('a phone can resume an interrupted photo upload at the first part that is missing', async () => {
  const { worker, id, photo, session, send } = await startUpload();
  const { chunk_size } = session;
  expect(session).toMatchObject({ status: 'RECEIVING', upload_needed: true, received_bytes: 0 });
  const pattern = 'PUT /execucoes/*/midias-offline/sessoes/*/chunks';
  // Only the response is lost. The server has stored the chunk, which is why sending it again at
  // offset 0 is a conflict below.
  worker.server.backend.interference.loseResponse(pattern);
  await expect(send(0, PHOTO.subarray(0, chunk_size))).rejects.toThrow();

  const conflict = { status: 409, code: 'MEDIA_CHUNK_OFFSET_CONFLICT' };
  expect(await send(0, PHOTO.subarray(0, chunk_size))).toMatchObject(conflict);
  // Opening the same file again finds the same session, and received_bytes tells the phone where
  // to go on.
  const { data: resumed } = await worker.openUpload(id, photo);
  expect(resumed).toMatchObject({ session_id: session.session_id, received_bytes: chunk_size });
  const { data: done } = await send(chunk_size, PHOTO.subarray(chunk_size));
  expect(done).toMatchObject({ status: 'STAGED', upload_needed: false, received_bytes: PHOTO.length });
});

it('refuses a damaged part of a photo, and discards all parts if the whole file doesn’t match its checksum', async () => {
  const { worker, id, session, send } = await startUpload();
  const path = `GET /execucoes/${id}/midias-offline/sessoes/${session.session_id}` as const;
  const received = async () => (await worker.call<typeof session>(path)).data.received_bytes;
  // A digest of the right form that doesn't belong to these bytes: the chunk is refused and
  // nothing is added.
  expect(await send(0, PHOTO.subarray(0, 1000), 'a'.repeat(64))).toMatchObject({ status: 400 });
  expect(await received()).toBe(0);
  // Same length but other content, so each part passes its own check and only the digest of the
  // whole file fails.
  const other = Buffer.alloc(PHOTO.length, 'other');
  await send(0, other.subarray(0, 1000));
  expect(await received()).toBe(1000);
  expect(await send(1000, other.subarray(1000))).toMatchObject({ status: 400 });
  expect(await received()).toBe(0);
});
