import type { FetchQueryOptions, QueryClient, QueryKey } from '@tanstack/react-query';
import { answerSoon } from '../../client/answerSoon';

/** What the server says now, whatever is known already. For a save that builds on it. */
export function readNewest<Data, Key extends QueryKey>(
  cache: QueryClient,
  query: FetchQueryOptions<Data, Error, Data, Key>,
): Promise<Data> {
  return answerSoon(cache.fetchQuery({ ...query, staleTime: 0, retry: false }));
}
