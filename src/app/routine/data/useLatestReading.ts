import { hashKey, type QueryKey, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';

/** How many readings of each key have begun. */
const begun = new Map<string, number>();

/**
 * What the phone's own records say, read again whenever one of the events says that they have changed. Of several
 * readings the last one counts, and what was known stays until it has ended, also over a visit to another screen:
 * whoever leaves early comes back to what it has found meanwhile.
 */
export function useLatestReading<Found>(
  queryKey: QueryKey,
  /** Never fails. Another function is another question; null asks nothing. */
  read: (() => Promise<Found>) | null,
  events: readonly string[],
): Found | undefined {
  const cache = useQueryClient();
  const { data } = useQuery<Found>({ queryKey, queryFn: skipToken });
  const name = hashKey(queryKey);

  useEffect(() => {
    if (!read) return;
    const look = async () => {
      const turn = (begun.get(name) ?? 0) + 1;
      begun.set(name, turn);
      const found = await read();
      if (begun.get(name) === turn) cache.setQueryData(JSON.parse(name), found);
    };
    void look();
    for (const event of events) window.addEventListener(event, look);
    return () => {
      for (const event of events) window.removeEventListener(event, look);
    };
  }, [cache, name, read, events]);
  return data;
}
