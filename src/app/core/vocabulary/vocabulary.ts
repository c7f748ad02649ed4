import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { read } from '../../../text/data/door';

/** What a Portal without words of its own calls things. */
export const DEFAULT_VOCABULARY = read(portalVocabulary, {}) as PortalVocabulary;

export function vocabularyKey(empresaId: string | undefined) {
  return ['nomenclaturas', empresaId] as const;
}
