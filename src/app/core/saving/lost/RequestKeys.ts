import { serverScopedKey } from '../../../../boot/selectedServer';
import { randomUuid } from '../../../../text/data/identifiers';
import { formValueFingerprint } from '../edits/edits';

/** Where the keys of requests are kept whose response nobody has heard, by what was asked. */
interface KeyPlace {
  get(request: string): string | undefined;
  set(request: string, key: string): unknown;
  delete(request: string): unknown;
}

/**
 * The keys by which the server recognises what is sent again because nobody heard the response. The same request keeps its
 * key until somebody does, also when people meanwhile try another one. Whoever sends it after that wants it once more.
 */
export class RequestKeys {
  constructor(private readonly unheard: KeyPlace = new Map()) {}

  async under<Result>(
    request: unknown,
    send: (key: string, isRepeated: boolean) => Promise<Result>,
  ): Promise<Result> {
    const content = formValueFingerprint(request);
    const known = this.unheard.get(content);
    const key = known ?? randomUuid();
    this.unheard.set(content, key);
    const result = await send(key, known !== undefined);
    this.unheard.delete(content);
    return result;
  }
}

/** Whoever sends the same on another day wants it once more. */
const REMEMBERED_FOR = 24 * 60 * 60_000;

/**
 * For requests that would do much twice: until somebody hears how one has ended, it keeps its key also when people load
 * the page anew after the fault, or try another tab. A place in the browser's storage holds the last key alone.
 */
export function lastingKeys(placeOf: (content: string) => string): RequestKeys {
  /** This tab asks for its own response, even if another one has heard it meanwhile. */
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
