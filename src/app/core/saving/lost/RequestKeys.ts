import { serverScopedKey } from '../../../../boot/selectedServer';
import { randomUuid } from '../../../../text/data/identifiers';
import { formValueFingerprint } from '../edits/edits';

/** Storage for the idempotency keys of requests without a response, by the content of the request. */
interface KeyPlace {
  get(request: string): string | undefined;
  set(request: string, key: string): unknown;
  delete(request: string): unknown;
}

/**
 * Idempotency keys, by which the server recognises a repeated request. A request keeps its key until a response
 * arrives, even if the user sends others meanwhile. After that, the same content is a new request.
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

/** Lifetime of a stored key in milliseconds: the same request on another day is a new one. */
const REMEMBERED_FOR = 24 * 60 * 60_000;

/**
 * Also keeps the keys in local storage, for requests that would do much harm if repeated after a reload or in another
 * tab. Each storage key holds only the last request.
 */
export function lastingKeys(placeOf: (content: string) => string): RequestKeys {
  /**
   * Keys of this tab's requests: it repeats them until it has its own response, even if another tab has received one.
   */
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
  // records of earlier versions have no `content`, as each storage key was for one request only
  return (kept.content ?? content) === content ? kept.key : undefined;
}

/** Ignores errors if local storage is full or denied: the keys are then unknown after a reload and in other tabs. */
function share<Result>(access: () => Result): Result | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
