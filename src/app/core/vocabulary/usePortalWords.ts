import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useAuth } from '../session/authContext';
import { type PortalWords, toPortalWords } from './portalWords';
import { DEFAULT_VOCABULARY } from './vocabulary';
import { vocabularyQuery } from './vocabularyQuery';

/**
 * The Portal's own terms, available at once: until they have loaded, those stored on this device, or else the product's
 * standard terms.
 */
export function usePortalVocabulary() {
  const portalId = useAuth().session?.user.empresa_id ?? '';
  const query = useQuery({ ...vocabularyQuery(portalId), enabled: portalId !== '' });
  return { vocabulary: query.data ?? DEFAULT_VOCABULARY, query };
}

/** The Portal's own terms, for sentences and labels. `withinSentence` sets another casing than small letters. */
export function usePortalWords(withinSentence?: (word: string) => string): PortalWords {
  const { vocabulary } = usePortalVocabulary();
  return useMemo(() => toPortalWords(vocabulary, withinSentence), [vocabulary, withinSentence]);
}
