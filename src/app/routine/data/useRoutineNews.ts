import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';
import { MOBILE_WORK_PACKAGE_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { isOwnRecord } from '../../../offline/vault/transactions/offlineScope';
import { cacheKeys } from '../../core/cacheKeys';
import { invalidateAfterChange } from '../../core/saving/invalidateAfterChange';
import type { RoutineAccount } from './useRoutineAccount';
import type { RoutineLists } from './useRoutineLists';

/** Milliseconds. Where one list keeps failing by itself, each try shows the phone's copies again. */
const READING_PAUSE = 60_000;

/** Reads the lists again when something has happened to them. */
export function useRoutineNews({ identity }: RoutineAccount, lists: RoutineLists) {
  const { vaultReader, isOffline, isLocalMode } = lists;
  const cache = useQueryClient();

  const followWork = useEffectEvent((event: Event) => {
    const isOwn = identity && isOwnRecord((event as CustomEvent).detail, identity);
    if (isOwn) void invalidateAfterChange(cache, 'phoneWork');
  });
  const followResume = useEffectEvent(() => {
    vaultReader.noteReturn();
    void invalidateAfterChange(cache, 'routine');
  });
  // a closed vault has kept some from being read, and others from being stored
  const followUnlock = useEffectEvent(async () => {
    for (const list of [lists.scopes, lists.executions, lists.reviews]) {
      if (list.isError) void list.refetch({ cancelRefetch: false });
    }
    if (identity) vaultReader.noteStatus(await routineOfflineCoordinator.retryUnlockAndPersist(identity));
  });
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener(MOBILE_WORK_PACKAGE_EVENT, (event) => followWork(event), { signal });
    // a round has renewed the permission that these lists may have waited for
    const followRound = (event: WindowEventMap[typeof OFFLINE_OUTBOX_SETTLED_EVENT]) =>
      event.detail.isRound && followWork(event);
    window.addEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, followRound, { signal });
    window.addEventListener('tovalin-offline-resume', () => followResume(), { signal });
    window.addEventListener(VAULT_UNLOCKED_EVENT, () => followUnlock(), { signal });
    return () => listening.abort();
  }, []);

  const wasOffline = useRef(isOffline);
  useEffect(() => {
    if (wasOffline.current !== isOffline) void invalidateAfterChange(cache, 'routine');
    wasOffline.current = isOffline;
  }, [isOffline, cache]);

  // the server responds again: a list that had lost its response shows the phone's copy until it is read anew
  const wasLocalMode = useRef(isLocalMode);
  const nextReading = useRef(0);
  useEffect(() => {
    const isBack = wasLocalMode.current && !isLocalMode;
    wasLocalMode.current = isLocalMode;
    if (!isBack) return;
    const readAnew = async () => {
      nextReading.current = performance.now() + READING_PAUSE;
      const keys = [cacheKeys.routine, cacheKeys.routineReviews];
      await Promise.all(
        keys.map((queryKey) => cache.invalidateQueries({ queryKey }, { cancelRefetch: false })),
      );
      // with nothing lost again, the line was at fault and not the list
      const status = vaultReader.identity && routineOfflineCoordinator.getStatus(vaultReader.identity);
      if (status?.mode !== 'offline-local') nextReading.current = 0;
    };
    const timer = setTimeout(readAnew, nextReading.current - performance.now());
    return () => clearTimeout(timer);
  }, [isLocalMode, cache, vaultReader]);
}
