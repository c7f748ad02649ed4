import { useQuery } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import type { NomenclatureModel } from '../../../client/records/portal';
import { useAuth } from '../session/authContext';
import {
  DEFAULT_NOMENCLATURE,
  mergeNomenclature,
  nomenclatureQueryKey,
  type ServerVocabulary,
} from './nomenclature';

async function loadNomenclature(): Promise<NomenclatureModel> {
  return mergeNomenclature(await dataOf<ServerVocabulary>(ApiClient.get('/nomenclaturas')));
}

/** The Portal's words. They are always there, so no screen waits for them: until they load, the product's. */
export function usePortalNomenclature() {
  const { session } = useAuth();
  const empresaId = session?.user.empresa_id;
  const query = useQuery({
    queryKey: nomenclatureQueryKey(empresaId),
    queryFn: loadNomenclature,
    enabled: !!empresaId,
    staleTime: 5 * 60_000,
    retry: (failures) => failures < 1 && navigator.onLine,
  });
  return { nomenclaturas: query.data ?? DEFAULT_NOMENCLATURE, query };
}
