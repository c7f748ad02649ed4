/** Prefetches the first data of a screen while its code still loads, so that it appears with this data. */
import { type QueryKey, QueryObserver, type QueryObserverOptions } from '@tanstack/react-query';
import { queryClient } from '../queryClient';

/** Milliseconds until unused data is released, as the user may have been redirected to another screen. */
const PREFETCH_LIFETIME = 10_000;

const subscriptions: (() => void)[] = [];

export function prefetchForScreen<Data, Key extends QueryKey>(
  query: QueryObserverOptions<Data, Error, Data, Data, Key>,
): void {
  // no retries: the screen itself repeats a failed request, and shows the error
  subscriptions.push(new QueryObserver(queryClient, { ...query, retry: false }).subscribe(() => {}));
  setTimeout(releasePrefetchedData, PREFETCH_LIFETIME);
}

/** Whether prefetched data is available or in flight. Only the first screen after the start can use it. */
export const hasPrefetchedData = () => subscriptions.length > 0;

/** Called by the screen as soon as it uses the data itself. */
export function releasePrefetchedData(): void {
  for (const unsubscribe of subscriptions.splice(0)) unsubscribe();
}
