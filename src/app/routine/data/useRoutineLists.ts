import { type QueryClient, type QueryFunctionContext, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useState } from 'react';
import { isOfflineLocalMode } from '../../../form/executionLists/routineDecisions';
import { effectiveRoutineScope, type RoutineScope } from '../../../form/executionLists/routineParameters';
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
import { readList, readScopes } from './listReads';
import { PageVaultReader } from './PageVaultReader';
import { routineKeys } from './routineKeys';
import type { RoutineListRow } from './rows/routineRows';
import type { RoutineAccount } from './useRoutineAccount';
import { awaitingDownload, markOwnRows, readWorkIndex, readWorkItems, type WorkIndexRead } from './workIndex';

interface Wanted {
  /** The scope in the page's URL, which the server may not allow. */
  scope: string | null;
  showsReviews: boolean;
  /** Called if the first download of the work package fails or is incomplete. */
  onDownloadFailure: (failure: unknown) => void;
}

const DOWNLOAD_LOOK_MS = 15_000;
const SERVER_LOOK_MS = 5000;

const LIST_READING = {
  staleTime: 30_000,
  refetchOnMount: 'always',
  refetchOnWindowFocus: 'always',
  // `useRefetchOnChange` refetches when the connection changes
  refetchOnReconnect: false,
  retry: (failures: number, failure: Error) =>
    shouldRetryOnce(failures, failure) &&
    !(failure instanceof RoutineOfflineError) &&
    !offlineNetworkUnavailable(),
} as const;

/** Loads the worker's lists from the server or the phone. `account` must not change while the page is open. */
export function useRoutineLists(account: RoutineAccount, wanted: Wanted) {
  const { reader, identity, authSignature, maySeeExecutions, maySeeReviews } = account;
  const cache = useQueryClient();
  const isOffline = useNetworkUnavailable();
  const [status, noteStatus] = useState<RoutineOfflineStatus | null>(
    () => identity && routineOfflineCoordinator.getStatus(identity),
  );
  const [vaultReader] = useState(
    () =>
      // null keeps the previous status
      new PageVaultReader(identity, (news) => noteStatus((known) => news ?? known)),
  );

  const isLocalMode = isOfflineLocalMode(isOfflineAuthorityConfigured(), isOffline, status?.mode);
  // one failed request switches the page to the phone's copy: polls until the server responds again
  const looksForServer = isLocalMode && !isOffline;
  const scopes = useQuery({
    ...LIST_READING,
    queryKey: routineKeys.scope(reader, authSignature),
    queryFn: (query) => readScopes(vaultReader, query),
    enabled: maySeeExecutions || maySeeReviews,
    staleTime: 60_000,
    refetchOnMount: true,
    refetchInterval: looksForServer ? SERVER_LOOK_MS : false,
  });
  const { refetch: askServer } = scopes;
  useEffect(() => {
    if (looksForServer) void askServer({ cancelRefetch: false });
  }, [looksForServer, askServer]);
  const allowedScopes: RoutineScope[] = scopes.data?.allowed ?? ['PROPRIAS'];
  const scope = effectiveRoutineScope(wanted.scope, allowedScopes);
  const isScopeSettled = wanted.scope !== 'EQUIPE' || !scopes.isPending;

  const reading = { cache, vaultReader, account, onDownloadFailure: wanted.onDownloadFailure };
  const executions = useQuery({
    ...executionsQuery(reading, scope),
    enabled: maySeeExecutions && isScopeSettled,
    // polls while the first download adds executions
    refetchInterval: ({ state }) =>
      state.data?.some((row) => row._awaits_download) ? DOWNLOAD_LOOK_MS : false,
  });
  const reviews = useQuery({
    ...reviewsQuery(reading, scope),
    enabled: maySeeReviews && isScopeSettled && wanted.showsReviews,
  });

  // prefetches the other scope, to switch faster and to store both lists for offline use
  const prepareOther = useEffectEvent((other: RoutineScope) => {
    if (maySeeExecutions) void cache.prefetchQuery(executionsQuery(reading, other));
    if (maySeeReviews) void cache.prefetchQuery(reviewsQuery(reading, other));
  });
  const hasOther = identity !== null && !isOffline && allowedScopes.includes('EQUIPE');
  useEffect(() => {
    if (hasOther) prepareOther(scope === 'EQUIPE' ? 'PROPRIAS' : 'EQUIPE');
  }, [hasOther, scope]);

  return {
    vaultReader,
    status,
    noteStatus,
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

interface Reading {
  cache: QueryClient;
  vaultReader: PageVaultReader;
  account: RoutineAccount;
  onDownloadFailure: (failure: unknown) => void;
}

const executionsQuery = (reading: Reading, scope: RoutineScope) => ({
  ...LIST_READING,
  queryKey: routineKeys.executions(reading.account.reader, scope),
  queryFn: (query: QueryFunctionContext) => readExecutions(reading, scope, query),
});

const reviewsQuery = ({ account, vaultReader }: Reading, scope: RoutineScope) => ({
  ...LIST_READING,
  queryKey: routineKeys.reviews(account.reader, scope),
  queryFn: (query: QueryFunctionContext) => readList(vaultReader, 'revisoes', scope, query),
});

async function readExecutions(
  { cache, vaultReader, account, onDownloadFailure }: Reading,
  scope: RoutineScope,
  query: QueryFunctionContext,
): Promise<RoutineListRow[]> {
  const { reader, identity, authSignature } = account;
  const offline = offlineNetworkUnavailable();
  if (!identity) return readList(vaultReader, 'execucoes', scope, query);

  if (scope === 'PROPRIAS') {
    const indexKey = routineKeys.workIndex(reader, scope);
    const isKnown = cache.getQueryState(indexKey)?.isInvalidated === false;
    const read = await readWorkIndex(
      {
        workPackage: mobileWorkPackageCoordinator,
        answers: answerOutbox,
        unlocked: vaultReader.unlocked,
        readServerList: () => readList(vaultReader, 'execucoes', scope, query, awaitingDownload),
        onDownloadFailure,
      },
      {
        identity,
        authSignature,
        offline,
        shown: cache.getQueryData(routineKeys.executions(reader, scope)),
        lastRead: isKnown ? cache.getQueryData<WorkIndexRead>(indexKey) : undefined,
      },
    );
    cache.setQueryData(indexKey, read);
    return read.rows;
  }

  const rows = await readList(vaultReader, 'execucoes', scope, query, async (listed) => {
    // if the vault can't be read, the rows are shown without the phone's marks
    const phone = { workPackage: mobileWorkPackageCoordinator, answers: answerOutbox };
    const isAway = offlineNetworkUnavailable();
    const index = await readWorkItems(phone, identity, isAway).catch(() => null);
    return index ? markOwnRows(listed, index.items, reader.userId, isAway) : listed;
  });
  if (!offline) void mobileWorkPackageCoordinator.sync(identity).catch(() => {});
  return rows;
}
