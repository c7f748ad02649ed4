/**
 * What the Portal called things when this device last heard of it, so that its words are there from the first moment
 * on, also without a connection or behind a closed vault.
 */
import { serverScopedKey } from '../../../boot/selectedServer';
import type { NomenclatureModel } from '../../../client/records/portal';
import { isRecord } from '../../../text/data/records';
import { mergeNomenclature, type ServerVocabulary } from './nomenclature';

const keyOf = (portalId: string) => serverScopedKey(`tovalin-portal-words:${portalId}`);

export function rememberWords(portalId: string, words: ServerVocabulary): void {
  try {
    localStorage.setItem(keyOf(portalId), JSON.stringify(words));
  } catch {
    // full or refused: the words still come with a connection
  }
}

/** Undefined where nothing is known yet. */
export function rememberedWords(portalId: string): NomenclatureModel | undefined {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(keyOf(portalId)) ?? 'null');
    return isRecord(stored) ? mergeNomenclature(stored) : undefined;
  } catch {
    return undefined;
  }
}
