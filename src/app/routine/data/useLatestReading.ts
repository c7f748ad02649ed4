import { hashKey, type QueryKey, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';

/** How many reads have started, by query key. */
const begun = new Map<string, number>();

/**
 * Reads the phone's records, and again after each of the `events`. Only the last read counts. Its result is cached even
 * if the user has left the screen, and stays visible during the next read.
 */
export function useLatestReading<Found>(
  queryKey: QueryKey,
  /** Must not reject. A new function starts a new read; null reads nothing. */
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
