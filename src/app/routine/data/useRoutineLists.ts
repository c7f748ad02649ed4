/*
 * Loads a worker's scopes, executions and reviews as three queries, which are answered by the
 * server or from the phone's storage. The scopes decide which scope the other two load, so a page
 * that asks for `EQUIPE` waits for them. All loads share one `PageVaultReader`, which reports the
 * offline status back into state; that status helps to decide whether the page is in local mode
 * and has to poll the server. For executions, `loadExecutionRows` can also combine the rows with
 * the work package on the phone.
 */
import { type QueryClient, type QueryFunctionContext, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { WORK_PACKAGE_ENABLED } from '../../../boot/buildSettings';
import { isOfflineLocalMode } from '../../../form/executionLists/routineDecisions';
import { effectiveRoutineScope, type RoutineScope } from '../../../form/executionLists/routineParameters';
import { loadAutomaticPreparation } from '../../../offline/dormant/automaticPreparation/loadAutomaticPreparation';
import {
  answerOutbox,
  mobileWorkPackageCoordinator,
  routineOfflineCoordinator,
} from '../../../offline/offlineStores';
import type { RoutineOfflineStatus } from '../../../offline/routine/routineCoordinator';
import { RoutineOfflineError } from '../../../offline/routine/routinePermission';
import {
  isOfflineAuthorityConfigured,
  offlineNetworkUnavailable,
} from '../../../offline/vault/offlineAvailability';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { shouldRetryOnce } from '../../core/queryClient';
import { loadRoutineRows, loadRoutineScopes } from './loadRoutineLists';
import { PageVaultReader } from './PageVaultReader';
import { routineKeys } from './routineKeys';
import type { RoutineListRow } from './rows/routineRows';
import type { RoutineAccount } from './useRoutineAccount';
import {
  addWorkPackageStatusToRows,
  loadOwnExecutions,
  markRowsAsAwaitingDownload,
  readWorkPackageItems,
  type WorkIndexResult,
} from './workIndex';

interface RoutineListOptions {
  /** The scope in the page's URL, which the server may not allow. */
  scope: string | null;
  showsReviews: boolean;
  /** Called if the first download of the work package fails or is incomplete. */
  onDownloadFailure: (failure: unknown) => void;
}

const DOWNLOAD_POLL_MS = 15_000;
/**
 * Used by the scopes query alone; the executions and reviews aren't polled to find out whether the
 * server responds.
 */
const SERVER_POLL_MS = 5000;

const LIST_QUERY_OPTIONS = {
  staleTime: 30_000,
  refetchOnMount: 'always',
  refetchOnWindowFocus: 'always',
  // `useRefetchRoutineOnChange` refetches when the connection changes
  refetchOnReconnect: false,
  // A `RoutineOfflineError` isn't retried, nor is any failure while the network is unavailable, so
  // the page shows these at once.
  retry: (failures: number, failure: Error) =>
    shouldRetryOnce(failures, failure) &&
    !(failure instanceof RoutineOfflineError) &&
    !offlineNetworkUnavailable(),
} as const;

/** Loads the worker's lists from the server or the phone. `account` must not change while the page is open. */
export function useRoutineLists(account: RoutineAccount, options: RoutineListOptions) {
  const { session, identity, authSignature, maySeeExecutions, maySeeReviews } = account;
  const cache = useQueryClient();
  const isOffline = useNetworkUnavailable();
  const [status, updateOfflineListStatus] = useState<RoutineOfflineStatus | null>(
    () => identity && routineOfflineCoordinator.getStatus(identity),
  );
  // Held in state so that one reader lasts as long as the page. It captures the `identity` of the
  // first render and would go on using it if the account changed.
  const [vaultReader] = useState(
    () =>
      // null keeps the previous status
      new PageVaultReader(identity, (news) => updateOfflineListStatus((known) => news ?? known)),
  );

  const isLocalMode = isOfflineLocalMode(isOfflineAuthorityConfigured(), isOffline, status?.mode);
  // after a failed request, the page shows the lists stored on the phone, and polls the server until it responds
  const pollsServer = isLocalMode && !isOffline;
  // Unlike the other two lists, the scopes are refetched on mount only if they are older than a
  // minute.
  const scopes = useQuery({
    ...LIST_QUERY_OPTIONS,
    queryKey: routineKeys.scope(session, authSignature),
    queryFn: (query) => loadRoutineScopes(vaultReader, query),
    enabled: maySeeExecutions || maySeeReviews,
    staleTime: 60_000,
    refetchOnMount: true,
    refetchInterval: pollsServer ? SERVER_POLL_MS : false,
  });
  const { refetch: refetchScopes } = scopes;
  // The interval first fires after 5 seconds, so this asks the server right away. With
  // `cancelRefetch: false`, a request that is already running is kept instead of restarted.
  useEffect(() => {
    if (pollsServer) void refetchScopes({ cancelRefetch: false });
  }, [pollsServer, refetchScopes]);
  // Until the scopes have loaded, or if they fail without earlier data, only `PROPRIAS` counts as
  // allowed.
  const allowedScopes: RoutineScope[] = scopes.data?.allowed ?? ['PROPRIAS'];
  const scope = effectiveRoutineScope(options.scope, allowedScopes);
  // Without this wait, a request for `EQUIPE` would be judged by the fallback above before the
  // real answer is in. A failed scopes request ends the wait too, because `isPending` is then
  // false.
  const isScopeKnown = options.scope !== 'EQUIPE' || !scopes.isPending;

  const queryDeps = { cache, vaultReader, account, onDownloadFailure: options.onDownloadFailure };
  // The polling stops with the first result in which no row has `_awaits_download`, and doesn't
  // start while there is no data.
  const executions = useQuery({
    ...executionsQueryOptions(queryDeps, scope),
    enabled: maySeeExecutions && isScopeKnown,
    // polls while the first download adds executions
    refetchInterval: ({ state }) =>
      state.data?.some((row) => row._awaits_download) ? DOWNLOAD_POLL_MS : false,
  });
  const reviews = useQuery({
    ...reviewsQueryOptions(queryDeps, scope),
    enabled: maySeeReviews && isScopeKnown && options.showsReviews,
  });

  // prefetches the other scope, to switch faster and to store both lists for offline use
  const prefetchOtherScope = useEffectEvent((other: RoutineScope) => {
    // `prefetchQuery` doesn't reject, and skips a list that is younger than the `staleTime` of 30
    // seconds.
    if (maySeeExecutions) void cache.prefetchQuery(executionsQueryOptions(queryDeps, other));
    // Doesn't depend on `showsReviews`, so reviews of the other scope are fetched even while the
    // page shows none.
    if (maySeeReviews) void cache.prefetchQuery(reviewsQueryOptions(queryDeps, other));
  });
  const shouldPrefetch = identity !== null && !isOffline && allowedScopes.includes('EQUIPE');
  // Runs again when the scope changes: after a switch to `EQUIPE` it prefetches `PROPRIAS`, and
  // the reverse.
  useEffect(() => {
    if (shouldPrefetch) prefetchOtherScope(scope === 'EQUIPE' ? 'PROPRIAS' : 'EQUIPE');
  }, [shouldPrefetch, scope]);

  return {
    vaultReader,
    status,
    updateOfflineListStatus,
    isOffline,
    isLocalMode,
    scopes,
    allowedScopes,
    scope,
    executions,
    reviews,
  };
}

export type RoutineLists = ReturnType<typeof useRoutineLists>;

interface QueryDeps {
  cache: QueryClient;
  vaultReader: PageVaultReader;
  account: RoutineAccount;
  onDownloadFailure: (failure: unknown) => void;
}

/**
 * Shared by `useQuery` and the prefetch, so that both fill the same cache entry for a session and
 * scope. With differing keys, a switch of scope wouldn't find the prefetched rows.
 */
const executionsQueryOptions = (queryDeps: QueryDeps, scope: RoutineScope) => ({
  ...LIST_QUERY_OPTIONS,
  queryKey: routineKeys.executions(queryDeps.account.session, scope),
  queryFn: (query: QueryFunctionContext) => loadExecutionRows(queryDeps, scope, query),
});

const reviewsQueryOptions = ({ account, vaultReader }: QueryDeps, scope: RoutineScope) => ({
  ...LIST_QUERY_OPTIONS,
  queryKey: routineKeys.reviews(account.session, scope),
  queryFn: (query: QueryFunctionContext) => loadRoutineRows(vaultReader, 'revisoes', scope, query),
});

/**
 * Without an identity, returns the list with no offline status. With work packages disabled, the
 * automatic preparation marks the rows. Otherwise `PROPRIAS` is built by `loadOwnExecutions` from
 * the phone's index and the server's list, while `EQUIPE` takes the listed rows and adds the
 * phone's status to them.
 */
async function loadExecutionRows(
  { cache, vaultReader, account, onDownloadFailure }: QueryDeps,
  scope: RoutineScope,
  query: QueryFunctionContext,
): Promise<RoutineListRow[]> {
  const { session, identity, authSignature } = account;
  const offline = offlineNetworkUnavailable();
  if (!identity) return loadRoutineRows(vaultReader, 'execucoes', scope, query);
  if (!WORK_PACKAGE_ENABLED) {
    const { prepareListIfDue, markPreparedExecutions } = await loadAutomaticPreparation();
    return loadRoutineRows(vaultReader, 'execucoes', scope, query, (listed) => {
      // Only the worker's own list starts a preparation; rows of `EQUIPE` are just marked.
      if (scope === 'PROPRIAS') prepareListIfDue(listed);
      // if the vault can't be read, shows the rows without their offline status
      const mark = () => markPreparedExecutions(identity, listed);
      return vaultReader.withOpenVault(identity, mark).catch(() => listed);
    });
  }

  if (scope === 'PROPRIAS') {
    const indexKey = routineKeys.workIndex(session, scope);
    // A missing entry gives `undefined` and so counts as invalid, like an invalidated one. In both
    // cases `lastRead` is left out, and the earlier result can't be reused.
    const isIndexValid = cache.getQueryState(indexKey)?.isInvalidated === false;
    const read = await loadOwnExecutions(
      {
        workPackage: mobileWorkPackageCoordinator,
        answers: answerOutbox,
        withOpenVault: vaultReader.withOpenVault,
        readServerList: () =>
          loadRoutineRows(vaultReader, 'execucoes', scope, query, markRowsAsAwaitingDownload),
        onDownloadFailure,
      },
      {
        identity,
        authSignature,
        offline,
        shown: cache.getQueryData(routineKeys.executions(session, scope)),
        lastRead: isIndexValid ? cache.getQueryData<WorkIndexResult>(indexKey) : undefined,
      },
    );
    // Becomes `lastRead` of the next load. Writing it also clears the invalidated mark, so the
    // index is valid again until the next invalidation.
    cache.setQueryData(indexKey, read);
    return read.rows;
  }

  const rows = await loadRoutineRows(vaultReader, 'execucoes', scope, query, async (listed) => {
    // if the vault can't be read, shows the rows without their offline status
    const phone = { workPackage: mobileWorkPackageCoordinator, answers: answerOutbox };
    // Checked anew, as the connection may have changed since `offline` was set before the request.
    const isOfflineNow = offlineNetworkUnavailable();
    const index = await readWorkPackageItems(phone, identity, isOfflineNow).catch(() => null);
    return index ? addWorkPackageStatusToRows(listed, index.items, session.userId, isOfflineNow) : listed;
  });
  // Starts once the rows are ready and isn't awaited, so a slow or failed download neither delays
  // nor breaks the list.
  if (!offline) void mobileWorkPackageCoordinator.sync(identity).catch(() => {});
  return rows;
}
