import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useRef } from 'react';
import { MOBILE_WORK_PACKAGE_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { isRecordOwnedBy } from '../../../offline/vault/transactions/offlineScope';
import { cacheKeys } from '../../core/cacheKeys';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import type { RoutineAccount } from './useRoutineAccount';
import type { RoutineLists } from './useRoutineLists';

/** Throttle in milliseconds: a list that always fails would otherwise cause endless refetching. */
const REFETCH_PAUSE_MS = 60_000;

/** Refetches the worker's lists after changes on this phone, a return to the app or a change of the connection. */
export function useRefetchRoutineOnChange({ identity }: RoutineAccount, lists: RoutineLists) {
  const { vaultReader, isOffline, isLocalMode } = lists;
  const cache = useQueryClient();

  const onLocalWorkChange = useEffectEvent((event: Event) => {
    const isOwn = identity && isRecordOwnedBy((event as CustomEvent).detail, identity);
    if (isOwn) void invalidateQueriesAfterChange(cache, 'phoneWork');
  });
  const onAppResume = useEffectEvent(() => {
    vaultReader.onAppResume();
    void invalidateQueriesAfterChange(cache, 'routine');
  });
  // reloads failed lists and stores the loaded ones, as neither was possible while the vault was closed
  const onVaultUnlock = useEffectEvent(async () => {
    for (const list of [lists.scopes, lists.executions, lists.reviews]) {
      if (list.isError) void list.refetch({ cancelRefetch: false });
    }
    if (identity)
      vaultReader.updateOfflineListStatus(await routineOfflineCoordinator.retryUnlockAndPersist(identity));
  });
  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    window.addEventListener(MOBILE_WORK_PACKAGE_EVENT, (event) => onLocalWorkChange(event), { signal });
    // `isRound` means that the offline grant was renewed: lists that failed without it can load now
    const onOutboxSettled = (event: WindowEventMap[typeof OFFLINE_OUTBOX_SETTLED_EVENT]) =>
      event.detail.isRound && onLocalWorkChange(event);
    window.addEventListener(OFFLINE_OUTBOX_SETTLED_EVENT, onOutboxSettled, { signal });
    window.addEventListener('tovalin-offline-resume', () => onAppResume(), { signal });
    window.addEventListener(VAULT_UNLOCKED_EVENT, () => onVaultUnlock(), { signal });
    return () => listening.abort();
  }, []);

  const wasOffline = useRef(isOffline);
  useEffect(() => {
    if (wasOffline.current !== isOffline) void invalidateQueriesAfterChange(cache, 'routine');
    wasOffline.current = isOffline;
  }, [isOffline, cache]);

  // when the server responds again, refetches the lists that were loaded from the phone
  const wasLocalMode = useRef(isLocalMode);
  const nextRefetchAt = useRef(0);
  useEffect(() => {
    const isServerBack = wasLocalMode.current && !isLocalMode;
    wasLocalMode.current = isLocalMode;
    if (!isServerBack) return;
    const refetchLists = async () => {
      nextRefetchAt.current = performance.now() + REFETCH_PAUSE_MS;
      const keys = [cacheKeys.routine, cacheKeys.routineReviews];
      await Promise.all(
        keys.map((queryKey) => cache.invalidateQueries({ queryKey }, { cancelRefetch: false })),
      );
      // ends the throttling if all lists have loaded
      const status = vaultReader.identity && routineOfflineCoordinator.getStatus(vaultReader.identity);
      if (status?.mode !== 'offline-local') nextRefetchAt.current = 0;
    };
    const timer = setTimeout(refetchLists, nextRefetchAt.current - performance.now());
    return () => clearTimeout(timer);
  }, [isLocalMode, cache, vaultReader]);
}
