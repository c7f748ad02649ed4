/**
 * By its key the server recognises an import that is sent again because nobody heard how it ended. Until somebody
 * does, a file keeps its key, also when people load the page anew after the fault, or try another tab.
 */
import { serverScopedKey } from '../../../../boot/selectedServer';
import { RequestKeys } from '../records/RequestKeys';

/** This tab asks for its own answer, even if another one has heard it meanwhile. */
const ownKeys = new Map<string, string>();

const keys = new RequestKeys({
  get: (content) => ownKeys.get(placeOf(content)) ?? sharedKey(placeOf(content)),
  set(content, key) {
    const place = placeOf(content);
    ownKeys.set(place, key);
    share(() => localStorage.setItem(place, JSON.stringify({ key, sentAt: Date.now() })));
  },
  delete(content) {
    ownKeys.delete(placeOf(content));
    share(() => localStorage.removeItem(placeOf(content)));
  },
});

const placeOf = (content: string) => serverScopedKey(`tovalin-import-${content}`);

/** Whoever chooses the same file on another day wants what is in it once more. */
const REMEMBERED_FOR = 24 * 60 * 60_000;

/** `owner` names the person and the Portal. A file that was corrected meanwhile is another import. */
export const underImportKey = <Result>(
  owner: string,
  file: File | null,
  send: (key: string, isRepeated: boolean) => Promise<Result>,
): Promise<Result> => keys.under([owner, file?.name, file?.size, file?.lastModified], send);

function sharedKey(place: string): string | undefined {
  const kept = share(() => JSON.parse(localStorage.getItem(place) ?? 'null'));
  return kept && Date.now() - kept.sentAt < REMEMBERED_FOR ? kept.key : undefined;
}

/** With other tabs. Where the browser's storage is full or forbidden, people import all the same. */
function share<Result>(access: () => Result): Result | null {
  try {
    return access();
  } catch {
    return null;
  }
}
