import { useQueryClient } from '@tanstack/react-query';
import {
  mobileWorkPackageCoordinator,
  offlineManualCreationCoordinator,
} from '../../../offline/offlineStores';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { errorCodeOf } from '../../../text/data/codedErrors';
import { inflect, phrase } from '../../../text/words/agreement';
import { invalidateAfterChange } from '../../core/saving/invalidateAfterChange';
import { useBusyAction } from '../../core/saving/useBusyAction';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { RoutineAccount } from '../data/useRoutineAccount';

const partialText = ({ executions }: PortalWords) =>
  `A atualização foi parcial. ${phrase('Algumas', executions)} ainda precisam concluir a preparação. ${inflect('As', executions)} demais e os dados locais foram preservados.`;
const FAILED_TEXT = 'Não foi possível atualizar agora. Os dados locais foram preservados.';

export const failureText = (failure: unknown, words: PortalWords) =>
  errorCodeOf(failure) === 'WORK_PACKAGE_PREPARATION_PARTIAL' ? partialText(words) : FAILED_TEXT;

/** The worker wants everything to be up to date now, the phone's download included. `tell` shows how it went. */
export function useRoutineRefresh(
  { identity, mayCreate }: RoutineAccount,
  showsExecutions: boolean,
  words: PortalWords,
  tell: (text: string) => void,
) {
  const cache = useQueryClient();
  const { busy, run } = useBusyAction({ tellsOfWait: true });

  async function refresh() {
    tell('');
    if (offlineNetworkUnavailable()) return;
    try {
      if (showsExecutions && identity) {
        await ensureOfflineScopeUnlocked(identity);
        await mobileWorkPackageCoordinator.sync(identity, { retryPreparations: true });
        // an older choice of forms and people serves as well
        if (mayCreate)
          void offlineManualCreationCoordinator.syncOfflineCreationCatalog(identity).catch(() => {});
      }
      // a browser keeps nothing that could be said to be safe, and the list itself tells of its failure
      await invalidateAfterChange(cache, 'routine', [], identity !== null);
    } catch (failure) {
      tell(failureText(failure, words));
    }
  }

  return { refresh: () => run(refresh), isRefreshing: busy };
}
