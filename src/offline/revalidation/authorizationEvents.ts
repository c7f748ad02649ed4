/** What the revalidation tells all screens by events on the window. */
import type { NativeScope } from '../../native/tovalinOffline';

interface RevalidationEvents {
  /** Whether the phone may go on with its local work, and what it takes if it may not. */
  'tovalin-offline-authorization':
    | { state: 'validated' }
    | ({ state: 'unlock-required' | 'revalidation-required' } & NativeScope);
  /** All that could be sent has been sent. `isRound` at the end of a revalidation, which may have found nothing to send. */
  'tovalin-offline-outbox-settled': NativeScope & { isRound?: true };
}

type RevalidationEventMap = { [Name in keyof RevalidationEvents]: CustomEvent<RevalidationEvents[Name]> };

declare global {
  // so that a plain window.addEventListener knows the names and their details
  interface WindowEventMap extends RevalidationEventMap {}
}

export function tellScreens<Name extends keyof RevalidationEvents>(
  name: Name,
  detail: RevalidationEvents[Name],
): void {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}
