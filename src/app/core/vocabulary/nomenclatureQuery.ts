import { queryOptions } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import type { NomenclatureModel } from '../../../client/records/portal';
import { mergeNomenclature, nomenclatureQueryKey, type ServerVocabulary } from './nomenclature';
import { rememberedWords, rememberWords } from './rememberedWords';

/** What a Portal calls things. The start asks for it, too, so that the first screen needn't be drawn twice. */
export function nomenclatureQuery(portalId: string) {
  return queryOptions({
    queryKey: nomenclatureQueryKey(portalId),
    queryFn: ({ signal }) => loadNomenclature(portalId, signal),
    initialData: () => rememberedWords(portalId),
    initialDataUpdatedAt: 0,
    staleTime: 5 * 60_000,
    retry: (failures) => failures < 1 && navigator.onLine,
  });
}

/** A change of Portal cancels it: no Portal is remembered with another one's words. */
async function loadNomenclature(portalId: string, signal: AbortSignal): Promise<NomenclatureModel> {
  const words = await dataOf<ServerVocabulary>(ApiClient.get('/nomenclaturas', { signal }));
  rememberWords(portalId, words);
  return mergeNomenclature(words);
}
