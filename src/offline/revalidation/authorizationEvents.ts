/** Events on the window by which the revalidation informs all screens. */
import type { NativeScope } from '../../native/tovalinOffline';

interface RevalidationEvents {
  /** Whether the phone may go on with its local work, or what the user has to do first. */
  'tovalin-offline-authorization':
    | { state: 'validated' }
    | ({ state: 'unlock-required' | 'revalidation-required' } & NativeScope);
  /**
   * Everything that could be sent was sent. `isRound`: at the end of a revalidation, even if there was nothing to send.
   */
  'tovalin-offline-outbox-settled': NativeScope & { isRound?: true };
}

type RevalidationEventMap = { [Name in keyof RevalidationEvents]: CustomEvent<RevalidationEvents[Name]> };

declare global {
  // lets window.addEventListener know the names and details of these events
  interface WindowEventMap extends RevalidationEventMap {}
}

export function dispatchRevalidationEvent<Name extends keyof RevalidationEvents>(
  name: Name,
  detail: RevalidationEvents[Name],
): void {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}
