import { serverScopedKey } from '../../../../boot/selectedServer';
import { randomUuid } from '../../../../text/data/identifiers';
import { formValueFingerprint } from '../edits/edits';

/** Storage for the idempotency keys of requests that haven't succeeded yet, by the content of the request. */
interface KeyStore {
  get(request: string): string | undefined;
  set(request: string, key: string): unknown;
  delete(request: string): unknown;
}

/**
 * Idempotency keys, by which the server recognises a repeated request. A request keeps its key until it succeeds, even
 * if the user sends others meanwhile. After that, the same content is a new request.
 */
export class IdempotencyKeys {
  constructor(private readonly openKeys: KeyStore = new Map()) {}

  async sendWithKey<Result>(
    request: unknown,
    send: (key: string, isRepeated: boolean) => Promise<Result>,
  ): Promise<Result> {
    const content = formValueFingerprint(request);
    const known = this.openKeys.get(content);
    const key = known ?? randomUuid();
    this.openKeys.set(content, key);
    const result = await send(key, known !== undefined);
    this.openKeys.delete(content);
    return result;
  }
}

/** Lifetime of a stored key in milliseconds: the same request on another day is a new one. */
const KEY_LIFETIME = 24 * 60 * 60_000;

/**
 * Creates keys that are also kept in local storage, for requests that would do much harm if repeated after a reload or
 * in another tab. Each storage key holds only the last request.
 */
export function createStoredIdempotencyKeys(storageKeyOf: (content: string) => string): IdempotencyKeys {
  /**
   * Keys of the requests that this tab has sent. They are kept until the request succeeds in this tab, even if it has
   * succeeded in another.
   */
  const ownKeys = new Map<string, string>();
  const scopedKeyOf = (content: string) => serverScopedKey(storageKeyOf(content));

  return new IdempotencyKeys({
    get: (content) =>
      ownKeys.get(serverScopedKey(content)) ??
      withLocalStorage(() => readStoredIdempotencyKey(scopedKeyOf(content), content)),
    set(content, key) {
      ownKeys.set(serverScopedKey(content), key);
      const stored = JSON.stringify({ content, key, sentAt: Date.now() });
      withLocalStorage(() => localStorage.setItem(scopedKeyOf(content), stored));
    },
    delete(content) {
      ownKeys.delete(serverScopedKey(content));
      const storageKey = scopedKeyOf(content);
      withLocalStorage(
        () => readStoredIdempotencyKey(storageKey, content) && localStorage.removeItem(storageKey),
      );
    },
  });
}

function readStoredIdempotencyKey(storageKey: string, content: string): string | undefined {
  const stored = JSON.parse(localStorage.getItem(storageKey) ?? 'null');
  if (!stored || Date.now() - stored.sentAt >= KEY_LIFETIME) return undefined;
  // records of earlier versions have no `content`, as each storage key was for one request only
  return (stored.content ?? content) === content ? stored.key : undefined;
}

/** Ignores errors if local storage is full or denied: the keys are then unknown after a reload and in other tabs. */
function withLocalStorage<Result>(access: () => Result): Result | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}
