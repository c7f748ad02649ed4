/** Loads the forms and executors to choose from, from the server or the phone's copy. */
import { skipToken, useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { TargetChoice } from '../../../../client/records/targetChoice';
import { responseData } from '../../../../client/responses';
import { sortExecutorsByResponsibility } from '../../../../form/executorOrder';
import { executorChoices, formChoice } from '../../../../form/records/planningRecords';
import { offlineManualCreationCoordinator as phone } from '../../../../offline/offlineStores';
import {
  type OfflineIdentity,
  offlineNetworkUnavailable,
} from '../../../../offline/vault/offlineAvailability';
import { list } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { shouldRetryOnce } from '../../../core/queryClient';
import { useAuth } from '../../../core/session/authContext';
import { useOfflineIdentity } from '../../../core/session/useOfflineIdentity';
import { loadFromServerOrPhone } from './phoneFallback';

/**
 * On a phone, a failed request isn't retried, as the phone's copy can be read at once. This may ask for the screen
 * lock. If the user cancels it, returning to the app must not ask again, so nothing is reloaded then.
 */
const getRetryAndRefetchOptions = (identity: OfflineIdentity | null) => ({
  retry: identity ? false : shouldRetryOnce,
  refetchOnWindowFocus: identity === null,
});

export function useFormsForNewExecution() {
  const user = useAuth().session?.user;
  const identity = useOfflineIdentity();
  return useQuery({
    queryKey: [...cacheKeys.planningChoices, 'forms', user?.id, user?.empresa_id],
    queryFn: (query) =>
      loadFromServerOrPhone(
        query,
        () =>
          responseData(
            ApiClient.get('/execucoes/criacao-manual/formularios-disponiveis', { signal: query.signal }),
            list(formChoice),
          ),
        identity && {
          isOffline: offlineNetworkUnavailable(),
          read: () => phone.readCachedForms(identity),
          store: (forms) => phone.cacheAvailableForms(identity, forms),
        },
      ),
    ...getRetryAndRefetchOptions(identity),
  });
}

/** Updates the phone's copy while there is a connection, as the next execution may be created offline. */
export function useRefreshOfflineFormsAndExecutors(): void {
  const identity = useOfflineIdentity();
  const refresh = useEffectEvent(() => {
    if (!identity || offlineNetworkUnavailable()) return;
    // ignores errors, as the older copy can still be used
    phone.syncOfflineCreationCatalog(identity, { includeTargets: false }).catch(() => {});
  });
  useEffect(() => refresh(), []);
}

/** Always reloads the executors, as they depend on current permissions. */
export function useExecutorsForNewExecution(target: TargetChoice | null, formId: string) {
  const user = useAuth().session?.user;
  const identity = useOfflineIdentity();

  async function loadExecutors(targetId: string, signal: AbortSignal) {
    const params = { formulario_id: formId };
    const path = apiPath`/execucoes/alvos/${targetId}/executores-disponiveis`;
    return (await responseData(ApiClient.get(path, { params, signal }), executorChoices)).items;
  }

  return useQuery({
    queryKey: [...cacheKeys.planningChoices, 'executors', user?.id, user?.empresa_id, target?.id, formId],
    queryFn:
      target && user && formId
        ? (query) =>
            loadFromServerOrPhone(
              query,
              () => loadExecutors(target.id, query.signal),
              identity && {
                isOffline: offlineNetworkUnavailable(),
                read: () => phone.readCachedTargetExecutors(identity, { target, formId, currentUser: user }),
                store: (items) => phone.cacheTargetExecutors(identity, target.id, formId, items),
              },
            )
        : skipToken,
    // same order with and without a connection, as users in a hurry choose the first one
    select: (people) =>
      target ? sortExecutorsByResponsibility(people, { target, userId: user?.id }) : people,
    staleTime: 0,
    ...getRetryAndRefetchOptions(identity),
  });
}
