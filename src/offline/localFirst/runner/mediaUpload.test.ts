/*
 * Runs uploadOfflineMedia against an in-memory phone and server, and compares the outcome and the
 * offsets of the sent chunks with those expected. Each call of the helper starts a new server
 * session, but the chunk size limit is module state in the uploader and outlives the call. The
 * uploads of the last test therefore build on each other, and their order matters.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { expect, test, vi } from 'vitest';
import { type DbFirstRequest, type UploadSession, uploadSession } from '../../../form/records/uploadRecords';
import { bytesToBase64 } from '../../../text/data/base64';
import { parse } from '../../../text/data/schema';
import { uploadOfflineMedia } from './mediaUpload';

const FILE = new Uint8Array(3000);

/** Uploads a file to a session in the state `held`. Returns the outcome and the offset of each chunk that was sent. */
async function upload(
  held: Partial<UploadSession>,
  takeChunk: (offset: number, session: Partial<UploadSession>) => Partial<UploadSession>,
  file = FILE,
) {
  const request = {
    original_package: { binding: {}, media_items: [{ media_id: 'first', size: file.length }] },
  } as unknown as DbFirstRequest;
  // A chunk size of 100 is below the uploader's minimum of 1024 bytes, so the 3000 bytes go out at
  // offsets 0, 1024 and 2048.
  const session: Partial<UploadSession> = { session_id: 's', received_bytes: 0, chunk_size: 100, ...held };
  const offsets: number[] = [];
  const phone = {
    readMediaChunk: async ({ offset, maxBytes }: { offset: number; maxBytes: number }) => ({
      chunkBase64: bytesToBase64(file.subarray(offset, offset + maxBytes)),
    }),
  };
  const uploads = {
    initSession: async () => parse(uploadSession, session),
    getSession: async () => parse(uploadSession, session),
    putChunk: async (_execution: string, _session: string, offset: number) => {
      offsets.push(offset);
      // Turns an endless retry loop into a failed expectation instead of a test that hangs.
      if (offsets.length > 20) throw new Error('This has no end.');
      const told = takeChunk(offset, session);
      // Keeps the reported state, because getSession must return it after an offset conflict.
      Object.assign(session, told);
      return parse(uploadSession, told);
    },
  };
  const deps = { phone, uploads } as unknown as Parameters<typeof uploadOfflineMedia>[0]['deps'];
  // 'sent' only means that the promise resolved, even if no chunk went out.
  const code = await uploadOfflineMedia({ request, grant: '', deps, assertOnline: () => {} }).then(
    () => 'sent',
    (failure: Error) => failure.message,
  );
  return [code, ...offsets];
}

const take = (offset: number) => ({ received_bytes: Math.min(offset + 1024, FILE.length) });

/** The server's response if a chunk doesn't start where the last one ended. */
function conflict(): never {
  const response = {
    status: 409,
    headers: {},
    data: { error: { code: 'MEDIA_CHUNK_OFFSET_CONFLICT' } },
  } as AxiosResponse;
  throw new AxiosError('409', undefined, undefined, null, response);
}

test('resumes an interrupted upload where the server says that it stopped', async () => {
  expect(await upload({}, take)).toEqual(['sent', 0, 1024, 2048]);
  // Without a reported offset, the uploader counts on from the bytes it has just sent.
  const saysNothing = () => ({});
  expect(await upload({}, saysNothing)).toEqual(['sent', 0, 1024, 2048]);
  expect(await upload({ received_bytes: 2000 }, take)).toEqual(['sent', 2000]);
  const wasFurther = (offset: number, session: Partial<UploadSession>) => {
    if (offset > 0) return take(offset);
    // Set before the conflict is thrown, so that the uploader reads 2500 from getSession and
    // continues there.
    session.received_bytes = 2500;
    return conflict();
  };
  expect(await upload({}, wasFurther)).toEqual(['sent', 0, 2500]);
  expect(await upload({ status: 'COMMITTED' }, take)).toEqual(['sent']);
  expect(await upload({ status: 'EXECUTION_TERMINAL' }, take)).toEqual(['sent']);
});

test('stops an upload if the server reports no progress', async () => {
  expect(await upload({}, () => ({ received_bytes: 0 }))).toEqual(['MEDIA_UPLOAD_STALLED', 0, 0, 0, 0, 0]);
  expect(await upload({}, conflict)).toEqual(['MEDIA_UPLOAD_STALLED', 0, 0, 0, 0, 0]);
});

test('uploads smaller chunks after a lost connection, and larger ones when the connection is fast again', async () => {
  // Upload speed is measured with performance.now, so only this clock is faked.
  vi.useFakeTimers({ toFake: ['performance'] });
  const photo = new Uint8Array(400_000);
  const session = { chunk_size: 524_288 };
  const loseConnection = () => {
    throw new AxiosError('Network Error', AxiosError.ERR_NETWORK);
  };
  const takeSlowly = () => {
    vi.advanceTimersByTime(2000);
    return {};
  };
  expect(await upload(session, loseConnection, photo)).toEqual(['Network Error', 0]);
  // The loss halved the limit from 524,288 to 262,144. At 131,072 bytes per second, the limit
  // isn't doubled.
  expect(await upload(session, takeSlowly, photo)).toEqual(['sent', 0, 262_144]);
  await upload(session, loseConnection, photo);
  expect(await upload(session, takeSlowly, photo)).toEqual(['sent', 0, 131_072, 262_144, 393_216]);
  // More losses than needed: the limit stops falling at 32,768.
  for (let losses = 0; losses < 9; losses += 1) await upload(session, loseConnection, photo);
  // The clock stands still, so each chunk counts as infinitely fast and doubles the limit: 32,768,
  // 65,536, 131,072, then 262,144. It ends at 524,288, and the next upload needs one chunk.
  expect(await upload(session, () => ({}), photo)).toEqual(['sent', 0, 32_768, 98_304, 229_376]);
  expect(await upload(session, () => ({}), photo)).toEqual(['sent', 0]);
});
