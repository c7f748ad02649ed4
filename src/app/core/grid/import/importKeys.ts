/**
 * By its key the server recognises an import that is sent again because nobody heard how it ended. Until somebody
 * does, a file keeps its key, also when people load the page anew after the fault, or try another tab.
 */
import { serverScopedKey } from '../../../../boot/selectedServer';
import { randomUuid } from '../../../../text/data/identifiers';

/** This tab asks for its own answer, even if another one has heard it meanwhile. */
const keys = new Map<string, string>();

/** `owner` names the person and the Portal. */
export async function underImportKey<Result>(
  owner: string,
  file: File | null,
  send: (key: string) => Promise<Result>,
): Promise<Result> {
  // a file that was corrected meanwhile is another import
  const content = JSON.stringify([owner, file?.name, file?.size, file?.lastModified]);
  const place = serverScopedKey(`tovalin-import-${content}`);
  const key = keys.get(place) ?? localStorage.getItem(place) ?? randomUuid();
  keys.set(place, key);
  localStorage.setItem(place, key);
  const result = await send(key);
  keys.delete(place);
  localStorage.removeItem(place);
  return result;
}
