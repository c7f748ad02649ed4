import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react';
import { PERF_TRACE_ENABLED } from '../../../boot/buildSettings';
import { recordPerfTrace, startPerfFlow } from '../../../boot/perfTrace';
import { MOBILE_WORK_PACKAGE_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import {
  isRetryableAfterUnlock,
  type OfflineAvailability,
} from '../../../offline/runnerReadiness/unavailableReason';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import { hasAskedAhead, letGoOfAnswers } from '../../core/routes/askedAhead';
import { useNetworkUnavailable } from '../../core/useNetworkUnavailable';
import type { OpenedExecution } from '../opened/openedExecution';
import { isCopyGone, isCopyOutdated, openExecution, withdrawnCopy } from './openExecution';
import type { PhonePreparation } from './phonePreparation';

interface Visit {
  id: string;
  identity: OfflineIdentity | null;
  wantsPhone: boolean;
  inspectsLocalData: boolean;
  preparation: PhonePreparation;
}

/** The execution as it can be had now. A vault that is locked meanwhile takes nothing from the screen. */
export function useOpenedExecution({ wantsPhone, preparation, ...visit }: Visit) {
  const { id, identity } = visit;
  const cache = useQueryClient();
  const [prefersPhone, setPrefersPhone] = useState(wantsPhone);
  const [availability, setAvailability] = useState<OfflineAvailability | null>(null);
  const [last, setLast] = useState<OpenedExecution | null>(null);
  const structureKey = executionQueryKeys.structure(id);
  // what an earlier visit has read, or is still reading, lacks what was entered since
  const ownKey = [...structureKey, useId()];
  const [wasAskedAhead] = useState(hasAskedAhead);

  const query = useQuery({
    queryKey: wasAskedAhead ? structureKey : ownKey,
    // `signal` ends the request with this visit: browsers hold back a second one for the same address until the first
    // is answered, so that the next visit would wait for it
    async queryFn({ signal }) {
      startPerfFlow(PERF_TRACE_ENABLED, 'runner');
      const opened = await openExecution({
        ...visit,
        signal,
        prefersPhone,
        onCopyGone: () => setPrefersPhone(false),
        onAvailability(next) {
          preparation.follow(next);
          setAvailability(next);
        },
      }).catch((failure) => withdrawnCopy(last, failure) ?? Promise.reject(failure));
      recordPerfTrace('runner', 'READY');
      setLast(opened);
      return opened;
    },
    gcTime: 0,
    refetchOnReconnect: !identity,
    refetchOnWindowFocus: false,
    // a line that has just returned often drops the first request
    retry: (failures, failure) =>
      failures < 1 && (!identity || (isCopyGone(failure) && !offlineNetworkUnavailable())),
  });

  useEffect(letGoOfAnswers, []);

  useEffect(() => {
    if (!identity || !prefersPhone) return;
    const onSettled = () => cache.invalidateQueries({ queryKey: executionQueryKeys.structure(id) });
    window.addEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, onSettled);
    return () => window.removeEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, onSettled);
  }, [cache, id, identity, prefersPhone]);

  const isOnlyLocked = query.isError && isRetryableAfterUnlock(query.error);
  const opened = query.data ?? (isOnlyLocked ? last : null);

  useReconnection(async () => {
    if (identity && (!opened || (await isCopyOutdated(identity, opened)))) await query.refetch();
  });
  // the phone had no leave to open it, and has it again
  useWindowEvent(VAULT_UNLOCKED_EVENT, async () => {
    if (query.isError && !opened) await query.refetch();
  });
  // opened before the day's download had brought it, it has no copy here whose fate would tell
  useWindowEvent(MOBILE_WORK_PACKAGE_EVENT, async () => {
    if (identity && opened && (await isCopyOutdated(identity, opened))) await query.refetch();
  });

  return {
    opened,
    failure: opened ? null : query.error,
    isLoading: query.isLoading,
    availability,
    prefersPhone,
  };
}

function useWindowEvent(name: string, react: () => Promise<void>): void {
  const follow = useEffectEvent(react);
  useEffect(() => {
    // the next occasion asks again
    const onEvent = () => void follow().catch(() => {});
    window.addEventListener(name, onEvent);
    return () => window.removeEventListener(name, onEvent);
  }, [name]);
}

function useReconnection(onReconnected: () => Promise<void>): void {
  const isOffline = useNetworkUnavailable();
  const wasOffline = useRef(isOffline);
  const follow = useEffectEvent(onReconnected);
  useEffect(() => {
    // a line that breaks at once returns again
    if (wasOffline.current && !isOffline) follow().catch(() => {});
    wasOffline.current = isOffline;
  }, [isOffline]);
}
