import { serverScopedKey } from '../../../boot/selectedServer';
import { RequestKeys } from './RequestKeys';

/** Whoever sends the same on another day wants it once more. */
const REMEMBERED_FOR = 24 * 60 * 60_000;

/**
 * For requests that would do much twice: until somebody hears how one has ended, it keeps its key also when people load
 * the page anew after the fault, or try another tab. A place in the browser's storage holds the last key alone.
 */
export function lastingKeys(placeOf: (content: string) => string): RequestKeys {
  /** This tab asks for its own answer, even if another one has heard it meanwhile. */
  const ownKeys = new Map<string, string>();
  const sharedPlace = (content: string) => serverScopedKey(placeOf(content));

  return new RequestKeys({
    get: (content) =>
      ownKeys.get(serverScopedKey(content)) ?? share(() => keptKey(sharedPlace(content), content)),
    set(content, key) {
      ownKeys.set(serverScopedKey(content), key);
      const kept = JSON.stringify({ content, key, sentAt: Date.now() });
      share(() => localStorage.setItem(sharedPlace(content), kept));
    },
    delete(content) {
      ownKeys.delete(serverScopedKey(content));
      const place = sharedPlace(content);
      share(() => keptKey(place, content) && localStorage.removeItem(place));
    },
  });
}

function keptKey(place: string, content: string): string | undefined {
  const kept = JSON.parse(localStorage.getItem(place) ?? 'null');
  if (!kept || Date.now() - kept.sentAt >= REMEMBERED_FOR) return undefined;
  // missing in what former versions have kept: their places were for one request each
  return (kept.content ?? content) === content ? kept.key : undefined;
}

/** With other tabs. Where the browser's storage is full or forbidden, people go on all the same. */
function share<Result>(access: () => Result): Result | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
