import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { responseData } from '../../../client/responses';
import { orDefaults } from '../../../text/data/schema';
import { rememberedVocabulary, rememberVocabulary } from './rememberedVocabulary';
import { vocabularyKey } from './vocabulary';

/** What a Portal calls things. The start asks for it, too, so that the first screen needn't be drawn twice. */
export function vocabularyQuery(portalId: string) {
  return queryOptions({
    queryKey: vocabularyKey(portalId),
    queryFn: ({ signal }) => loadVocabulary(portalId, signal),
    initialData: () => rememberedVocabulary(portalId),
    initialDataUpdatedAt: 0,
    staleTime: 5 * 60_000,
    retry: (failures) => failures < 1 && navigator.onLine,
  });
}

/** As the server has it now. */
export const fetchVocabulary = (signal?: AbortSignal): Promise<PortalVocabulary> =>
  responseData(ApiClient.get('/nomenclaturas', { signal }), orDefaults(portalVocabulary));

/** A change of Portal cancels it: no Portal is remembered with another one's words. */
async function loadVocabulary(portalId: string, signal: AbortSignal): Promise<PortalVocabulary> {
  const vocabulary = await fetchVocabulary(signal);
  rememberVocabulary(portalId, vocabulary);
  return vocabulary;
}
