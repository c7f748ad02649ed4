import type { UseQueryResult } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { TextSearch } from '../../../../text/textSearch';
import type { FilterDefinitions } from '../filters/filterDefinitions';
import type { GridFilters } from '../filters/useGridFilters';
import { filterRows } from './filterRows';
import { type GridSort, type InitialListState, usePagingAndSort } from './gridList';

interface ClientSideListOptions<Row> {
  query: UseQueryResult<Row[]>;
  filters: Pick<GridFilters<FilterDefinitions<Row>>, 'definitions' | 'values' | 'search'>;
  /** Searches the rows. Created with `createTextSearch`, once per screen. */
  find: TextSearch<Row>;
  /** Initial sort key, or initial sorting and page. */
  sortedBy?: string | InitialListState;
  /** Sorts the rows, mostly with `createColumnSorter`. Without it, they keep the server's order. */
  order?: (rows: Row[], sort: GridSort) => Row[];
  /** False for short lists, which are shown on one page. */
  isPaged?: boolean;
}

/**
 * List that the server sends as a whole. The browser searches, filters, sorts and pages it; sorted rows are memoised,
 * so that a new filter doesn't sort thousands of them again.
 */
export function useClientSideList<Row>(options: ClientSideListOptions<Row>) {
  const { query, filters, find, sortedBy, order, isPaged = true } = options;
  const { definitions, values, search } = filters;
  const chosenBy = JSON.stringify([values, search]);
  const place = usePagingAndSort(chosenBy, sortedBy);
  const { page, pageSize, sort } = place;
  // biome-ignore lint/correctness/useExhaustiveDependencies: `order` sorts the same way in every render
  const sorted = useMemo(() => {
    const rows = query.data ?? [];
    return order ? order(rows, sort) : rows;
  }, [query.data, sort]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `chosenBy` represents the filters and the search
  const narrowed = useMemo(() => filterRows(sorted, definitions, values, find(search)), [sorted, chosenBy]);
  const { rows: matching } = narrowed;
  if (query.data && isPaged) place.clampPage(matching.length);
  return {
    ...place,
    // without `order`, headings can't be clicked
    sortBy: order && place.sortBy,
    changeSort: order && place.changeSort,
    query,
    /** Matching rows of all pages, for exports. */
    matching,
    isStillOffered: narrowed.isStillOffered,
    rows: isPaged ? matching.slice(page * pageSize, (page + 1) * pageSize) : matching,
    total: matching.length,
    isWaiting: query.isPlaceholderData,
  };
}
