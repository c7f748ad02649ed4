import { type QueryKey, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';

/**
 * What the phone's own records say, read again whenever one of the events says that they have changed. Of several
 * readings the last one counts, and what was known stays until it has ended, also over a visit to another screen.
 */
export function useLatestReading<Found>(
  queryKey: QueryKey,
  /** Never fails. Another function is another question; null asks nothing. */
  read: (() => Promise<Found>) | null,
  events: readonly string[],
): Found | undefined {
  const cache = useQueryClient();
  const { data } = useQuery<Found>({ queryKey, queryFn: skipToken });
  const keep = useEffectEvent((found: Found) => cache.setQueryData(queryKey, found));

  useEffect(() => {
    if (!read) return;
    let latest = 0;
    const look = async () => {
      latest += 1;
      const turn = latest;
      const found = await read();
      if (turn === latest) keep(found);
    };
    void look();
    for (const event of events) window.addEventListener(event, look);
    return () => {
      latest = Number.POSITIVE_INFINITY;
      for (const event of events) window.removeEventListener(event, look);
    };
  }, [read, events]);
  return data;
}
