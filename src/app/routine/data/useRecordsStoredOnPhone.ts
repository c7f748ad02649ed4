import { hashKey, type QueryKey, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';

/** How many reads have started, by query key. */
const readCounts = new Map<string, number>();

/**
 * Reads records from the phone's storage, and again after each of the `events`. Results of outdated reads are ignored.
 * The last result stays in the cache, and visible during the next read.
 */
export function useRecordsStoredOnPhone<Found>(
  queryKey: QueryKey,
  /** Must not reject. A new function triggers a new read; null disables reading. */
  read: (() => Promise<Found>) | null,
  events: readonly string[],
): Found | undefined {
  const cache = useQueryClient();
  const { data } = useQuery<Found>({ queryKey, queryFn: skipToken });
  const name = hashKey(queryKey);

  useEffect(() => {
    if (!read) return;
    const readRecords = async () => {
      const readNumber = (readCounts.get(name) ?? 0) + 1;
      readCounts.set(name, readNumber);
      const found = await read();
      if (readCounts.get(name) === readNumber) cache.setQueryData(JSON.parse(name), found);
    };
    void readRecords();
    for (const event of events) window.addEventListener(event, readRecords);
    return () => {
      for (const event of events) window.removeEventListener(event, readRecords);
    };
  }, [cache, name, read, events]);
  return data;
}
