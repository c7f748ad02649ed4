/**
 * What the screen of an address will ask the server first is asked while its code is still on its way, so that it can
 * be drawn with the response.
 */
import { type QueryKey, QueryObserver, type QueryObserverOptions } from '@tanstack/react-query';
import { queryClient } from '../queryClient';

/** Milliseconds. Whoever opened the address may be led elsewhere. */
const LONGEST_WAY = 10_000;

const held: (() => void)[] = [];

export function prefetchForScreen<Data, Key extends QueryKey>(
  query: QueryObserverOptions<Data, Error, Data, Data, Key>,
): void {
  // the screen asks again after a failure, and says what it was
  held.push(new QueryObserver(queryClient, { ...query, retry: false }).subscribe(() => {}));
  setTimeout(releasePrefetched, LONGEST_WAY);
}

/** Only the first screen after the start finds its response there, or on its way. */
export const hasPrefetched = () => held.length > 0;

/** For the screen, which holds its response itself from then on. */
export function releasePrefetched(): void {
  for (const letGo of held.splice(0)) letGo();
}
