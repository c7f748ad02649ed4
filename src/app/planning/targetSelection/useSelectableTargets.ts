import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { normaliseError } from '../../../client/errors';
import { offlineManualCreationCoordinator } from '../../../offline/offlineStores';
import { readAllPages } from '../../core/grid/exports/readAllPages';
import type { GridFilters } from '../../core/grid/filters/useGridFilters';
import { useListPlace } from '../../core/grid/lists/gridList';
import { useAuth } from '../../core/session/authContext';
import { useNetworkUnavailable } from '../../core/useNetworkUnavailable';
import { useOfflineIdentity } from '../useOfflineIdentity';
import type { SelectionFilters } from './selectionFilters';
import { readTargetPage, sourceParams, type TargetSelectionSource } from './selectionSource';
import type { TargetChoice } from './targetChoice';
import { filterOptionsOf, pageOf, sortTargets, targetTest } from './targetsHere';

const PAGE_SIZES = [20, 50, 100];
const LARGEST_PAGE = 100;

interface SelectableTargetsOptions {
  source: TargetSelectionSource;
  filters: Pick<GridFilters<SelectionFilters>, 'params' | 'values'>;
  showsUnavailable: boolean;
  /** Given to look at these alone. */
  only: TargetChoice[] | null;
}

/** The targets to choose from: the server's or, where a single execution is created on a phone, the phone's own. */
export function useSelectableTargets(options: SelectableTargetsOptions) {
  const { source, filters, showsUnavailable, only } = options;
  const { values, params } = filters;
  const user = useAuth().session?.user;
  const cacheKey = ['target-selection-dialog', user?.id, user?.empresa_id];
  const place = useListPlace(JSON.stringify([params, showsUnavailable, only !== null]), 'nome', PAGE_SIZES);
  const { sort, page, pageSize } = place;
  const query = {
    ...params,
    ...sourceParams(source, showsUnavailable),
    sort: sort.key,
    direction: sort.direction,
  };
  const request = { ...query, page: page + 1, limit: pageSize };

  const identity = useOfflineIdentity();
  const phone = source.type === 'MANUAL_EXECUTION' ? identity : null;
  const isOffline = useNetworkUnavailable() && phone !== null;
  const server = useQuery({
    queryKey: [...cacheKey, source.type, request],
    queryFn: ({ signal }) => readTargetPage(source, request, signal),
    enabled: only === null && !isOffline,
    placeholderData: keepPreviousData,
    // the phone's copy is there at once
    retry: phone ? false : 1,
  });
  const isUnanswered = server.isError && normaliseError(server.error).isNetworkError === true;
  const usesPhone = only === null && phone !== null && (isOffline || isUnanswered);
  const kept = useQuery({
    queryKey: [...cacheKey, 'phone'],
    queryFn: () => (phone ? offlineManualCreationCoordinator.readCachedTargets(phone) : []),
    enabled: usesPhone,
    // the screen lock covers the page: whoever has refused to pass it is not asked again as soon as they are back
    refetchOnWindowFocus: false,
    retry: false,
  });

  const here: TargetChoice[] | undefined = only ?? (usesPhone ? kept.data : undefined);
  const matching = useMemo(
    () => here && sortTargets(here.filter(targetTest(values, params.busca ?? '')), sort),
    [here, values, params.busca, sort],
  );
  const keptOptions = useMemo(() => kept.data && filterOptionsOf(kept.data), [kept.data]);
  const shown = matching ? pageOf(matching, page, pageSize) : usesPhone ? undefined : server.data;
  const isWaiting = !matching && server.isPlaceholderData;
  if (shown && !isWaiting) place.stayWithin(shown.total);

  return {
    ...place,
    /** Undefined until there is something to show, be it an empty list. */
    rows: shown?.items,
    total: shown?.total ?? 0,
    isWaiting,
    /** Whoever has to answer for what is missing. */
    query: usesPhone ? kept : server,
    filterOptions: usesPhone ? keptOptions : server.data?.filter_options,
    params: query,
    /** Everything that the filters find and that can be chosen. */
    readAll: (signal: AbortSignal) =>
      readAllPages<TargetChoice>({
        signal,
        readPage: async (number) => {
          const whole = { ...query, page: number, limit: LARGEST_PAGE };
          const { items: rows, total } = await readTargetPage(source, whole, signal);
          return { rows, total };
        },
      }),
  };
}

export type SelectableTargets = ReturnType<typeof useSelectableTargets>;
