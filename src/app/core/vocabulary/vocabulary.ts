import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { parse } from '../../../text/data/schema';

/** What a Portal without words of its own calls things. */
export const DEFAULT_VOCABULARY = parse(portalVocabulary, {}) as PortalVocabulary;

export function vocabularyKey(empresaId: string | undefined) {
  return ['nomenclaturas', empresaId] as const;
}
