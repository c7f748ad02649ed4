import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import {
  type TargetChoice,
  targetChoice,
  targetChoicePageFilters,
} from '../../../../client/records/targetChoice';
import { offlineManualCreationCoordinator } from '../../../../offline/offlineStores';
import { cacheKeys } from '../../../core/cacheKeys';
import { isMissingResponseError, useIsResponseLate } from '../../../core/connection/phoneCopy';
import { useNetworkUnavailable } from '../../../core/connection/useNetworkUnavailable';
import type { GridFilters } from '../../../core/grid/filters/useGridFilters';
import { useServerPagedList } from '../../../core/grid/lists/useServerPagedList';
import { useAuth } from '../../../core/session/authContext';
import { useOfflineIdentity } from '../../../core/session/useOfflineIdentity';
import type { SelectionFilters } from '../selectionFilters';
import { collectTargetFilterOptions, filterTargets, getTargetPage, sortTargets } from './localTargets';
import {
  buildTargetRequestParams,
  SELECTABLE_TARGET_ENDPOINTS,
  type TargetSelectionSource,
} from './selectionSource';

const PAGE_SIZES = [20, 50, 100];

interface SelectableTargetsOptions {
  source: TargetSelectionSource;
  filters: Pick<GridFilters<SelectionFilters>, 'definitions' | 'params' | 'values'>;
  showsUnavailable: boolean;
  /** If set, only these targets are listed. */
  only: TargetChoice[] | null;
}

/** Loads the targets to choose from. For a single execution, a phone without a connection reads them from its copy. */
export function useSelectableTargets(options: SelectableTargetsOptions) {
  const { source, filters, showsUnavailable, only } = options;
  const { definitions, values, params } = filters;
  const user = useAuth().session?.user;
  const cacheKey = [...cacheKeys.planningChoices, 'targets', user?.id, user?.empresa_id];
  const identity = useOfflineIdentity();
  const phone = source.type === 'MANUAL_EXECUTION' ? identity : null;
  const isOffline = useNetworkUnavailable() && phone !== null;
  const server = useServerPagedList({
    endpoint: SELECTABLE_TARGET_ENDPOINTS[source.type],
    row: targetChoice,
    beside: targetChoicePageFilters,
    queryKey: [...cacheKey, source.type],
    filters: {
      params: { ...params, ...buildTargetRequestParams(source, showsUnavailable) },
      // a press on a row of the last search must still clear the former choice
      isTyping: false,
    },
    sortedBy: 'nome',
    pageSizes: PAGE_SIZES,
    enabled: only === null && !isOffline,
    // no retry, as the phone's copy is available at once
    retry: phone ? false : undefined,
  });
  const { query, sort, page, pageSize } = server;
  const isStalled = useIsResponseLate(query);
  const isUnreachable = isOffline || isStalled || isMissingResponseError(query.error);
  const usesPhone = only === null && phone !== null && isUnreachable;
  const phoneCopy = useQuery({
    queryKey: [...cacheKey, 'phone'],
    queryFn: () => (phone ? offlineManualCreationCoordinator.readCachedTargets(phone) : []),
    enabled: usesPhone,
    // reading the copy may open the screen lock prompt, which must not open again if the user cancels it
    refetchOnWindowFocus: false,
    retry: false,
  });

  const localTargets: TargetChoice[] | undefined = only ?? (usesPhone ? phoneCopy.data : undefined);
  const searched = params.busca ?? '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the labels in `definitions` change, which don't affect the result
  const matching = useMemo(
    () => localTargets && sortTargets(filterTargets(localTargets, definitions, values, searched), sort),
    [localTargets, values, searched, sort],
  );
  const keptOptions = useMemo(
    () => phoneCopy.data && collectTargetFilterOptions(phoneCopy.data),
    [phoneCopy.data],
  );
  if (!matching && !usesPhone) {
    return { ...server, rows: query.data && server.rows, filterOptions: server.beside?.filter_options };
  }
  const shown = matching && getTargetPage(matching, page, pageSize);
  if (shown) server.clampPage(shown.total);
  return {
    ...server,
    view: `${server.view} here`,
    /** Undefined until loaded. */
    rows: shown?.items,
    total: shown?.total ?? 0,
    isWaiting: false,
    /** The query that provides the rows, or the error if there are none. */
    query: usesPhone ? phoneCopy : query,
    filterOptions: usesPhone ? keptOptions : server.beside?.filter_options,
  };
}
