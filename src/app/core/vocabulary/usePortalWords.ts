import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useAuth } from '../session/authContext';
import { type PortalWords, portalWords } from './portalWords';
import { DEFAULT_VOCABULARY } from './vocabulary';
import { vocabularyQuery } from './vocabularyQuery';

/**
 * The Portal's words. They are always there, so no screen waits for them: until they load, those that this device
 * remembers, and at the very first visit the product's.
 */
export function usePortalVocabulary() {
  const portalId = useAuth().session?.user.empresa_id ?? '';
  const query = useQuery({ ...vocabularyQuery(portalId), enabled: portalId !== '' });
  return { vocabulary: query.data ?? DEFAULT_VOCABULARY, query };
}

/** For sentences and labels. `withinSentence` is for those who want another casing than small letters. */
export function usePortalWords(withinSentence?: (word: string) => string): PortalWords {
  const { vocabulary } = usePortalVocabulary();
  return useMemo(() => portalWords(vocabulary, withinSentence), [vocabulary, withinSentence]);
}
