import {
  type FetchQueryOptions,
  type QueryClient,
  type QueryKey,
  QueryObserver,
} from '@tanstack/react-query';
import { responseForAsker } from '../../../client/session/asker';

/**
 * What the server says now, whatever is known already. For a save that builds on it: a reading that is under way may be
 * stuck for a minute, so this one takes its place, also for whoever waits for that one. It is cancelled with the session:
 * the save would go out under the next one.
 */
export function readNewest<Data, Key extends QueryKey>(
  cache: QueryClient,
  query: FetchQueryOptions<Data, Error, Data, Key>,
): Promise<Data> {
  void cache.cancelQueries({ queryKey: query.queryKey, exact: true }, { silent: true, revert: false });
  // a reading that nobody looks at any more is given up, and answered with what was known before: one who saves and
  // leaves the screen would build on that
  const stopLooking = new QueryObserver(cache, { ...query, enabled: false }).subscribe(() => {});
  const reading = cache.fetchQuery({ ...query, staleTime: 0 });
  return responseForAsker(reading).finally(stopLooking);
}
