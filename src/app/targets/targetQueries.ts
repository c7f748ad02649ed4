/*
 * Builds the cache keys of target data and loads the two lists of options for the target form. The
 * hook takes the user from the session, derives the keys from that user, and runs both queries
 * side by side under one `enabled` switch. It then joins their states, so that the form handles a
 * single loading flag and a single error.
 */
import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../client/apiClient';
import type { SessionUser } from '../../client/records/account';
import { classification, responsibleCandidate } from '../../client/records/target';
import { responseData } from '../../client/responses';
import { list } from '../../text/data/schema';
import { cacheKeys } from '../core/cacheKeys';
import { useAuth } from '../core/session/authContext';

/** Query keys for target data. They contain the user and the Portal, so that no other user sees cached data. */
export function targetQueryKeys(user: SessionUser | undefined) {
  // Without a session both entries are undefined, but the keys keep their length.
  const owner = [user?.id, user?.empresa_id];
  return {
    grid: [...cacheKeys.targets, ...owner],
    filterOptions: [...cacheKeys.targetFilterOptions, ...owner],
    classifications: [...cacheKeys.classifications, ...owner],
    responsibles: [...cacheKeys.targetPeople, ...owner],
  };
}

/** Options of the target form: active classifications, and users who can be made responsible. */
export function useTargetFormOptions({ targetId, enabled }: { targetId?: string; enabled: boolean }) {
  const keys = targetQueryKeys(useAuth().session?.user);
  const classifications = useQuery({
    queryKey: keys.classifications,
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get('/alvos/classificacoes', { params: { ativo: true }, signal }),
        list(classification),
      ),
    enabled,
  });
  // The request depends on the target, so the key must as well, or two targets would share one
  // list. Forms without a target id share the entry `novo`.
  const responsibles = useQuery({
    queryKey: [...keys.responsibles, targetId ?? 'novo'],
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get('/alvos/responsaveis', { params: { alvo_id: targetId }, signal }),
        list(responsibleCandidate),
      ),
    enabled,
  });
  // The lists are also empty while loading or after an error, so only `isLoading` and `failure`
  // tell these cases from a list without entries. If both queries fail, the error of
  // `responsibles` is returned.
  return {
    classifications: classifications.data ?? [],
    responsibles: responsibles.data ?? [],
    isLoading: responsibles.isLoading || classifications.isLoading,
    failure: responsibles.error ?? classifications.error,
  };
}
