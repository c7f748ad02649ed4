import { useQueryClient } from '@tanstack/react-query';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import { OFFLINE_LOCAL_PROGRESS_EVENT } from '../../../offline/routine/localProgress';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { invalidateAfterChange } from '../../core/saving/invalidateAfterChange';
import type { RoutineAccount } from '../data/useRoutineAccount';
import type { RoutineLists } from '../data/useRoutineLists';

/** What the buttons beside a failed reading do. The worker wants it now, also if that takes the screen lock. */
export function useReadAgain({ identity }: RoutineAccount, { vaultReader, noteStatus }: RoutineLists) {
  const cache = useQueryClient();
  return {
    lists() {
      vaultReader.permitPrompt();
      void invalidateAfterChange(cache, 'routine');
    },
    async copy() {
      if (identity) noteStatus(await routineOfflineCoordinator.retryUnlockAndPersist(identity));
    },
    async phone() {
      // refused once more, the next reading says so
      if (identity) await ensureOfflineScopeUnlocked(identity).catch(() => {});
      window.dispatchEvent(new Event(OFFLINE_LOCAL_PROGRESS_EVENT));
    },
  };
}
