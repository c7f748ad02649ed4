import { useEffect } from 'react';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import { usePortalNomenclature } from '../../core/vocabulary/usePortalNomenclature';
import type { RoutineAccount } from './useRoutineAccount';

/** Keeps the Portal's words on the phone beside its lists: without a connection things are called the same. */
export function useKeptWords({ identity }: RoutineAccount, isOffline: boolean): void {
  const { data: words } = usePortalNomenclature().query;
  useEffect(() => {
    if (!identity || !words || isOffline) return;
    // they come again with every visit
    routineOfflineCoordinator.stageAndPersistNomenclaturas(identity, words).catch(() => {});
  }, [identity, words, isOffline]);
}
