import { useQuery } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { normaliseError } from '../../../client/errors';
import type { NomenclatureModel } from '../../../client/records/portal';
import { routineOfflineCoordinator } from '../../../offline/offlineStores';
import { isVaultOpen } from '../../../offline/vault/nativeOfflineStore';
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

async function loadNomenclature(identity: OfflineIdentity | null): Promise<NomenclatureModel> {
  try {
    const words = await dataOf<ServerVocabulary>(ApiClient.get('/nomenclaturas'));
    if (identity) keep(identity, words);
    return mergeNomenclature(words);
  } catch (failure) {
    const kept = identity && normaliseError(failure).isNetworkError && (await readKept(identity));
    if (!kept) throw failure;
    return mergeNomenclature(kept);
  }
}

/** For times without a connection. Nobody waits for it, and the words come again with each run of the sync. */
function keep(identity: OfflineIdentity, words: ServerVocabulary): void {
  if (isVaultOpen(identity)) {
    routineOfflineCoordinator.stageAndPersistNomenclaturas(identity, words).catch(() => {});
  } else routineOfflineCoordinator.stageNomenclaturas(identity, words);
}

/** Nobody is asked for their screen lock because of a few words: they are read again once the vault is open. */
async function readKept(identity: OfflineIdentity): Promise<ServerVocabulary | null> {
  if (!isVaultOpen(identity)) return null;
  return routineOfflineCoordinator.readNomenclaturasOffline(identity).catch(() => null);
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
