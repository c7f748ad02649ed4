import { hashKey, type QueryKey, useQuery } from '@tanstack/react-query';
import type { Schema } from '../../../../text/data/schema';
import { shouldRetryOnce } from '../../queryClient';
import { type ReadAllPagesOptions, readAllPages } from '../exports/readAllPages';
import type { GridFilters } from '../filters/useGridFilters';
import { usePagingAndSort } from './gridList';
import { readListPage } from './readListPage';

interface ServerPagedListOptions<Row, Beside> {
  endpoint: string;
  row: Schema<Row>;
  /** Schema of further data that the server sends with the rows. */
  beside?: Schema<Beside>;
  /** Must contain user and Portal: otherwise another user's rows could stay visible while new ones load. */
  queryKey: QueryKey;
  filters: Pick<GridFilters, 'params' | 'isTyping'>;
  /** Initial sort key. Without it, the server decides the order. */
  sortedBy?: string;
  /** Page sizes to choose from. The first is the default. */
  pageSizes?: number[];
  /** Names of the request parameters for page number and page size. */
  pageParams?: [page: string, size: string];
  enabled?: boolean;
  retry?: false;
}

/** Options to load the rows of all pages. */
interface ReadAllOptions<Row> extends Pick<ReadAllPagesOptions<Row>, 'checkVolume' | 'accepts'> {
  params?: object;
}

const LARGEST_PAGE = 100;

/** List whose rows the server filters, sorts and counts, and sends page by page. */
export function useServerPagedList<Row extends { id: string }, Beside = unknown>(
  options: ServerPagedListOptions<Row, Beside>,
) {
  const {
    endpoint,
    row,
    beside,
    queryKey,
    filters,
    sortedBy,
    pageSizes,
    enabled,
    retry = shouldRetryOnce,
  } = options;
  const [pageParam, sizeParam] = options.pageParams ?? ['page', 'limit'];
  const place = usePagingAndSort(JSON.stringify(filters.params), sortedBy, pageSizes);
  const { sort, page, pageSize } = place;
  /** Request parameters without page and page size, also for exports. */
  const params = { ...filters.params, ...(sort.key && { sort: sort.key, direction: sort.direction }) };
  const buildPageRequest = (number: number, size: number) => ({
    endpoint,
    row,
    beside,
    size,
    params: { ...params, [pageParam]: number, [sizeParam]: size },
  });
  const request = buildPageRequest(page + 1, pageSize);

  const query = useQuery({
    queryKey: [...queryKey, request.params],
    queryFn: ({ signal }) => readListPage(request, signal),
    placeholderData: (before, queryBefore) =>
      hashKey(queryBefore?.queryKey.slice(0, -1) ?? []) === hashKey(queryKey) ? before : undefined,
    enabled,
    retry,
  });
  const { data, isPlaceholderData } = query;
  if (data && !isPlaceholderData) place.clampPage(data.total);

  return {
    ...place,
    query,
    params,
    rows: data?.rows ?? [],
    total: data?.total ?? 0,
    /** Further data that the server sends with the rows. */
    beside: data?.beside,
    // rows of the last search can't be pressed, as users who have typed a name expect its row
    isWaiting: isPlaceholderData || filters.isTyping,
    /** Loads the rows of all pages, for exports. */
    readAll: (signal: AbortSignal, { params: changed, ...reading }: ReadAllOptions<Row> = {}) =>
      readAllPages<Row>({
        readPage(number) {
          const request = buildPageRequest(number, LARGEST_PAGE);
          return readListPage({ ...request, params: { ...request.params, ...changed } }, signal);
        },
        signal,
        ...reading,
      }),
  };
}
