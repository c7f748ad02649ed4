/*
 * Measures after how many seconds stalled requests are aborted, and checks what callers and
 * activity listeners are told. Fake timers also replace the clock, so hours pass at once and the
 * results are exact. Requests go through the real wrapper to a fake transport: either an adapter
 * function that calls the progress callbacks itself, or axios's own fetch adapter on top of a
 * stubbed `fetch`. Timers and listeners are shared by the whole module under test, so requests
 * that overlap can affect each other.
 */
import { AxiosHeaders, type AxiosResponse, type InternalAxiosRequestConfig, isCancel } from 'axios';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { isTimeoutError } from './errors';
import { onServerActivity, withStallTimeout } from './stallTimeout';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const MEGABYTE = 1024 ** 2;

function formOf(bytes: number): FormData {
  const form = new FormData();
  form.append('arquivo', new Blob([new Uint8Array(bytes)]));
  return form;
}

const requestOf = (asked: object) =>
  ({ url: 'http://localhost/a', headers: new AxiosHeaders(), ...asked }) as InternalAxiosRequestConfig;

/** Connection on which bytes move every twenty seconds, and none after `seconds`. */
const connectionFor = (seconds: number) => (request: InternalAxiosRequestConfig) =>
  new Promise<never>((_, reject) => {
    // This isn't an axios timeout error. The wrapper has to turn it into one, because its own
    // signal is aborted and the caller's isn't.
    request.signal?.addEventListener?.('abort', () => reject(new DOMException('', 'AbortError')));
    const tell = request.method === 'get' ? request.onDownloadProgress : request.onUploadProgress;
    // With 0 seconds no event is scheduled, so the timeout counts from the start of the request.
    for (let at = 20; at <= seconds; at += 20) setTimeout(() => tell?.({} as never), at * 1000);
  });

/** Returns after how many seconds the request is aborted. */
async function secondsUntilAbort(transport: InternalAxiosRequestConfig['adapter'], asked: object) {
  const start = Date.now();
  // The handler is attached before the timers run, as the rejection would otherwise be unhandled
  // when it occurs.
  const end = withStallTimeout(transport)(requestOf(asked)).catch((failure: unknown) => {
    expect(isTimeoutError(failure)).toBe(true);
    return (Date.now() - start) / 1000;
  });
  await vi.runAllTimersAsync();
  return end;
}

// The expected time is the last progress plus the timeout: 600 + 60 = 660 for a list, 1200 + 300 =
// 1500 for a form, and 600 + 30 = 630 where the request brings its own `stallTimeout`. The batch
// request gets its 300 seconds from its address alone, as its body is a plain string.
test.each([
  ['a save', { method: 'post', data: '{}' }, 0, 60],
  ['a list', { method: 'get' }, 0, 60],
  ['a file that the server creates', { method: 'get', responseType: 'blob' }, 0, 300],
  ['a list that was loading for 600 seconds', { method: 'get' }, 600, 660],
  ['an upload that made progress for 1200 seconds', { method: 'post', data: formOf(1) }, 1200, 1500],
  [
    'an import that the server checks',
    { method: 'post', data: formOf(1), url: '/alvos/importacao/preview' },
    0,
    300,
  ],
  ['cancelling many executions', { method: 'post', data: '{}', url: '/execucoes/cancelar-em-lote' }, 0, 300],
  ['a work package that was loading for 600 seconds', { method: 'get', stallTimeout: 30_000 }, 600, 630],
  ['a workbook that the server creates', { method: 'post', responseType: 'arraybuffer' }, 0, 300],
])('aborts a stalled request $3 seconds after its start: %s', async (_what, asked, alive, givenUpAfter) => {
  expect(await secondsUntilAbort(connectionFor(alive), asked)).toBe(givenUpAfter);
});

test('progress of a request extends the timeout of requests sent after it, but not of those sent before', async () => {
  // `map` starts the requests in this order without waiting. The second one last moves at 100
  // seconds, which restarts its own timer and the third one's, so both end at 100 + 60 = 160. The
  // first has ended at 60.
  const lines = [0, 100, 0].map((alive) => secondsUntilAbort(connectionFor(alive), { method: 'get' }));
  expect(await Promise.all(lines)).toEqual([60, 160, 160]);
});

// The allowance is 5 bytes per millisecond on top of the usual timeout. Half a megabyte takes
// 524,288 / 5 ms, about 105 seconds, plus 60 makes 165. The string takes about 210 + 60 = 270, and
// the large file about 8,389 + 300 seconds, as it is a form.
test.each([
  ['a large file', formOf(40 * MEGABYTE), 120 * 60],
  ['a part of a photo', new ArrayBuffer(MEGABYTE / 2), 160],
  ['a finished form', '-'.repeat(MEGABYTE), 260],
])('without upload progress events, larger uploads get a longer timeout: %s', async (_, data, least) => {
  const dead = ({ signal }: Request) =>
    new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  vi.stubGlobal('fetch', dead);
  expect(await secondsUntilAbort('fetch', { method: 'post', data })).toBeGreaterThan(least);
});

test('aborts a streamed response only after it has stalled, even if a large upload preceded it', async () => {
  const progress = async ({ signal }: Request) =>
    new Response(
      new ReadableStream({
        start(controller) {
          // Makes the pending `read` fail when the request is aborted. The loop below ends through
          // its `catch`, which returns the elapsed time.
          signal.addEventListener('abort', () => controller.error(signal.reason));
          for (let at = 50; at <= 1000; at += 50) {
            setTimeout(() => controller.enqueue(new Uint8Array(1)), at * 1000);
          }
        },
      }),
    );
  vi.stubGlobal('fetch', progress);
  const asked = requestOf({ method: 'post', data: formOf(10 * MEGABYTE), responseType: 'stream' });
  const start = Date.now();
  const { data } = await withStallTimeout('fetch')(asked);
  const reader = data.getReader();
  let lines = 0;
  const end = (async () => {
    for (; !(await reader.read()).done; ) lines += 1;
  })().catch(() => (Date.now() - start) / 1000);
  await vi.runAllTimersAsync();
  // The last chunk arrives at 1000 seconds, and a form may stall for 300. The upload allowance of
  // about 2,097 seconds must be dropped once the response starts; otherwise the abort would come
  // that much later.
  expect(await end).toBe(1300);
  expect(lines).toBe(20);
});

test('reports a request that its caller has cancelled as cancelled, not as timed out', async () => {
  const caller = new AbortController();
  vi.stubGlobal(
    'fetch',
    ({ signal }: Request) =>
      new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
  );
  const request = withStallTimeout('fetch')(requestOf({ method: 'get', signal: caller.signal }));
  const failure = request.catch((reason: unknown) => reason);
  await vi.advanceTimersByTimeAsync(1000);
  // The wrapper passes this abort on to its own signal, so both are aborted. That is how it tells
  // a cancelled request from a stalled one, and it rethrows the failure as it is.
  caller.abort();
  expect(isCancel(await failure)).toBe(true);
});

test.each([
  ['a save', { method: 'put', data: '{}' }, true],
  ['a download', { method: 'get', responseType: 'blob' }, true],
  ['a request for a list', { method: 'get' }, false],
])('the response to %s is reported as server activity: $2', async (_what, asked, isTold) => {
  const hear = vi.fn();
  const stop = onServerActivity(hear);
  // The transport reports no progress, so any call comes from the notification after the response.
  await withStallTimeout(async () => ({ status: 204 }) as AxiosResponse)(requestOf(asked));
  stop();
  expect(hear.mock.calls.length > 0).toBe(isTold);
});

test('reports server activity as long as an upload makes progress', () => {
  const hear = vi.fn();
  onTestFinished(onServerActivity(hear));
  const send = async ({ onUploadProgress }: InternalAxiosRequestConfig): Promise<AxiosResponse> => {
    for (const loaded of [1, 2, 3]) onUploadProgress?.({ upload: true, loaded, total: 3 } as never);
    // Never resolves, so the response can't add a call of its own.
    return new Promise(() => {});
  };
  void withStallTimeout(send)(requestOf({ method: 'post', data: formOf(3) }));
  // Two calls for three events: the one with `loaded` equal to `total` is skipped, as sent bytes
  // may not have reached the server yet.
  expect(hear.mock.calls).toEqual([[true], [true]]);
});
