import { useQueryClient } from '@tanstack/react-query';
import {
  mobileWorkPackageCoordinator,
  offlineManualCreationCoordinator,
} from '../../../offline/offlineStores';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { errorCodeOf } from '../../../text/data/codedErrors';
import { inflect, phrase } from '../../../text/words/agreement';
import { invalidateQueriesAfterChange } from '../../core/saving/invalidateQueriesAfterChange';
import { useBusyAction } from '../../core/saving/useBusyAction';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { RoutineAccount } from '../data/useRoutineAccount';

const partialDownloadText = ({ executions }: PortalWords) =>
  `A atualização foi parcial. ${phrase('Algumas', executions)} ainda precisam concluir a preparação. ${inflect('As', executions)} demais e os dados locais foram preservados.`;
const FAILED_TEXT = 'Não foi possível atualizar agora. Os dados locais foram preservados.';

export const refreshFailureText = (failure: unknown, words: PortalWords) =>
  errorCodeOf(failure) === 'WORK_PACKAGE_PREPARATION_PARTIAL' ? partialDownloadText(words) : FAILED_TEXT;

/** Manual refresh, which also downloads the work package. `showMessage` reports a failure. */
export function useManualRoutineRefresh(
  { identity, mayCreate }: RoutineAccount,
  showsExecutions: boolean,
  words: PortalWords,
  showMessage: (text: string) => void,
) {
  const cache = useQueryClient();
  const { busy, run } = useBusyAction({ tellsOfWait: true });

  async function refresh() {
    showMessage('');
    if (offlineNetworkUnavailable()) return;
    try {
      if (showsExecutions && identity) {
        await ensureOfflineScopeUnlocked(identity);
        await mobileWorkPackageCoordinator.sync(identity, { retryPreparations: true });
        // not awaited, as executions can also be created with the previous forms and users
        if (mayCreate)
          void offlineManualCreationCoordinator.syncOfflineCreationCatalog(identity).catch(() => {});
      }
      // throws only on phones, to say that local data is safe. In a browser, the list itself shows the error.
      await invalidateQueriesAfterChange(cache, 'routine', [], identity !== null);
    } catch (failure) {
      showMessage(refreshFailureText(failure, words));
    }
  }

  return { refresh: () => run(refresh), isRefreshing: busy };
}
