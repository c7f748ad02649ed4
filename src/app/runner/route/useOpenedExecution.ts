import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { PERF_TRACE_ENABLED } from '../../../boot/buildSettings';
import { recordPerfTrace, startPerfFlow } from '../../../boot/perfTrace';
import { MOBILE_WORK_PACKAGE_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { isExecutionGone } from '../../../offline/refusals';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { COPY_PAUSE, hasNoResponse } from '../../core/connection/phoneCopy';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { hasPrefetched, releasePrefetched } from '../../core/routes/prefetchForScreen';
import { type OpenedExecution, saveStrategyOf } from '../opened/openedExecution';
import { isBrought, isCopyGone, isStandIn, openExecution, withdrawnCopy } from './openExecution';
import type { PhonePreparation } from './phonePreparation';

interface Visit {
  id: string;
  identity: OfflineIdentity | null;
  wantsPhone: boolean;
  inspectsLocalData: boolean;
  preparation: PhonePreparation;
}

/** The execution as it can be had now, and kept up to date. */
export function useOpenedExecution({ wantsPhone, preparation, ...visit }: Visit) {
  const { id, identity } = visit;
  const isOffline = useNetworkUnavailable();
  const [prefersPhone, setPrefersPhone] = useState(wantsPhone);
  const [availability, setAvailability] = useState<OfflineAvailability | null>(null);
  const structureKey = executionQueryKeys.structure(id);
  // what an earlier visit has read, or is still reading, lacks what was entered since
  const ownKey = [...structureKey, useId()];
  const [wasAskedAhead] = useState(hasPrefetched);
  const queryKey = wasAskedAhead ? structureKey : ownKey;
  const client = useQueryClient();

  const query = useQuery({
    queryKey,
    // `signal` ends the request with this visit: browsers hold back a second one for the same address until the first
    // has its response, so that the next visit would wait for it
    async queryFn({ signal }) {
      startPerfFlow(PERF_TRACE_ENABLED, 'runner');
      const opened = await openExecution({
        ...visit,
        signal,
        query: { client, queryKey },
        prefersPhone,
        preparation,
        onServerOpened: () => setPrefersPhone(false),
        onAvailability(next) {
          preparation.follow(next);
          setAvailability(next);
        },
      }).catch((failure) => {
        const last = client.getQueryData<OpenedExecution>(queryKey);
        return withdrawnCopy(last, failure) ?? Promise.reject(failure);
      });
      recordPerfTrace('runner', 'READY');
      return opened;
    },
    gcTime: 0,
    refetchOnReconnect: !identity,
    refetchOnWindowFocus: false,
    refetchInterval: ({ state: { data, error } }) =>
      identity !== null && !isOffline && data && isStandIn(data) && !isExecutionGone(error) && COPY_PAUSE,
    // a line that has just returned often drops the first request
    retry: (failures, failure) =>
      failures < 1 &&
      (!identity || (!offlineNetworkUnavailable() && (isCopyGone(failure) || hasNoResponse(failure)))),
  });

  useEffect(releasePrefetched, []);

  const opened = query.data ?? null;
  const isOnServer = opened !== null && saveStrategyOf(opened.execution) === 'server';

  useReconnection(isOffline, () => {
    if (identity && (!opened || isOnServer)) void query.refetch();
  });
  const hasMissed = () => preparation.missed.size > 0;
  useWindowEvent(VAULT_UNLOCKED_EVENT, () => {
    // the phone had no leave to open it, and has it again
    if ((query.isError && !opened) || hasMissed()) void query.refetch();
  });
  useWindowEvent(OFFLINE_OUTBOX_SETTLED_EVENT, () => {
    // as long as answers wait to be sent, the phone can't be told of others
    if (identity && (prefersPhone || hasMissed())) void query.refetch();
  });
  useWindowEvent(MOBILE_WORK_PACKAGE_EVENT, async () => {
    if (!identity) return;
    // opened before the day's download had brought it, it has no copy here whose fate would tell
    if (isOnServer) return void query.refetch();
    // nobody waits for the server to say what the phone has by now
    if (opened || !(await isBrought(identity, id))) return;
    await client.cancelQueries({ queryKey, exact: true }, { silent: true });
    void query.refetch();
  });

  const { refetch } = query;
  return {
    bringUpToDate: useCallback(() => refetch({ throwOnError: true }), [refetch]),
    opened,
    failure: opened ? null : query.error,
    isLoading: query.isLoading,
    availability,
    prefersPhone,
  };
}

function useWindowEvent(name: string, react: () => unknown): void {
  const onEvent = useEffectEvent(react);
  useEffect(() => {
    window.addEventListener(name, onEvent);
    return () => window.removeEventListener(name, onEvent);
  }, [name]);
}

function useReconnection(isOffline: boolean, onReconnected: () => void): void {
  const wasOffline = useRef(isOffline);
  const follow = useEffectEvent(onReconnected);
  useEffect(() => {
    if (wasOffline.current && !isOffline) follow();
    wasOffline.current = isOffline;
  }, [isOffline]);
}
