import { useQuery } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { normaliseError } from '../../../client/errors';
import type { NomenclatureModel } from '../../../client/records/portal';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import { nativeOfflineStore } from '../../../offline/vault/nativeOfflineStore';
import {
  type OfflineIdentity,
  resolveCurrentRoutineOfflineIdentity,
} from '../../../offline/vault/offlineAvailability';
import { useAuth } from '../session/authContext';
import {
  DEFAULT_NOMENCLATURE,
  mergeNomenclature,
  nomenclatureQueryKey,
  type ServerVocabulary,
} from './nomenclature';

/**
 * On a phone, with the copy that it keeps for times without a connection. Nobody is asked for their screen lock because
 * of a few words: as long as the vault is closed there is no copy. Each run of the sync reads them again.
 */
async function loadNomenclature(identity: OfflineIdentity | null): Promise<NomenclatureModel> {
  const keeper = identity && nativeOfflineStore.activeUnlock(identity) ? identity : null;
  try {
    const words = await dataOf<ServerVocabulary>(ApiClient.get('/nomenclaturas'));
    if (keeper) routineOfflineCoordinator.stageAndPersistNomenclaturas(keeper, words).catch(() => {});
    return mergeNomenclature(words);
  } catch (failure) {
    const kept =
      keeper &&
      normaliseError(failure).isNetworkError &&
      (await routineOfflineCoordinator.readNomenclaturasOffline(keeper).catch(() => null));
    if (!kept) throw failure;
    return mergeNomenclature(kept);
  }
}

/** The Portal's words. They are always there, so no screen waits for them: until they load, the product's. */
export function usePortalNomenclature() {
  const { session, canOperateExecutions } = useAuth();
  const { id: usuarioId, empresa_id: empresaId } = session?.user ?? {};
  const query = useQuery({
    queryKey: nomenclatureQueryKey(empresaId),
    queryFn: () =>
      loadNomenclature(resolveCurrentRoutineOfflineIdentity({ usuarioId, empresaId, canOperateExecutions })),
    enabled: !!empresaId,
    staleTime: 5 * 60_000,
    retry: (failures) => failures < 1 && navigator.onLine,
  });
  return { nomenclaturas: query.data ?? DEFAULT_NOMENCLATURE, query };
}
