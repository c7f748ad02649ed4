/*
 * Connects the list of reviews to the page's address, the server and the filters in the browser.
 * The address is read once for the initial state; from then on, state flows the other way and is
 * written back to it. Only the execution number is sent to the server, while the other filters,
 * the word search and the paging work on the loaded rows. The filter definitions must exist before
 * the address is parsed, as they determine which parameters are read.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { responseData } from '../../../../client/responses';
import { visibleReviewStatuses } from '../../../../form/access/reviewAccess';
import { reviewListRow } from '../../../../form/records/reviewRecords';
import { list } from '../../../../text/data/schema';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { cacheKeys } from '../../../core/cacheKeys';
import { parseExecutionSearchParams, useExecutionSearch } from '../../../core/executions/useExecutionSearch';
import {
  addNotesToFiltersTooLongForUrl,
  buildFilterUrlParams,
  listFilterUrlParams,
  parseFilterUrlParams,
} from '../../../core/grid/address/filterUrlParams';
import { LINKED_LISTS } from '../../../core/grid/address/linkedLists';
import { useInitialUrlParams } from '../../../core/grid/address/useInitialUrlParams';
import { useSyncQueryToUrl } from '../../../core/grid/address/useSyncQueryToUrl';
import { listFiltersForReport } from '../../../core/grid/filters/filterDefinitions';
import { useGridFilters } from '../../../core/grid/filters/useGridFilters';
import { useLastValidValue } from '../../../core/grid/filters/useLastValidValue';
import { withFilterOptionsFromRows } from '../../../core/grid/lists/filterRows';
import { useClientSideList } from '../../../core/grid/lists/useClientSideList';
import { useAuth } from '../../../core/session/authContext';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { buildReviewFilters, reviewSearch } from './reviewFilters';

/** Key under which the list's columns and filters are stored. */
export const LIST_SCREEN = LINKED_LISTS.reviews;

const REVIEWS = list(reviewListRow);

/** The filtered list of reviews, and an address that restores its filters. */
export function useReviewList(words: PortalWords) {
  const user = useAuth().session?.user;
  const permissions = user?.permissoes;
  // Memoized because the option lists below are derived from this object and would otherwise be
  // rebuilt on every render.
  const ownFilters = useMemo(
    () => buildReviewFilters(words, visibleReviewStatuses(permissions)),
    [words, permissions],
  );
  const { params } = useInitialUrlParams(LIST_SCREEN, [
    'busca',
    'pagina',
    ...listFilterUrlParams(ownFilters),
  ]);
  // The initializer runs on the first render only, so addresses written later by this hook don't
  // reset what the user has chosen since.
  const [arrival] = useState(() => {
    const { search, numero_execucao } = parseExecutionSearchParams(params);
    // The address counts pages from 1, the list from 0: `pagina=3` gives 2. A missing parameter
    // gives -1, which is raised to 0, and text that isn't a number gives NaN, which `|| 0`
    // replaces.
    const page = Math.max(0, Math.round(Number(params.get('pagina'))) - 1 || 0);
    return { search, values: { ...parseFilterUrlParams(ownFilters, params), numero_execucao }, page };
  });
  const filters = useGridFilters(ownFilters, arrival);
  const { values } = filters;
  const executionSearch = useExecutionSearch(filters);
  const { words: typed, isSettled } = executionSearch;

  const number = useLastValidValue(executionSearch.params.numero_execucao ?? '', isSettled) ?? '';
  // The user and company are part of the key, so that one account never gets the cached rows of
  // another. A new number makes a new key and thus a new request, during which the previous rows
  // stay visible.
  const query = useQuery({
    queryKey: [...cacheKeys.reviews, user?.id, user?.empresa_id, number],
    queryFn: ({ signal }) => {
      const asked = number ? { numero_execucao: number } : undefined;
      return responseData(ApiClient.get('/execucoes/revisoes', { params: asked, signal }), REVIEWS);
    },
    placeholderData: keepPreviousData,
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
  });
  const list = useClientSideList({
    query,
    filters: { definitions: ownFilters, values, search: typed.textSearch },
    find: reviewSearch,
    // no sort key: the rows keep the server's order
    sortedBy: { sort: { key: '', direction: 'asc' }, page: arrival.page },
  });

  // The parameters of the execution search come later and replace filter parameters of the same
  // name. The first page is left out, which keeps the address short.
  const written = new URLSearchParams({
    ...buildFilterUrlParams(ownFilters, values),
    ...executionSearch.params,
    ...(list.page > 0 && { pagina: String(list.page + 1) }),
  });
  const address = written.toString();
  useSyncQueryToUrl(address, isSettled);

  // Options come from the loaded rows before the browser filters them, so choosing one reviewer
  // doesn't remove the others from the menu.
  const definitions = useMemo(
    () => withFilterOptionsFromRows(ownFilters, query.data ?? []),
    [ownFilters, query.data],
  );
  // while the typed number is invalid, the rows still belong to the last valid one
  const appliedValues = { ...values, numero_execucao: number && formatExecutionNumber(number) };
  return {
    list,
    address,
    executionSearch,
    filters: {
      ...filters,
      definitions: addNotesToFiltersTooLongForUrl(definitions, values),
      searchNow: executionSearch.searchNow,
      mistakes: typed.advancedError ? [typed.advancedError] : [],
      // Replaces the `reset` spread in above, as the typed search is kept outside the grid filters
      // and has to be cleared as well.
      reset() {
        filters.reset();
        executionSearch.clear();
      },
    },
    /** The filters in words, for exported reports. */
    summary: [
      { label: 'Busca', value: typed.textSearch },
      ...listFiltersForReport(definitions, appliedValues),
    ],
  };
}
