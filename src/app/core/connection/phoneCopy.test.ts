/*
 * Runs `fetchOrReadPhoneCopy` inside a real query client on fake timers, and compares what the
 * cache holds after each second with what a screen should show. The module remembers between calls
 * whether the last response was late, so it is imported afresh before each test.
 */
import { QueryClient } from '@tanstack/react-query';
import { AxiosError, type AxiosResponse, CanceledError } from 'axios';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const queryKey = ['list'];
const refused = new AxiosError('403', undefined, undefined, undefined, {
  status: 403,
  data: {},
} as AxiosResponse);
const lost = new AxiosError('timeout', AxiosError.ETIMEDOUT);
const replaced = new CanceledError('another session');

let fetchOrReadCopy: typeof import('./phoneCopy').fetchOrReadPhoneCopy;

beforeEach(async () => {
  vi.useFakeTimers();
  vi.resetModules();
  ({ fetchOrReadPhoneCopy: fetchOrReadCopy } = await import('./phoneCopy'));
});
afterEach(() => vi.useRealTimers());

/** Returns what the query cache holds after each second, with a server that responds after `seconds`. */
async function readDataEachSecond(client: QueryClient, seconds: number, response: () => Promise<string>) {
  const fetchResponse = async () => {
    // Ends 10 ms early, so that a response after 4 seconds arrives at 3990 ms and is seen by the
    // check at 4000 ms.
    await new Promise((resolve) => setTimeout(resolve, seconds * 1000 - 10));
    return response();
  };
  const query = {
    queryKey,
    queryFn: () => fetchOrReadCopy({ client, queryKey }, fetchResponse, async () => 'copy'),
  };
  // Failures are swallowed, as only the cached data matters here. With `staleTime` 0, data put in
  // beforehand doesn't prevent the request.
  const reading = client.fetchQuery({ ...query, retry: false, staleTime: 0 }).catch(() => {});
  const shown: unknown[] = [];
  for (let second = 1; second <= seconds; second += 1) {
    await vi.advanceTimersByTimeAsync(1000);
    shown.push(client.getQueryData(queryKey));
  }
  await reading;
  return shown;
}

/**
 * The copy appears after 5000 ms, so the first four checks find nothing.
 */
const NOTHING = Array(4).fill(undefined);

test.each([
  ['a response after 4 seconds', 4, async () => 'response', [...NOTHING.slice(1), 'response']],
  ['a response after 8 seconds', 8, async () => 'response', [...NOTHING, 'copy', 'copy', 'copy', 'response']],
  ['no response', 6, () => Promise.reject(lost), [...NOTHING, 'copy', 'copy']],
  ['a refusal after 6 seconds', 6, () => Promise.reject(refused), [...NOTHING, 'copy', undefined]],
  [
    'a request that was cancelled, as the session has changed',
    6,
    () => Promise.reject(replaced),
    [...NOTHING, 'copy', 'copy'],
  ],
])('shows the phone’s copy of data if the server is slow: %s', async (_what, seconds, response, shown) => {
  expect(await readDataEachSecond(new QueryClient(), seconds, response)).toEqual(shown);
});

test('while the server is slow, keeps data that is already on screen instead of the phone’s copy', async () => {
  const client = new QueryClient();
  client.setQueryData(queryKey, 'before');
  expect(await readDataEachSecond(client, 6, async () => 'response')).toEqual([
    ...Array(5).fill('before'),
    'response',
  ]);

  // The lost request leaves the server marked as slow, so the next copy appears after one second
  // instead of five.
  await readDataEachSecond(new QueryClient(), 6, () => Promise.reject(lost));
  expect(await readDataEachSecond(new QueryClient(), 3, async () => 'response')).toEqual([
    'copy',
    'copy',
    'response',
  ]);
  // The response just before cleared that mark, so the delay is five seconds again and a response
  // after three comes first.
  expect(await readDataEachSecond(new QueryClient(), 3, async () => 'response')).toEqual([
    undefined,
    undefined,
    'response',
  ]);
});
