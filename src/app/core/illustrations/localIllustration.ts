/** A question's illustration from the phone's copy, shown while the offline grant is valid. */
import type { CachedIllustration } from '../../../offline/illustrations/illustrationCache';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { CONNECTIVITY_STATE_EVENT } from '../../../offline/vault/connectivity';

export interface LocalIllustration {
  /** The phone's copy is still being read, so nothing should be downloaded yet. */
  isReading: boolean;
  url?: string;
  /** The server had no such file when the phone downloaded its work package. */
  missing: boolean;
}

export const NO_LOCAL_ILLUSTRATION: LocalIllustration = { isReading: false, missing: false };

/** Events after which the phone may have another illustration, or may no longer show it. */
const EVENTS = ['tovalin-offline-authorization', VAULT_UNLOCKED_EVENT, CONNECTIVITY_STATE_EVENT];

/** Maximum delay of `setTimeout` in milliseconds: a longer one would fire at once. */
const LONGEST_TIMER = 2 ** 31 - 1;

/**
 * Calls `show` with the phone's illustration now and after each change, until the returned function is called. An image
 * stays visible while it is read again, so that it doesn't flicker.
 */
export function watchLocalIllustration(
  read: () => Promise<CachedIllustration | null>,
  show: (illustration: LocalIllustration) => void,
): () => void {
  let reads = 0;
  let url: string | undefined;
  let expiry: ReturnType<typeof setTimeout> | undefined;

  function release() {
    clearTimeout(expiry);
    if (url) URL.revokeObjectURL(url);
    url = undefined;
  }

  function expire() {
    release();
    show(NO_LOCAL_ILLUSTRATION);
  }

  async function refresh() {
    reads += 1;
    const turn = reads;
    // ignore errors: the server may still have the illustration
    const held = await read().catch(() => null);
    if (turn !== reads) return;
    const remaining = held ? Number(held.expiresAt) * 1000 - Date.now() : 0;
    if (!held || !(remaining > 0)) {
      expire();
      return;
    }
    const { bytes, mime } = held;
    release();
    url = bytes ? URL.createObjectURL(new Blob([bytes], { type: mime ?? '' })) : undefined;
    show({ isReading: false, url, missing: held.missing === true });
    expiry = setTimeout(expire, Math.min(remaining, LONGEST_TIMER));
  }

  for (const event of EVENTS) window.addEventListener(event, refresh);
  void refresh();
  return () => {
    reads += 1;
    release();
    for (const event of EVENTS) window.removeEventListener(event, refresh);
  };
}
