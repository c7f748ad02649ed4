/**
 * What the Portal called things when this device last heard of it, so that its words are there from the first moment
 * on, also without a connection or behind a closed vault.
 */
import { serverScopedKey } from '../../../boot/selectedServer';
import { type NomenclatureModel, nomenclature } from '../../../client/records/portal';
import { read } from '../../../text/data/door';

const keyOf = (portalId: string) => serverScopedKey(`tovalin-portal-words:${portalId}`);

export function rememberWords(portalId: string, words: NomenclatureModel): void {
  try {
    localStorage.setItem(keyOf(portalId), JSON.stringify(words));
  } catch {
    // full or refused: the words still come with a connection
  }
}

/** Undefined where nothing is known yet. */
export function rememberedWords(portalId: string): NomenclatureModel | undefined {
  try {
    return read(nomenclature, JSON.parse(localStorage.getItem(keyOf(portalId)) ?? 'null'));
  } catch {
    return undefined;
  }
}
