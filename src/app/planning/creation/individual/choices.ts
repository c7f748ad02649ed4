/** The forms and people that can be chosen here: the server's, or those that the phone keeps. */
import { skipToken, useQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import type { TargetChoice } from '../../../../client/records/targetChoice';
import { responseData } from '../../../../client/responses';
import { sortExecutorsByCloseness } from '../../../../form/executorOrder';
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
import { readWithPhone } from './withPhone';

/**
 * A phone has its own copies at once. Its screen lock covers the page, so whoever has refused to pass it would be asked
 * again by what is read when they come back.
 */
const readingOptions = (identity: OfflineIdentity | null) => ({
  retry: identity ? false : shouldRetryOnce,
  refetchOnWindowFocus: identity === null,
});

export function useFormChoices() {
  const user = useAuth().session?.user;
  const identity = useOfflineIdentity();
  return useQuery({
    queryKey: [...cacheKeys.planningChoices, 'forms', user?.id, user?.empresa_id],
    queryFn: (query) =>
      readWithPhone(
        query,
        () =>
          responseData(
            ApiClient.get('/execucoes/criacao-manual/formularios-disponiveis', { signal: query.signal }),
            list(formChoice),
          ),
        identity && {
          isOffline: offlineNetworkUnavailable(),
          read: () => phone.readCachedForms(identity),
          keep: (forms) => phone.cacheAvailableForms(identity, forms),
        },
      ),
    ...readingOptions(identity),
  });
}

/** Brings the phone's copies up to date while there is a connection: the next execution may have to do without. */
export function useRenewedCopies(): void {
  const identity = useOfflineIdentity();
  const renew = useEffectEvent(() => {
    if (!identity || offlineNetworkUnavailable()) return;
    // older copies serve as well
    phone.syncOfflineCreationCatalog(identity, { includeTargets: false }).catch(() => {});
  });
  useEffect(() => renew(), []);
}

/** Who may be sent to a target depends on today's rights, so it is always asked anew. */
export function useExecutorChoices(target: TargetChoice | null, formId: string) {
  const user = useAuth().session?.user;
  const identity = useOfflineIdentity();

  async function ask(targetId: string, signal: AbortSignal) {
    const params = { formulario_id: formId };
    const path = apiPath`/execucoes/alvos/${targetId}/executores-disponiveis`;
    return (await responseData(ApiClient.get(path, { params, signal }), executorChoices)).items;
  }

  return useQuery({
    queryKey: [...cacheKeys.planningChoices, 'executors', user?.id, user?.empresa_id, target?.id, formId],
    queryFn:
      target && user && formId
        ? (query) =>
            readWithPhone(
              query,
              () => ask(target.id, query.signal),
              identity && {
                isOffline: offlineNetworkUnavailable(),
                read: () => phone.readCachedTargetExecutors(identity, { target, formId, currentUser: user }),
                keep: (items) => phone.cacheTargetExecutors(identity, target.id, formId, items),
              },
            )
        : skipToken,
    // in one order with a connection and without: whoever is in a hurry takes the first
    select: (people) => (target ? sortExecutorsByCloseness(people, { target, userId: user?.id }) : people),
    staleTime: 0,
    ...readingOptions(identity),
  });
}
