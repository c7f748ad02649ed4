/** A list as tables, cards and pagers draw it, wherever its rows come from. */
import { useState } from 'react';
import type { PaginationTexts } from '../../widgets/lists/PaginationBar';
import { getPageRange, PAGE_SIZE_OPTIONS } from '../../widgets/lists/pagination';

export interface GridSort {
  key: string;
  direction: 'asc' | 'desc';
}

/** What a table needs of a list. One that is short and stays as it is gives `rows` alone. */
export interface TableRows<Row> {
  /** Those of the page shown. */
  rows: Row[];
  /** What the rows were chosen by: another view is read from its top. */
  view?: string;
  sort?: GridSort;
  /** By a heading: a second press turns the order around. */
  sortBy?: (key: string) => void;
  changeSort?: (sort: GridSort) => void;
  /** The rows of the view before stand in for those that are on their way. */
  isWaiting?: boolean;
}

export interface GridList<Row> extends TableRows<Row> {
  /** On all pages. */
  total: number;
  /** From 0. */
  page: number;
  pageSize: number;
  /** Where the server offers other ones than usual. */
  pageSizes?: number[];
  pagerWords?: PaginationTexts;
  showPage: (page: number) => void;
  changePageSize: (pageSize: number) => void;
}

export function nextSort(current: GridSort, key: string): GridSort {
  const turns = current.key === key && current.direction === 'asc';
  return { key, direction: turns ? 'desc' : 'asc' };
}

/** Where a list opens, when that isn't the top of its first page sorted upwards. */
export interface ListStart {
  sort: GridSort;
  page?: number;
  pageSize?: number;
}

/** Where somebody is in a list. Whatever changes what it holds or how it is sorted leads back to the first page. */
export function useListPlace(
  chosenBy: string,
  sortedBy: string | ListStart = '',
  pageSizes = PAGE_SIZE_OPTIONS,
) {
  const start: ListStart =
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
    sortBy: (key: string) => setSort((current) => nextSort(current, key)),
    changeSort: setSort,
    page,
    pageSize,
    pageSizes,
    showPage,
    changePageSize,
    view: `${page} ${selection}`,
    /** To be called with the true total: a page that has emptied gives way to the last one that exists. */
    stayWithin(total: number) {
      const last = getPageRange(page, pageSize, total).page;
      if (last !== page) showPage(last);
    },
  };
}
