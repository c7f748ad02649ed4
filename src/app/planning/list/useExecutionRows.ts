import { keepPreviousData, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import type { ExecutionSummary } from '../../../form/records/executionRecords';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import type { ListStart } from '../../core/grid/lists/gridList';
import { useLocalList } from '../../core/grid/lists/useLocalList';
import { useAuth } from '../../core/session/authContext';
import { sortExecutions } from './columns/plannerOrder';
import { answeredOptions, leftOptions } from './filters/offeredOptions';
import { findPlanned } from './filters/plannerFilters';
import type { ExecutionFiltering } from './filters/useExecutionFilters';

/** The server sends all rows that it finds, which may be thousands; some filters only pick from them. */
export function useExecutionRows(filters: ExecutionFiltering, start: ListStart) {
  const { asked, definitions, values, words, isTyping } = filters;
  const user = useAuth().session?.user;
  const cache = useQueryClient();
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
  const list = useLocalList({
    query,
    filters: { definitions, values, search: words.textSearch },
    find: findPlanned,
    sortedBy: start,
    order: sortExecutions,
  });

  const answered = useMemo(() => answeredOptions(definitions, query.data ?? []), [definitions, query.data]);
  const earlierRows = () =>
    cache.getQueriesData<ExecutionSummary[]>({ queryKey: ownLists }).flatMap(([, rows = []]) => rows);
  // an execution has been changed since: whoever opened it now would go on from how it was before
  const isOutdated = query.isFetching && cache.getQueryState(queryKey)?.isInvalidated === true;
  return {
    ...list,
    // rows that hold none of the new words were found by the former ones: the server may know others
    isWaiting: list.isWaiting || isOutdated || (isTyping && list.total === 0),
    options: leftOptions(definitions, answered, list.isLeft, values, earlierRows),
  };
}

export type ExecutionRows = ReturnType<typeof useExecutionRows>;
