import { hashKey, type QueryKey, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import type { GridFilters } from '../filters/useGridFilters';
import { useListPlace } from './gridList';

interface ServerListOptions {
  endpoint: string;
  /** Names the user and the Portal: rows of before stand in for new ones only under the same key. */
  queryKey: QueryKey;
  filters: Pick<GridFilters, 'params'>;
  /** The sort key of the beginning. */
  sortedBy: string;
}

interface PagedAnswer<Row> {
  data: Row[];
  total?: number;
  pagination?: { total: number };
}

/** A list of which the server finds, sorts and counts the rows, and sends one page at a time. */
export function useServerList<Row>({ endpoint, queryKey, filters, sortedBy }: ServerListOptions) {
  const place = useListPlace(JSON.stringify(filters.params), sortedBy);
  const { sort, page, pageSize } = place;
  /** Without the page, as exports need it. */
  const params = { ...filters.params, sort: sort.key, direction: sort.direction };
  const request = { ...params, page: page + 1, limit: pageSize };

  const query = useQuery({
    queryKey: [...queryKey, request],
    queryFn: async ({ signal }) => {
      const { data } = await ApiClient.get<PagedAnswer<Row>>(endpoint, { params: request, signal });
      return { rows: data.data, total: data.total ?? data.pagination?.total ?? data.data.length };
    },
    placeholderData: (before, queryBefore) =>
      hashKey(queryBefore?.queryKey.slice(0, -1) ?? []) === hashKey(queryKey) ? before : undefined,
  });
  const { data, isPlaceholderData } = query;
  if (data && !isPlaceholderData) place.stayWithin(data.total);

  return {
    ...place,
    query,
    params,
    rows: data?.rows ?? [],
    total: data?.total ?? 0,
    isWaiting: isPlaceholderData,
  };
}
