/** Rows, pages and sorting of a list, as tables, cards and pagers use them. */
import { useState } from 'react';
import type { PaginationTexts } from '../../widgets/lists/PaginationBar';
import { getPageRange, PAGE_SIZE_OPTIONS } from '../../widgets/lists/pagination';

export interface GridSort {
  key: string;
  direction: 'asc' | 'desc';
}

/** Rows and sorting of a list. Short static lists only have `rows`. */
export interface TableRows<Row> {
  /** Rows of the current page. */
  rows: Row[];
  /** Identifies page, filters and sorting. If it changes, the list scrolls to the top. */
  view?: string;
  sort?: GridSort;
  /** Sorts by a column. A second call for the same column reverses the order. */
  sortBy?: (key: string) => void;
  changeSort?: (sort: GridSort) => void;
  /** Whether the rows are outdated, as new ones are loading. */
  isWaiting?: boolean;
}

export interface GridList<Row> extends TableRows<Row> {
  /** Number of rows on all pages. */
  total: number;
  /** Index of the current page, from 0. */
  page: number;
  pageSize: number;
  /** Page sizes to choose from, if they aren't the usual ones. */
  pageSizes?: number[];
  pagerWords?: PaginationTexts;
  showPage: (page: number) => void;
  changePageSize: (pageSize: number) => void;
}

export function toggleSort(current: GridSort, key: string): GridSort {
  const turns = current.key === key && current.direction === 'asc';
  return { key, direction: turns ? 'desc' : 'asc' };
}

/** Initial state of a list that doesn't open on the first page in ascending order. */
export interface InitialListState {
  sort: GridSort;
  page?: number;
  pageSize?: number;
}

/**
 * Manages page, page size and sorting of a list. Returns to the first page if the filters, sorting or page size change.
 */
export function usePagingAndSort(
  chosenBy: string,
  sortedBy: string | InitialListState = '',
  pageSizes = PAGE_SIZE_OPTIONS,
) {
  const start: InitialListState =
    typeof sortedBy === 'string' ? { sort: { key: sortedBy, direction: 'asc' } } : sortedBy;
  const [sort, setSort] = useState(start.sort);
  const [pageSize, changePageSize] = useState(start.pageSize ?? pageSizes[0] ?? 0);
  const selection = JSON.stringify([chosenBy, sort, pageSize]);
  const [place, setPlace] = useState({ selection, page: start.page ?? 0 });
  if (place.selection !== selection) setPlace({ selection, page: 0 });
  const page = place.selection === selection ? place.page : 0;
  const showPage = (next: number) => setPlace({ selection, page: next });

  return {
    sort,
    sortBy: (key: string) => setSort((current) => toggleSort(current, key)),
    changeSort: setSort,
    page,
    pageSize,
    pageSizes,
    showPage,
    changePageSize,
    view: `${page} ${selection}`,
    /** Shows the last page if the current one no longer exists. `total` must be up to date. */
    clampPage(total: number) {
      const last = getPageRange(page, pageSize, total).page;
      if (last !== page) showPage(last);
    },
  };
}
