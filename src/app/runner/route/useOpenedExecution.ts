import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { PERF_TRACE_ENABLED } from '../../../boot/buildSettings';
import { recordPerfTrace, startPerfFlow } from '../../../boot/perfTrace';
import { MOBILE_WORK_PACKAGE_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { isExecutionNotFoundError } from '../../../offline/refusals';
import type { OfflineAvailability } from '../../../offline/runnerReadiness/unavailableReason';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { COPY_REFETCH_INTERVAL, isMissingResponseError } from '../../core/connection/phoneCopy';
import { useNetworkUnavailable } from '../../core/connection/useNetworkUnavailable';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { hasPrefetchedData, releasePrefetchedData } from '../../core/routes/prefetchForScreen';
import { type OpenedExecution, saveStrategyOf, startsWithFirstAnswer } from '../opened/openedExecution';
import {
  isExecutionDownloaded,
  isExecutionMissingOnPhone,
  isShownUntilServerResponds,
  markExecutionAsWithdrawn,
  openExecution,
} from './openExecution';
import type { PhonePreparation } from './phonePreparation';

interface OpenedExecutionOptions {
  id: string;
  identity: OfflineIdentity | null;
  wantsPhone: boolean;
  inspectsLocalData: boolean;
  preparation: PhonePreparation;
}

/** Opens an execution from the server or the phone, and keeps it up to date. */
export function useOpenedExecution({ wantsPhone, preparation, ...options }: OpenedExecutionOptions) {
  const { id, identity } = options;
  const isOffline = useNetworkUnavailable();
  const [prefersPhone, setPrefersPhone] = useState(wantsPhone);
  const [availability, setAvailability] = useState<OfflineAvailability | null>(null);
  const structureKey = executionQueryKeys.structure(id);
  // a query key for this screen alone, as data cached by an earlier screen may lack newer answers
  const ownKey = [...structureKey, useId()];
  const [isPrefetched] = useState(hasPrefetchedData);
  const queryKey = isPrefetched ? structureKey : ownKey;
  const client = useQueryClient();

  const query = useQuery({
    queryKey,
    // `signal` aborts the request when the screen closes: browsers delay a second request to the same address until the
    // first has its response
    async queryFn({ signal }) {
      startPerfFlow(PERF_TRACE_ENABLED, 'runner');
      const opened = await openExecution({
        ...options,
        signal,
        query: { client, queryKey },
        prefersPhone,
        preparation,
        onServerOpened: () => setPrefersPhone(false),
        onAvailability(next) {
          preparation.onOfflineAvailabilityChange(next);
          setAvailability(next);
        },
      }).catch((failure) => {
        const last = client.getQueryData<OpenedExecution>(queryKey);
        return markExecutionAsWithdrawn(last, failure) ?? Promise.reject(failure);
      });
      recordPerfTrace('runner', 'READY');
      return opened;
    },
    gcTime: 0,
    refetchOnReconnect: !identity,
    refetchOnWindowFocus: false,
    refetchInterval: ({ state: { data, error } }) =>
      identity !== null &&
      !isOffline &&
      data &&
      isShownUntilServerResponds(data) &&
      !isExecutionNotFoundError(error) &&
      COPY_REFETCH_INTERVAL,
    // the first request after a reconnection often fails
    retry: (failures, failure) =>
      failures < 1 &&
      (!identity ||
        (!offlineNetworkUnavailable() &&
          (isExecutionMissingOnPhone(failure) || isMissingResponseError(failure)))),
  });

  useEffect(releasePrefetchedData, []);

  const opened = query.data ?? null;
  const isOnServer = opened !== null && saveStrategyOf(opened.execution) === 'server';

  useReconnectListener(isOffline, () => {
    if (identity && (!opened || isOnServer)) void query.refetch();
  });
  const isPhoneMissingAnswers = () => preparation.answersMissingOnPhone.size > 0;
  useWindowEventListener(VAULT_UNLOCKED_EVENT, () => {
    // opening may have failed because the vault was locked
    if ((query.isError && !opened) || isPhoneMissingAnswers()) void query.refetch();
  });
  useWindowEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, () => {
    // the phone's copy can only be updated once no answers wait to be sent
    if (identity && (prefersPhone || isPhoneMissingAnswers())) void query.refetch();
  });
  useWindowEventListener(MOBILE_WORK_PACKAGE_EVENT, async () => {
    if (!identity) return;
    // without a copy on this phone, only the server knows whether the execution has changed
    if (isOnServer) return void query.refetch();
    // if the work package has downloaded the execution, it opens from the phone instead of waiting for the server
    if (opened || !(await isExecutionDownloaded(identity, id))) return;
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
    // with an offline start, only the phone's copy can be filled
    prefersPhone: prefersPhone || (opened !== null && startsWithFirstAnswer(opened.execution)),
  };
}

function useWindowEventListener(name: string, react: () => unknown): void {
  const onEvent = useEffectEvent(react);
  useEffect(() => {
    window.addEventListener(name, onEvent);
    return () => window.removeEventListener(name, onEvent);
  }, [name]);
}

function useReconnectListener(isOffline: boolean, onReconnected: () => void): void {
  const wasOffline = useRef(isOffline);
  const follow = useEffectEvent(onReconnected);
  useEffect(() => {
    if (wasOffline.current && !isOffline) follow();
    wasOffline.current = isOffline;
  }, [isOffline]);
}
