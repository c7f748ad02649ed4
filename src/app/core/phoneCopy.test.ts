/*
 * Plays a slow or failing server on fake timers and records, second by second, what
 * `responseOrCopy` leaves in the query cache: nothing, a copy or the answer. `look` runs one such
 * request, and the tests compare its list with the expected one. The module remembers a silent
 * line between requests, so it is loaded anew before each test.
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

let responseOrCopy: typeof import('./phoneCopy').responseOrCopy;

beforeEach(async () => {
  vi.useFakeTimers();
  vi.resetModules();
  ({ responseOrCopy } = await import('./phoneCopy'));
});
afterEach(() => vi.useRealTimers());

/** What the screen shows each second, until the server answers after so many. */
async function look(client: QueryClient, seconds: number, answer: () => Promise<string>) {
  const ask = async () => {
    // Ten milliseconds early, so that an answer due at second 4 is already in the cache at the
    // fourth look.
    await new Promise((resolve) => setTimeout(resolve, seconds * 1000 - 10));
    return answer();
  };
  const query = { queryKey, queryFn: () => responseOrCopy({ client, queryKey }, ask, async () => 'copy') };
  // With a `staleTime` of 0, cached data such as 'before' doesn't prevent the request.
  const reading = client.fetchQuery({ ...query, retry: false, staleTime: 0 }).catch(() => {});
  const shown: unknown[] = [];
  for (let second = 1; second <= seconds; second += 1) {
    await vi.advanceTimersByTimeAsync(1000);
    shown.push(client.getQueryData(queryKey));
  }
  await reading;
  return shown;
}

const NOTHING = Array(4).fill(undefined);

// The copy appears at the fifth second. The 403 takes it away again, whereas a timeout or a
// cancelled request leaves it.
test.each([
  ['an answer in time', 4, async () => 'answer', [...NOTHING.slice(1), 'answer']],
  ['a late answer', 8, async () => 'answer', [...NOTHING, 'copy', 'copy', 'copy', 'answer']],
  ['no answer at all', 6, () => Promise.reject(lost), [...NOTHING, 'copy', 'copy']],
  ['a late refusal', 6, () => Promise.reject(refused), [...NOTHING, 'copy', undefined]],
  ['another session', 6, () => Promise.reject(replaced), [...NOTHING, 'copy', 'copy']],
])('%s', async (_what, seconds, answer, shown) => {
  expect(await look(new QueryClient(), seconds, answer)).toEqual(shown);
});

test('what was read before stays, and on a line that was silent just now the next copy shows sooner', async () => {
  const client = new QueryClient();
  client.setQueryData(queryKey, 'before');
  expect(await look(client, 6, async () => 'answer')).toEqual([...Array(5).fill('before'), 'answer']);

  await look(new QueryClient(), 6, () => Promise.reject(lost));
  // After the timeout, the copy is there at the first second instead of the fifth. The answer ends
  // this, so the next request shows nothing for two seconds.
  expect(await look(new QueryClient(), 3, async () => 'answer')).toEqual(['copy', 'copy', 'answer']);
  expect(await look(new QueryClient(), 3, async () => 'answer')).toEqual([undefined, undefined, 'answer']);
});
