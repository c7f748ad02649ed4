import type { UseQueryResult } from '@tanstack/react-query';
import { type GridSort, useListPlace } from './gridList';

interface LocalListOptions<Row> {
  query: UseQueryResult<Row[]>;
  matches: (row: Row) => boolean;
  /** What `matches` looks for, in words: when it changes, the first page shows. */
  chosenBy: string;
  sortedBy?: string;
  sorted?: (rows: Row[], sort: GridSort) => Row[];
  /** False for lists short enough to be read as a whole. */
  isPaged?: boolean;
}

/** A list that the server sends whole: its rows are found, sorted and paged here. */
export function useLocalList<Row>(options: LocalListOptions<Row>) {
  const { query, matches, chosenBy, sortedBy, sorted, isPaged = true } = options;
  const place = useListPlace(chosenBy, sortedBy);
  const { page, pageSize, sort } = place;
  const found = query.data?.filter(matches) ?? [];
  const matching = sorted ? sorted(found, sort) : found;
  if (query.data && isPaged) place.stayWithin(matching.length);
  return {
    ...place,
    query,
    /** On all pages, as exports need them. */
    matching,
    rows: isPaged ? matching.slice(page * pageSize, (page + 1) * pageSize) : matching,
    total: matching.length,
    isWaiting: query.isPlaceholderData,
  };
}
