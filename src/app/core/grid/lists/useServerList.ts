import { hashKey, type QueryKey, useQuery } from '@tanstack/react-query';
import type { Schema } from '../../../../text/data/schema';
import { shouldRetryOnce } from '../../queryClient';
import { type PageReading, readAllPages } from '../exports/readAllPages';
import type { GridFilters } from '../filters/useGridFilters';
import { useListPlace } from './gridList';
import { readListPage } from './readListPage';

interface ServerListOptions<Row, Beside> {
  endpoint: string;
  row: Schema<Row>;
  /** What the server sends along with the rows. */
  beside?: Schema<Beside>;
  /** Names the user and the Portal: rows of before stand in for new ones only under the same key. */
  queryKey: QueryKey;
  filters: Pick<GridFilters, 'params'>;
  /** The sort key of the beginning; none where the order is the server's. */
  sortedBy?: string;
  /** The first one counts at the beginning. */
  pageSizes?: number[];
  /** What the endpoint calls the number of the page and its size. */
  pageParams?: [page: string, size: string];
  /** False while the rows aren't asked for. */
  enabled?: boolean;
  retry?: false;
}

/** What a reading of the whole list may add. */
interface WholeReading<Row> extends Pick<PageReading<Row>, 'checkVolume' | 'accepts'> {
  params?: object;
}

const LARGEST_PAGE = 100;

/** A list of which the server finds, sorts and counts the rows, and sends one page at a time. */
export function useServerList<Row extends { id: string }, Beside = unknown>(
  options: ServerListOptions<Row, Beside>,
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
  const place = useListPlace(JSON.stringify(filters.params), sortedBy, pageSizes);
  const { sort, page, pageSize } = place;
  /** Without the page, as exports need it. */
  const params = { ...filters.params, ...(sort.key && { sort: sort.key, direction: sort.direction }) };
  const pageOf = (number: number, size: number) => ({
    endpoint,
    row,
    beside,
    size,
    params: { ...params, [pageParam]: number, [sizeParam]: size },
  });
  const request = pageOf(page + 1, pageSize);

  const query = useQuery({
    queryKey: [...queryKey, request.params],
    queryFn: ({ signal }) => readListPage(request, signal),
    placeholderData: (before, queryBefore) =>
      hashKey(queryBefore?.queryKey.slice(0, -1) ?? []) === hashKey(queryKey) ? before : undefined,
    enabled,
    retry,
  });
  const { data, isPlaceholderData } = query;
  if (data && !isPlaceholderData) place.stayWithin(data.total);

  return {
    ...place,
    query,
    params,
    rows: data?.rows ?? [],
    total: data?.total ?? 0,
    /** What the server sends along with the rows. */
    beside: data?.beside,
    isWaiting: isPlaceholderData,
    /** All that the filters find, for an export. */
    readAll: (signal: AbortSignal, { params: changed, ...reading }: WholeReading<Row> = {}) =>
      readAllPages<Row>({
        readPage(number) {
          const request = pageOf(number, LARGEST_PAGE);
          return readListPage({ ...request, params: { ...request.params, ...changed } }, signal);
        },
        signal,
        ...reading,
      }),
  };
}
