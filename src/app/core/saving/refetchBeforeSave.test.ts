/*
 * Runs `refetchBeforeSave` with a real `QueryClient` and a stored session. The tests interfere
 * while the newest data is loading: an earlier request is stuck, the screen is left, or the
 * session is replaced.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { isCancel } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { SessionStore } from '../../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../../client/testBrowser';
import { refetchBeforeSave } from './refetchBeforeSave';

beforeEach(() => {
  stubBrowser();
  SessionStore.set(sampleSession());
});

test.each([
  ['hangs', () => new Promise<string>(() => {})],
  ['waits for its retry', () => Promise.reject(new Error('503'))],
])('before a save, loads the newest data at once, even if an earlier request %s', async (_how, stuck) => {
  const cache = new QueryClient();
  const queryFn = vi.fn(async () => 'now').mockImplementationOnce(stuck);
  const query = { queryKey: ['form'], queryFn, retryDelay: 60_000 };
  // With one retry after 60 seconds, the rejecting case is still pending when the refetch starts.
  const page = cache.fetchQuery({ ...query, retry: 1 });
  // Only the first call is stuck, so it must be used up before the refetch makes the second.
  await vi.waitFor(() => expect(queryFn).toHaveBeenCalledOnce());
  await expect(refetchBeforeSave(cache, query)).resolves.toBe('now');
  await expect(page).resolves.toBe('now');
});

test('before a save, loads the newest data even if the user leaves the screen', async () => {
  const cache = new QueryClient();
  let respond = (_form: string) => {};
  const queryFn = ({ signal }: { signal: AbortSignal }) =>
    new Promise<string>((resolve, reject) => {
      // Using the signal lets the query cancel this request once its last observer is gone.
      signal.addEventListener('abort', reject);
      respond = resolve;
    });
  const query = { queryKey: ['form'], queryFn };
  cache.setQueryData(query.queryKey, 'before');
  // The cached 'before' is fresh for a minute, so this observer stands for an open screen without
  // sending a request itself.
  const leave = new QueryObserver(cache, { ...query, staleTime: 60_000 }).subscribe(() => {});
  const newest = refetchBeforeSave(cache, query);
  leave();
  respond('now');
  await expect(newest).resolves.toBe('now');
});

const { user } = sampleSession();

test.each([
  ['a Portal switch', { user: { ...user, empresa_id: 'other' } }, 'Você saiu do Portal antes do envio.'],
  ['a change of user', { user: { ...user, id: 'bia' } }, undefined],
])('cancels a save if the session changes before it (%s; message: $2)', async (_who, present, told) => {
  const cache = new QueryClient();
  const newest = refetchBeforeSave(cache, { queryKey: ['form'], queryFn: async () => 'now' });
  // The refetch has already noted the old session, so replacing it here happens while the save
  // waits.
  SessionStore.set(sampleSession({ session_id: 'next', ...present }));
  // `SessionManager` does this when the user or Portal changes
  void cache.cancelQueries();
  const failure = await newest.catch((reason) => reason);
  // A cancellation counts as no message, which is what a change of user expects.
  expect(isCancel(failure) ? undefined : failure.message).toBe(told);
});
