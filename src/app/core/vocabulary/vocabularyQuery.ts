import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { responseData } from '../../../client/responses';
import { orDefaults } from '../../../text/data/schema';
import { readStoredVocabulary, storeVocabulary } from './storedVocabulary';
import { vocabularyQueryKey } from './vocabulary';

/**
 * Query for the Portal's own terms. Also prefetched at the start, so that the first screen needn't be rendered twice.
 */
export function vocabularyQuery(portalId: string) {
  return queryOptions({
    queryKey: vocabularyQueryKey(portalId),
    queryFn: ({ signal }) => loadVocabulary(portalId, signal),
    initialData: () => readStoredVocabulary(portalId),
    initialDataUpdatedAt: 0,
    staleTime: 5 * 60_000,
    retry: (failures) => failures < 1 && navigator.onLine,
  });
}

/** Loads the current terms from the server, without the cache. */
export const fetchVocabulary = (signal?: AbortSignal): Promise<PortalVocabulary> =>
  responseData(ApiClient.get('/nomenclaturas', { signal }), orDefaults(portalVocabulary));

/** Cancelled when the user changes the Portal, so that terms are never stored for another one. */
async function loadVocabulary(portalId: string, signal: AbortSignal): Promise<PortalVocabulary> {
  const vocabulary = await fetchVocabulary(signal);
  storeVocabulary(portalId, vocabulary);
  return vocabulary;
}
