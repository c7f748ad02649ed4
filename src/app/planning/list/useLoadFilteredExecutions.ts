import { keepPreviousData, skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import { type ExecutionSummary, executionSummary } from '../../../form/records/executionRecords';
import { list as listOf } from '../../../text/data/schema';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import type { InitialListState } from '../../core/grid/lists/gridList';
import { useClientSideList } from '../../core/grid/lists/useClientSideList';
import { useAuth } from '../../core/session/authContext';
import { sortExecutions } from './columns/sortExecutions';
import { searchExecutions } from './filters/executionFilters';
import { collectFilterOptions, getVisibleFilterOptions } from './filters/offeredOptions';
import type { ExecutionFiltering } from './filters/useExecutionFilters';

const LISTED = listOf(executionSummary);

/** Loads the executions, which may be thousands at once. Some filters are only applied in the browser. */
export function useLoadFilteredExecutions(filters: ExecutionFiltering, start: InitialListState) {
  const { requestParams, definitions, values, words, isTyping } = filters;
  const user = useAuth().session?.user;
  const cache = useQueryClient();
  const ownLists = [...executionQueryKeys.lists, user?.id, user?.empresa_id];
  const queryKey = [...ownLists, requestParams];
  const query = useQuery({
    queryKey,
    queryFn: requestParams
      ? ({ signal }) => responseData(ApiClient.get('/execucoes', { params: requestParams, signal }), LISTED)
      : skipToken,
    placeholderData: keepPreviousData,
    refetchOnMount: 'always',
  });
  const list = useClientSideList({
    query,
    filters: { definitions, values, search: words.textSearch },
    find: searchExecutions,
    sortedBy: start,
    order: sortExecutions,
  });

  const present = useMemo(
    () => collectFilterOptions(definitions, query.data ?? []),
    [definitions, query.data],
  );
  const earlierRows = () =>
    cache.getQueriesData<ExecutionSummary[]>({ queryKey: ownLists }).flatMap(([, rows = []]) => rows);
  // after a change, the list waits for new rows, as the old ones would open the execution in its old state
  const isOutdated = query.isFetching && cache.getQueryState(queryKey)?.isInvalidated === true;
  return {
    ...list,
    // While the user types, an empty result isn't final, as the server may find executions for the new text. The rows
    // don't match a new execution number either, as only the server searches for numbers.
    isWaiting: list.isWaiting || isOutdated || (isTyping && (list.total === 0 || words.canonical !== '')),
    options: getVisibleFilterOptions(definitions, present, list.isStillOffered, values, earlierRows),
  };
}

export type ExecutionRows = ReturnType<typeof useLoadFilteredExecutions>;
