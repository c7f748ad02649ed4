import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { recordPerfTrace } from '../../../boot/perfTrace';
import { OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { loadRunnerStructureWithFallback } from '../../../offline/runnerReadiness/openFlow';
import {
  isRetryableAfterUnlock,
  type OfflineAvailability,
} from '../../../offline/runnerReadiness/unavailableReason';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { executionQueryKeys } from '../../core/executions/executionQueries';
import type { OpenedExecution } from '../session/openedExecution';
import { structureLoader } from './openExecution';
import type { PhonePreparation } from './phonePreparation';

interface Visit {
  id: string;
  identity: OfflineIdentity | null;
  prefersPhone: boolean;
  preparation: PhonePreparation;
}

/** The execution as it can be had now. A vault that is locked meanwhile takes nothing from the screen. */
export function useOpenedExecution({ id, identity, prefersPhone, preparation }: Visit) {
  const cache = useQueryClient();
  const [availability, setAvailability] = useState<OfflineAvailability | null>(null);
  const [last, setLast] = useState<OpenedExecution | null>(null);
  const { serverId, usuarioId, empresaId } = identity ?? {};

  const query = useQuery({
    queryKey: identity
      ? [...executionQueryKeys.structure(id), serverId, usuarioId, empresaId]
      : executionQueryKeys.structure(id),
    async queryFn() {
      recordPerfTrace('runner', 'STRUCTURE_READ_START');
      const loader = structureLoader({
        id,
        identity,
        // a browser keeps nothing: it can only ask the server, and say that it can't be reached
        offline: identity !== null && (offlineNetworkUnavailable() || prefersPhone),
        onAvailability(next) {
          preparation.follow(next);
          setAvailability(next);
        },
      });
      const opened = (await loadRunnerStructureWithFallback(loader)) as OpenedExecution;
      recordPerfTrace('runner', 'STRUCTURE_READ_DONE');
      setLast(opened);
      return opened;
    },
    refetchOnMount: 'always',
    // a form opened again from the copy of the last visit would lack what was entered in it
    gcTime: 0,
    refetchOnReconnect: !identity,
    refetchOnWindowFocus: false,
    retry: (failures) => failures < 1 && !identity,
  });

  useEffect(() => {
    if (!identity || !prefersPhone) return;
    const onSettled = () => cache.invalidateQueries({ queryKey: executionQueryKeys.structure(id) });
    window.addEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, onSettled);
    return () => window.removeEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, onSettled);
  }, [cache, id, identity, prefersPhone]);

  const isOnlyLocked = query.isError && isRetryableAfterUnlock(query.error);
  const opened = query.data ?? (isOnlyLocked ? last : null);
  return { opened, failure: opened ? null : query.error, isLoading: query.isLoading, availability };
}
