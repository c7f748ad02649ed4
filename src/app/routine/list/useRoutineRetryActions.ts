import { useQueryClient } from '@tanstack/react-query';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import { OFFLINE_LOCAL_PROGRESS_EVENT } from '../../../offline/routine/localProgress';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { invalidateAfterChange } from '../../core/saving/invalidateAfterChange';
import type { RoutineAccount } from '../data/useRoutineAccount';
import type { RoutineLists } from '../data/useRoutineLists';

/** Actions for the buttons that retry a failed load. They may ask for the screen lock. */
export function useRoutineRetryActions(
  { identity }: RoutineAccount,
  { vaultReader, updateCopyStatus }: RoutineLists,
) {
  const cache = useQueryClient();
  return {
    reloadLists() {
      vaultReader.allowUnlockPrompt();
      void invalidateAfterChange(cache, 'routine');
    },
    async storeCopy() {
      if (identity) updateCopyStatus(await routineOfflineCoordinator.retryUnlockAndPersist(identity));
    },
    async reloadLocalWork() {
      // if the worker refuses the screen lock again, the next read reports it
      if (identity) await ensureOfflineScopeUnlocked(identity).catch(() => {});
      window.dispatchEvent(new Event(OFFLINE_LOCAL_PROGRESS_EVENT));
    },
  };
}
