/**
 * What the Portal called things when this device last heard of it, so that its words are there from the first moment
 * on, also without a connection or behind a closed vault.
 */
import { serverScopedKey } from '../../../boot/selectedServer';
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { parse } from '../../../text/data/schema';

const keyOf = (portalId: string) => serverScopedKey(`tovalin-portal-words:${portalId}`);

export function rememberVocabulary(portalId: string, vocabulary: PortalVocabulary): void {
  try {
    localStorage.setItem(keyOf(portalId), JSON.stringify(vocabulary));
  } catch {
    // full or refused: the words still come with a connection
  }
}

/** Undefined where nothing is known yet. */
export function rememberedVocabulary(portalId: string): PortalVocabulary | undefined {
  try {
    return parse(portalVocabulary, JSON.parse(localStorage.getItem(keyOf(portalId)) ?? 'null'));
  } catch {
    return undefined;
  }
}
