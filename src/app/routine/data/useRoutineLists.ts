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
  /** What the address asks for; the server decides. */
  scope: string | null;
  showsReviews: boolean;
  /** The first download to this phone has not brought everything. */
  onDownloadFailure: (failure: unknown) => void;
}

const DOWNLOAD_LOOK_MS = 15_000;
const SERVER_LOOK_MS = 5000;

const LIST_READING = {
  staleTime: 30_000,
  refetchOnMount: 'always',
  refetchOnWindowFocus: 'always',
  // the page itself notices when the phone's connection comes and goes
  refetchOnReconnect: false,
  retry: (failures: number, failure: Error) =>
    shouldRetryOnce(failures, failure) &&
    !(failure instanceof RoutineOfflineError) &&
    !offlineNetworkUnavailable(),
} as const;

/** The worker's lists, from the server or from this phone. The account stays the same as long as the page is open. */
export function useRoutineLists(account: RoutineAccount, wanted: Wanted) {
  const { reader, identity, authSignature, maySeeExecutions, maySeeReviews } = account;
  const cache = useQueryClient();
  const isOffline = useNetworkUnavailable();
  const [status, noteStatus] = useState<RoutineOfflineStatus | null>(
    () => identity && routineOfflineCoordinator.getStatus(identity),
  );
  const [vaultReader] = useState(
    () =>
      // null says nothing new
      new PageVaultReader(identity, (news) => noteStatus((known) => news ?? known)),
  );

  const isLocalMode = isOfflineLocalMode(isOfflineAuthorityConfigured(), isOffline, status?.mode);
  // one lost request is enough for the phone's copy to step in, and whoever has a connection is then told to find one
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
    // a long download brings executions all the time
    refetchInterval: ({ state }) =>
      state.data?.some((row) => row._awaits_download) ? DOWNLOAD_LOOK_MS : false,
  });
  const reviews = useQuery({
    ...reviewsQuery(reading, scope),
    enabled: maySeeReviews && isScopeSettled && wanted.showsReviews,
  });

  // the phone keeps both lists for times without a connection, and the way from one to the other is short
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
    // without the phone's marks the list is still true
    const phone = { workPackage: mobileWorkPackageCoordinator, answers: answerOutbox };
    const isAway = offlineNetworkUnavailable();
    const index = await readWorkItems(phone, identity, isAway).catch(() => null);
    return index ? markOwnRows(listed, index.items, reader.userId, isAway) : listed;
  });
  if (!offline) void mobileWorkPackageCoordinator.sync(identity).catch(() => {});
  return rows;
}
