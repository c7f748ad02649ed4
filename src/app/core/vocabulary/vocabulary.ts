/*
 * Gets the standard terms by parsing an empty object, and builds the query key for each Portal's
 * terms.
 */
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { parse } from '../../../text/data/schema';

/** Standard terms, for Portals without their own. */
export const DEFAULT_VOCABULARY = parse(portalVocabulary, {}) as PortalVocabulary;

export function vocabularyQueryKey(empresaId: string | undefined) {
  return ['nomenclaturas', empresaId] as const;
}
