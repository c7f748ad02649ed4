/**
 * Keeps the Portal's own terms in local storage, so that they show at once, even without a connection or while the
 * vault is closed.
 */
import { serverScopedKey } from '../../../boot/selectedServer';
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { parse } from '../../../text/data/schema';

const vocabularyStorageKey = (portalId: string) => serverScopedKey(`tovalin-portal-words:${portalId}`);

export function storeVocabulary(portalId: string, vocabulary: PortalVocabulary): void {
  try {
    localStorage.setItem(vocabularyStorageKey(portalId), JSON.stringify(vocabulary));
  } catch {
    // storage is full or denied: the terms then come from the server only
  }
}

/** Returns undefined if no terms are stored yet. */
export function readStoredVocabulary(portalId: string): PortalVocabulary | undefined {
  try {
    return parse(
      portalVocabulary,
      JSON.parse(localStorage.getItem(vocabularyStorageKey(portalId)) ?? 'null'),
    );
  } catch {
    return undefined;
  }
}
