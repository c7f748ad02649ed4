import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useAuth } from '../session/authContext';
import { type PortalWords, toPortalWords } from './portalWords';
import { DEFAULT_VOCABULARY } from './vocabulary';
import { vocabularyQuery } from './vocabularyQuery';

/**
 * The Portal's own terms. Until they have loaded, returns those stored on this device; if there are none, the product's
 * standard terms.
 */
export function usePortalVocabulary() {
  const portalId = useAuth().session?.user.empresa_id ?? '';
  const query = useQuery({ ...vocabularyQuery(portalId), enabled: portalId !== '' });
  return { vocabulary: query.data ?? DEFAULT_VOCABULARY, query };
}

/**
 * The Portal's own terms, for sentences and labels. Within sentences, they are in small letters, unless
 * `withinSentence` changes that.
 */
export function usePortalWords(withinSentence?: (word: string) => string): PortalWords {
  const { vocabulary } = usePortalVocabulary();
  return useMemo(() => toPortalWords(vocabulary, withinSentence), [vocabulary, withinSentence]);
}
