/** A question's illustration from the phone's copy, shown while the offline grant is valid. */
import { limitConcurrency } from '../../../client/limitConcurrency';
import type { CachedIllustration } from '../../../offline/illustrations/illustrationCache';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { CONNECTIVITY_STATE_EVENT } from '../../../offline/vault/connectivity';

export interface LocalIllustration {
  /** The phone's copy is still being read, so nothing should be downloaded yet. */
  isReading: boolean;
  url?: string;
  /** The server had no illustration when the phone downloaded its work package. */
  missing: boolean;
}

export const NO_LOCAL_ILLUSTRATION: LocalIllustration = { isReading: false, missing: false };

/** Events after which the phone may have another illustration, or may no longer show it. */
const REFRESH_EVENTS = ['tovalin-offline-authorization', VAULT_UNLOCKED_EVENT, CONNECTIVITY_STATE_EVENT];

/**
 * Reads two images at a time, so that the first ones of a long form appear early. Images outside the viewport are read,
 * too, as the vault may be closed when the worker gets there.
 */
const limitReads = limitConcurrency(2);

/** Maximum delay of `setTimeout` in milliseconds: a longer one would fire at once. */
const MAX_TIMER_DELAY = 2 ** 31 - 1;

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

  function hideIllustration() {
    release();
    show(NO_LOCAL_ILLUSTRATION);
  }

  async function readIllustration() {
    reads += 1;
    const readNumber = reads;
    // ignore errors: the server may still have the illustration
    const cached = await limitReads(async () => (readNumber === reads ? read() : null)).catch(() => null);
    if (readNumber !== reads) return;
    const remaining = cached ? Number(cached.expiresAt) * 1000 - Date.now() : 0;
    if (!cached || !(remaining > 0)) {
      hideIllustration();
      return;
    }
    const { bytes, mime } = cached;
    release();
    url = bytes ? URL.createObjectURL(new Blob([bytes], { type: mime ?? '' })) : undefined;
    show({ isReading: false, url, missing: cached.missing === true });
    expiry = setTimeout(hideIllustration, Math.min(remaining, MAX_TIMER_DELAY));
  }

  for (const event of REFRESH_EVENTS) window.addEventListener(event, readIllustration);
  void readIllustration();
  return () => {
    reads += 1;
    release();
    for (const event of REFRESH_EVENTS) window.removeEventListener(event, readIllustration);
  };
}
