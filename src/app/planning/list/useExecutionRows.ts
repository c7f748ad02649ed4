import { keepPreviousData, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import type { ExecutionSummary } from '../../../form/executionRecords';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { useListPlace } from '../../core/grid/lists/gridList';
import { useAuth } from '../../core/session/authContext';
import { sortExecutions } from './executionOrder';
import { answeredOptions, leftOptions, narrowExecutions } from './filters/facets';
import type { ExecutionFiltering } from './filters/useExecutionFilters';
import type { Arrival } from './useArrival';

/**
 * The server sends all rows that it finds, which may be thousands. They are sorted once for each order, so that a
 * filter has only to pick from them.
 */
export function useExecutionRows(
  { asked, values, words, isTyping }: ExecutionFiltering,
  { list: start, page: left }: Arrival,
) {
  const user = useAuth().session?.user;
  const cache = useQueryClient();
  const { textSearch } = words;
  const place = useListPlace(JSON.stringify([values, textSearch]), {
    sort: start.sort,
    page: left?.page,
    pageSize: left?.pageSize,
  });
  const { page, pageSize, sort } = place;
  const ownLists = [...executionQueryKeys.lists, user?.id, user?.empresa_id];
  const queryKey = [...ownLists, asked];
  const query = useQuery({
    queryKey,
    queryFn: asked
      ? ({ signal }) => dataOf<ExecutionSummary[]>(ApiClient.get('/execucoes', { params: asked, signal }))
      : skipToken,
    placeholderData: keepPreviousData,
    refetchOnMount: 'always',
  });

  const answered = query.data ?? NONE;
  const sorted = useMemo(() => sortExecutions(answered, sort), [answered, sort]);
  const narrowed = useMemo(() => narrowExecutions(sorted, values, textSearch), [sorted, values, textSearch]);
  const offered = useMemo(() => answeredOptions(answered), [answered]);
  const { rows: matching } = narrowed;
  const earlierRows = () =>
    cache.getQueriesData<ExecutionSummary[]>({ queryKey: ownLists }).flatMap(([, rows = []]) => rows);
  if (query.data) place.stayWithin(matching.length);
  // an execution has been changed since: whoever opened it now would go on from how it was before
  const isOutdated = query.isFetching && cache.getQueryState(queryKey)?.isInvalidated === true;

  return {
    ...place,
    query,
    /** On all pages. */
    matching,
    rows: matching.slice(page * pageSize, (page + 1) * pageSize),
    total: matching.length,
    // rows that hold none of the new words were found by the former ones: the server may know others
    isWaiting: query.isPlaceholderData || isOutdated || (isTyping && matching.length === 0),
    options: leftOptions(offered, narrowed, values, earlierRows),
  };
}

const NONE: ExecutionSummary[] = [];

export type ExecutionRows = ReturnType<typeof useExecutionRows>;
