/** The picture of a question as this phone keeps it, for as long as the worker may work without a connection. */
import type { CachedIllustration } from '../../../offline/illustrations/illustrationCache';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { CONNECTIVITY_STATE_EVENT } from '../../../offline/vault/connectivity';

export interface LocalIllustration {
  /** Not known yet: whoever waits needs no download. */
  isReading: boolean;
  url?: string;
  /** The server had no such file when the phone was prepared. */
  missing: boolean;
}

export const NO_LOCAL_ILLUSTRATION: LocalIllustration = { isReading: false, missing: false };

/** After each of these the phone may have another picture, or none that may be shown. */
const EVENTS = ['tovalin-offline-authorization', VAULT_UNLOCKED_EVENT, CONNECTIVITY_STATE_EVENT];

/** A timer that is asked for more fires at once. */
const LONGEST_TIMER = 2 ** 31 - 1;

/**
 * Tells `show` what there is now and whenever that changes, until the returned function is called. A picture stays
 * while it is read again: connections come and go all day, and it should not blink each time.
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
    // whatever stands in the way, the server may still have the picture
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
