/**
 * By its key the server recognises an import that is sent again because nobody heard how it ended. Until somebody
 * does, a file keeps its key, also when people load the page anew after the fault, or try another tab.
 */
import { serverScopedKey } from '../../../../boot/selectedServer';
import { randomUuid } from '../../../../text/data/identifiers';

/** This tab asks for its own answer, even if another one has heard it meanwhile. */
const keys = new Map<string, string>();

/** Whoever chooses the same file on another day wants what is in it once more. */
const REMEMBERED_FOR = 24 * 60 * 60_000;

/** `owner` names the person and the Portal. */
export async function underImportKey<Result>(
  owner: string,
  file: File | null,
  send: (key: string) => Promise<Result>,
): Promise<Result> {
  // a file that was corrected meanwhile is another import
  const content = JSON.stringify([owner, file?.name, file?.size, file?.lastModified]);
  const place = serverScopedKey(`tovalin-import-${content}`);
  const key = keys.get(place) ?? sharedKey(place) ?? randomUuid();
  keys.set(place, key);
  share(() => localStorage.setItem(place, JSON.stringify({ key, sentAt: Date.now() })));
  const result = await send(key);
  keys.delete(place);
  share(() => localStorage.removeItem(place));
  return result;
}

function sharedKey(place: string): string | null {
  const kept = share(() => JSON.parse(localStorage.getItem(place) ?? 'null'));
  return kept && Date.now() - kept.sentAt < REMEMBERED_FOR ? kept.key : null;
}

/** With other tabs. Where the browser's storage is full or forbidden, people import all the same. */
function share<Result>(access: () => Result): Result | null {
  try {
    return access();
  } catch {
    return null;
  }
}
