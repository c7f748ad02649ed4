/*
 * Checks that `renew` refetches an observed list without marking it invalidated, and only
 * invalidates one that nobody observes.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { expect, it } from 'vitest';
import { executionQueryKeys } from '../executions/executionQueries';
import { renew } from './renew';

it('lets an open list be used while it is read again for what the phone has sent by itself', () => {
  const cache = new QueryClient({ defaultOptions: { queries: { staleTime: 20_000 } } });
  const open = [...executionQueryKeys.lists, 'open'];
  const left = [...executionQueryKeys.lists, 'left'];
  for (const queryKey of [open, left]) cache.setQueryData(queryKey, []);
  // The request never settles, so the state stays 'fetching'; the stale time keeps the observer
  // from fetching by itself, which leaves `renew` as the cause.
  const stop = new QueryObserver(cache, { queryKey: open, queryFn: () => new Promise(() => {}) }).subscribe(
    () => {},
  );
  void renew(cache, 'phoneWork');
  expect(cache.getQueryState(open)).toMatchObject({ fetchStatus: 'fetching', isInvalidated: false });
  expect(cache.getQueryState(left)).toMatchObject({ fetchStatus: 'idle', isInvalidated: true });
  stop();
});
