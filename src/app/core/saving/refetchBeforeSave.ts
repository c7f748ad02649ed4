/** Refetches the data that a save is based on, as colleagues may have changed it. */
import {
  type FetchQueryOptions,
  type QueryClient,
  type QueryKey,
  QueryObserver,
} from '@tanstack/react-query';
import {
  createSessionReplacedError,
  identifyCurrentSession,
  isCurrentSession,
  type RequestSession,
} from '../../../client/session/requestSession';
import { SessionStore } from '../../../client/session/sessionStore';

/** Refetches a query before a save, which also updates the screen. */
export function refetchBeforeSave<Data, Key extends QueryKey>(
  cache: QueryClient,
  query: FetchQueryOptions<Data, Error, Data, Key>,
): Promise<Data> {
  // replaces a request in flight, which may hang for a minute; its callers get the new response, too
  void cache.cancelQueries({ queryKey: query.queryKey, exact: true }, { silent: true, revert: false });
  // without an observer, the request would be cancelled when the user leaves the screen, and the save would build on
  // old data
  const stopObserving = new QueryObserver(cache, { ...query, enabled: false }).subscribe(() => {});
  const reading = cache.fetchQuery({ ...query, staleTime: 0 });
  return waitForDataBeforeSave(reading).finally(stopObserving);
}

/** Waits for data that a save needs, and rejects if the user has left the Portal meanwhile. */
export async function waitForDataBeforeSave<Result>(reading: Promise<Result>): Promise<Result> {
  const requestSession = identifyCurrentSession();
  await Promise.allSettled([reading]);
  await assertSameSession(requestSession);
  return reading;
}

/**
 * Throws if the session has changed since a save began, as the request would reach another Portal. If the user is still
 * the same, the error says that nothing was sent.
 */
export async function assertSameSession(requestSession: RequestSession): Promise<void> {
  if (isCurrentSession(requestSession)) return;
  if (SessionStore.get()?.user.id !== requestSession?.userId) throw createSessionReplacedError();
  // waits a moment, as this error must replace the message that the Portal has changed
  await new Promise((resolve) => setTimeout(resolve));
  throw new Error('Você saiu do Portal antes do envio.');
}
