import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useAuth } from '../session/authContext';
import { DEFAULT_NOMENCLATURE } from './nomenclature';
import { nomenclatureQuery } from './nomenclatureQuery';
import { type PortalWords, portalWords } from './portalWords';

/**
 * The Portal's words. They are always there, so no screen waits for them: until they load, those that this device
 * remembers, and at the very first visit the product's.
 */
export function usePortalNomenclature() {
  const portalId = useAuth().session?.user.empresa_id ?? '';
  const query = useQuery({ ...nomenclatureQuery(portalId), enabled: portalId !== '' });
  return { nomenclaturas: query.data ?? DEFAULT_NOMENCLATURE, query };
}

/** For sentences and labels. `withinSentence` is for those who want another casing than small letters. */
export function usePortalWords(withinSentence?: (word: string) => string): PortalWords {
  const { nomenclaturas } = usePortalNomenclature();
  return useMemo(() => portalWords(nomenclaturas, withinSentence), [nomenclaturas, withinSentence]);
}
