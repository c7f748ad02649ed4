import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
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
import { type PortalWords, portalWords } from './portalWords';
import { rememberedWords, rememberWords } from './rememberedWords';

/** A change of Portal cancels it: no Portal is remembered with another one's words. */
async function loadNomenclature(portalId: string, signal: AbortSignal): Promise<NomenclatureModel> {
  const words = await dataOf<ServerVocabulary>(ApiClient.get('/nomenclaturas', { signal }));
  rememberWords(portalId, words);
  return mergeNomenclature(words);
}

/**
 * The Portal's words. They are always there, so no screen waits for them: until they load, those that this device
 * remembers, and at the very first visit the product's.
 */
export function usePortalNomenclature() {
  const portalId = useAuth().session?.user.empresa_id ?? '';
  const query = useQuery({
    queryKey: nomenclatureQueryKey(portalId),
    queryFn: ({ signal }) => loadNomenclature(portalId, signal),
    enabled: portalId !== '',
    initialData: () => rememberedWords(portalId),
    initialDataUpdatedAt: 0,
    staleTime: 5 * 60_000,
    retry: (failures) => failures < 1 && navigator.onLine,
  });
  return { nomenclaturas: query.data ?? DEFAULT_NOMENCLATURE, query };
}

/** For sentences and labels. `withinSentence` is for those who want another casing than small letters. */
export function usePortalWords(withinSentence?: (word: string) => string): PortalWords {
  const { nomenclaturas } = usePortalNomenclature();
  return useMemo(() => portalWords(nomenclaturas, withinSentence), [nomenclaturas, withinSentence]);
}
