import type { UseQueryResult } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { TextSearch } from '../../../../text/textSearch';
import type { FilterDefinitions } from '../filters/filterDefinitions';
import type { GridFilters } from '../filters/useGridFilters';
import { type GridSort, type ListStart, useListPlace } from './gridList';
import { narrowRows } from './narrowRows';

interface LocalListOptions<Row> {
  query: UseQueryResult<Row[]>;
  filters: Pick<GridFilters<FilterDefinitions<Row>>, 'definitions' | 'values' | 'search'>;
  /** Finds what is typed: made by `createTextSearch`, once for the screen. */
  find: TextSearch<Row>;
  /** The sort key of the beginning. */
  sortedBy?: string | ListStart;
  /** Most lists take `orderOf` their columns. Without it the rows stay as the server has sorted them. */
  order?: (rows: Row[], sort: GridSort) => Row[];
  /** False for lists short enough to be read as a whole. */
  isPaged?: boolean;
}

/**
 * A list that the server sends whole: its rows are sorted, found and paged here. They are sorted once for each order,
 * so that a filter has only to pick from thousands of them.
 */
export function useLocalList<Row>(options: LocalListOptions<Row>) {
  const { query, filters, find, sortedBy, order, isPaged = true } = options;
  const { definitions, values, search } = filters;
  const chosenBy = JSON.stringify([values, search]);
  const place = useListPlace(chosenBy, sortedBy);
  const { page, pageSize, sort } = place;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a list is sorted by the same rules all the time
  const sorted = useMemo(() => {
    const rows = query.data ?? [];
    return order ? order(rows, sort) : rows;
  }, [query.data, sort]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same choice finds the same rows, whatever it is called by now
  const narrowed = useMemo(() => narrowRows(sorted, definitions, values, find(search)), [sorted, chosenBy]);
  const { rows: matching } = narrowed;
  if (query.data && isPaged) place.stayWithin(matching.length);
  return {
    ...place,
    // a heading that sorts nothing is none to press
    sortBy: order && place.sortBy,
    changeSort: order && place.changeSort,
    query,
    /** On all pages, as exports need them. */
    matching,
    isStillOffered: narrowed.isStillOffered,
    rows: isPaged ? matching.slice(page * pageSize, (page + 1) * pageSize) : matching,
    total: matching.length,
    isWaiting: query.isPlaceholderData,
  };
}
