/** What a save builds on is read first, however much is known already: colleagues may have changed it since. */
import {
  type FetchQueryOptions,
  type QueryClient,
  type QueryKey,
  QueryObserver,
} from '@tanstack/react-query';
import {
  currentRequestSession,
  isCurrentSession,
  type RequestSession,
  sessionReplacedError,
} from '../../../client/session/requestSession';
import { SessionStore } from '../../../client/session/sessionStore';

/** Reads what is on the screen, and shows it there anew. */
export function readNewest<Data, Key extends QueryKey>(
  cache: QueryClient,
  query: FetchQueryOptions<Data, Error, Data, Key>,
): Promise<Data> {
  // a reading that is under way may be stuck for a minute: this one takes its place, also for whoever waits for it
  void cache.cancelQueries({ queryKey: query.queryKey, exact: true }, { silent: true, revert: false });
  // a reading that nobody looks at any more is given up, and ends with what was known before: one who saves and
  // leaves the screen would build on that
  const stopLooking = new QueryObserver(cache, { ...query, enabled: false }).subscribe(() => {});
  const reading = cache.fetchQuery({ ...query, staleTime: 0 });
  return beforeSending(reading).finally(stopLooking);
}

/** Waits for whatever a save needs before it can be sent. */
export async function beforeSending<Result>(reading: Promise<Result>): Promise<Result> {
  const requestSession = currentRequestSession();
  await Promise.allSettled([reading]);
  await refuseOnceLeft(requestSession);
  return reading;
}

/**
 * Fails once those who wanted to save have left the Portal: what isn't sent by then would go out in the next one. They
 * are told, unless it is somebody else who is here now.
 */
export async function refuseOnceLeft(requestSession: RequestSession): Promise<void> {
  if (isCurrentSession(requestSession)) return;
  if (SessionStore.get()?.user.id !== requestSession?.userId) throw sessionReplacedError();
  // in the same place they are just being told that the Portal has changed
  await new Promise((resolve) => setTimeout(resolve));
  throw new Error('Você saiu do Portal antes do envio.');
}
