import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';
import type { NativeScope } from '../../../native/tovalinOffline';
import { MOBILE_WORK_PACKAGE_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { renewExecutionLists, renewRoutine } from './routineKeys';
import type { RoutineAccount } from './useRoutineAccount';
import type { RoutineLists } from './useRoutineLists';

/** Reads the lists again when something has happened to them. */
export function useRoutineNews({ identity }: RoutineAccount, { desk, isOffline }: RoutineLists) {
  const cache = useQueryClient();

  const isMine = (event: Event) => {
    const { detail } = event as CustomEvent<NativeScope | null>;
    return (
      identity !== null &&
      detail?.serverId === identity.serverId &&
      detail.usuarioId === identity.usuarioId &&
      detail.empresaId === identity.empresaId
    );
  };
  const followWork = useEffectEvent((event: Event) => {
    if (isMine(event)) void renewExecutionLists(cache);
  });
  const followResume = useEffectEvent(() => {
    desk.permitPrompt();
    void renewRoutine(cache);
  });
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    for (const news of [MOBILE_WORK_PACKAGE_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT]) {
      window.addEventListener(news, (event) => followWork(event), { signal });
    }
    window.addEventListener('tovalin-offline-resume', () => followResume(), { signal });
    return () => listening.abort();
  }, []);

  const wasOffline = useRef(isOffline);
  useEffect(() => {
    if (wasOffline.current !== isOffline) void renewRoutine(cache);
    wasOffline.current = isOffline;
  }, [isOffline, cache]);
}
