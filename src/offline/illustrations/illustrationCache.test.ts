/*
 * Runs `IllustrationCache` against a test phone and a `download` function that the tests control
 * through `failure` and `responseOverrides`. Each test starts with a new phone and cache. The
 * helpers `prepare`, `isReady` and `read` derive the binding from an execution id and a form, so a
 * test names only what it varies. The tests then compare the number of downloads with the images
 * on the phone's disk and with the reported readiness.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { beforeEach, expect, test } from 'vitest';
import { CodedError } from '../../text/data/codedErrors';
import { sha256Hex } from '../../text/data/digests';
import { bindingOf, formOf, identity, openPhone, sampleQuestions, uuid } from '../localFirst/testWork';
import type { IllustrationResponse } from '../transports/mediaTransports';
import type { nativeMediaBridge } from '../vault/nativeMediaBridge';
import { IllustrationCache } from './illustrationCache';

const showing = (question: typeof sampleQuestions.text, imagem_ilustrativa_caminho: string) => ({
  ...question,
  imagem_ilustrativa_caminho,
});
/**
 * Larger than one chunk of 524,288 bytes, so that each complete read takes two chunks, the second
 * with 75,712 bytes.
 */
const picture = new Uint8Array(600_000).fill(7);
/** Two of the questions show the same picture. */
const form = formOf(
  showing(sampleQuestions.text, 'shelf.jpg'),
  showing(sampleQuestions.number, 'shelf.jpg'),
  sampleQuestions.date,
);
const [first, second] = [uuid(100), uuid(101)];

let phone: Awaited<ReturnType<typeof openPhone>>['phone'];
let cache: IllustrationCache;
let downloads: number;
/** Overrides members of the server's next responses. */
let responseOverrides: Partial<IllustrationResponse>;
let failure: Error | null;

beforeEach(async () => {
  const opened = await openPhone();
  phone = opened.phone;
  downloads = 0;
  responseOverrides = {};
  failure = null;
  cache = new IllustrationCache({
    vaultSession: () => opened.vaultSession,
    phone: phone as Partial<typeof nativeMediaBridge> as typeof nativeMediaBridge,
    async download({ snapshotDigest }, _, referenceDigest) {
      // Counted before a failure is thrown, so refused downloads count too.
      downloads += 1;
      if (failure) throw failure;
      // The digest is that of the whole picture. Overriding only `bytes` therefore gives a
      // response whose content and digest disagree.
      const sha256 = await sha256Hex(picture);
      const response = {
        bytes: picture,
        mime: 'image/jpeg',
        contract: '1',
        snapshotDigest,
        referenceDigest,
        sha256,
      };
      return { ...response, ...responseOverrides };
    },
  });
});

const prepare = async (id = first, snapshot = form) =>
  cache.prepare(identity, await bindingOf(id, snapshot), snapshot);
const isReady = async (id = first, snapshot = form) =>
  cache.ready(identity, await bindingOf(id, snapshot), snapshot);
const read = async (questionId: string) =>
  cache.read(identity, await bindingOf(first, form), form, questionId);

function refusal(status: number, code: string): AxiosError {
  // The code sits under `error` in the body, where the cache looks for it first.
  const response = { status, data: { error: { code } } } as AxiosResponse;
  return new AxiosError('refused', undefined, undefined, null, response);
}

test('downloads an image only once for all questions and executions that show it', async () => {
  // Both run in the same vault session, which is what lets the second join the download of the
  // first.
  await Promise.all([prepare(first), prepare(second)]);
  expect([downloads, phone.disk.media.size]).toEqual([1, 1]);
  const shown = await read(sampleQuestions.number.id);
  expect(await sha256Hex(shown.bytes ?? new Uint8Array())).toBe(await sha256Hex(picture));
  const { snapshotDigest } = await bindingOf(first, form);
  // The third execution was never prepared. It has no manifest, so it isn't ready although its
  // image is on the phone.
  const digests = { [first]: snapshotDigest, [second]: snapshotDigest, [uuid(102)]: snapshotDigest };
  expect(await cache.getReadinessByExecution(identity, digests)).toEqual({
    [first]: true,
    [second]: true,
    [uuid(102)]: false,
  });
});

test('a form that has lost an image isn’t ready for offline use until the image was downloaded again', async () => {
  await prepare();
  // Only the bytes are lost: the vault still has the image's record and the manifest.
  phone.disk.media.clear();
  await expect(read(sampleQuestions.text.id)).rejects.toThrow('MEDIA_NOT_FOUND');
  expect(await isReady()).toBe(false);
  await prepare();
  expect([downloads, await isReady()]).toEqual([2, true]);
});

test('shows an image again without a download after the phone has failed to read it once', async () => {
  await prepare();
  phone.beforeOperation = (operation) => {
    if (operation === 'readMediaChunk') throw new CodedError('MEDIA_DECRYPT_FAILED');
  };
  await expect(read(sampleQuestions.text.id)).rejects.toThrow('MEDIA_DECRYPT_FAILED');
  expect(await isReady()).toBe(false);
  // The bytes were intact all along, so the next read succeeds and marks the record as READY
  // again.
  phone.beforeOperation = () => {};
  expect(await read(sampleQuestions.text.id)).toMatchObject({ mime: 'image/jpeg' });
  expect([downloads, await isReady()]).toEqual([1, true]);
});

test('a form can be used offline without an image missing on the server, unless the phone had it before', async () => {
  // No record of the image exists yet, so this refusal is noted in the manifest as a missing
  // image.
  failure = refusal(404, 'QUESTION_IMAGE_FILE_NOT_FOUND');
  await prepare();
  expect(await isReady()).toBe(true);
  expect(await read(sampleQuestions.text.id)).toMatchObject({ bytes: null, missing: true });

  failure = null;
  // This download succeeds and leaves a record. From then on, the same 404 is an error, even with
  // the bytes gone.
  await prepare(second);
  phone.disk.media.clear();
  failure = refusal(404, 'QUESTION_IMAGE_FILE_NOT_FOUND');
  await expect(prepare(second)).rejects.toThrow('ILLUSTRATION_DOWNLOAD_FAILED');
});

test.each<[string, Partial<IllustrationResponse>]>([
  ['it belongs to another form', { snapshotDigest: '0'.repeat(64) }],
  ['it belongs to another question', { referenceDigest: '0'.repeat(64) }],
  ['its content was damaged', { bytes: picture.slice(1) }],
  ['it is an HTML page', { mime: 'text/html' }],
])('refuses to store a wrong or damaged image from the server: %s', async (_, fault) => {
  responseOverrides = fault;
  await expect(prepare()).rejects.toThrow('ILLUSTRATION_DOWNLOAD_INVALID');
  // The response is checked before anything is stored, and a failed preparation writes no
  // manifest.
  expect([phone.disk.media.size, await isReady()]).toEqual([0, false]);
});

test('a form without images is ready for offline use without any download', async () => {
  // Any download would fail, and it would show in `downloads`.
  failure = refusal(503, 'UNAVAILABLE');
  const plain = formOf(sampleQuestions.text);
  // Asked before any preparation: without images, no manifest is needed.
  expect(await isReady(first, plain)).toBe(true);
  await prepare(first, plain);
  expect(downloads).toBe(0);
});
