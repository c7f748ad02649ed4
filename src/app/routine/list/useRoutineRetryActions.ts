import { useQueryClient } from '@tanstack/react-query';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import { OFFLINE_LOCAL_PROGRESS_EVENT } from '../../../offline/routine/localProgress';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import type { RoutineAccount } from '../data/useRoutineAccount';
import type { RoutineLists } from '../data/useRoutineLists';

/** Actions for the buttons that retry a failed load. They may ask for the screen lock. */
export function useRoutineRetryActions(
  { identity }: RoutineAccount,
  { vaultReader, updateOfflineListStatus }: RoutineLists,
) {
  const cache = useQueryClient();
  return {
    reloadLists() {
      vaultReader.allowUnlockPrompt();
      void invalidateQueriesAfterChange(cache, 'routine');
    },
    async storeCopy() {
      if (identity) updateOfflineListStatus(await routineOfflineCoordinator.retryUnlockAndPersist(identity));
    },
    async reloadLocalWork() {
      // if the worker refuses the screen lock again, the next read reports it
      if (identity) await ensureOfflineScopeUnlocked(identity).catch(() => {});
      window.dispatchEvent(new Event(OFFLINE_LOCAL_PROGRESS_EVENT));
    },
  };
}
