import { queryOptions } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { type NomenclatureModel, nomenclature } from '../../../client/records/portal';
import { whole } from '../../../text/data/door';
import { nomenclatureQueryKey } from './nomenclature';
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

/** As the server has it now. */
export const fetchNomenclature = (signal?: AbortSignal): Promise<NomenclatureModel> =>
  dataOf(ApiClient.get('/nomenclaturas', { signal }), whole(nomenclature));

/** A change of Portal cancels it: no Portal is remembered with another one's words. */
async function loadNomenclature(portalId: string, signal: AbortSignal): Promise<NomenclatureModel> {
  const words = await fetchNomenclature(signal);
  rememberWords(portalId, words);
  return words;
}
