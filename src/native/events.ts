/** What the Android shell tells the pages by events on the window, and what each event's `detail` holds. */

export interface Connectivity {
  /** Grows with every change of either flag. */
  revision: number;
  connected: boolean;
  foreground: boolean;
}

export interface PushMessage {
  contextKey: string;
  executionIds: string[];
  deltaAdded: number;
  count: number;
  accumulatedCount: number;
  minCount: number;
  exact: boolean;
  displayChanged: boolean;
}

export interface ShellEvents {
  'tovalin-connectivity': Connectivity;
  'tovalin-offline-resume': null;
  'tovalin-background-sync-wakeup': null;
  'tovalin-push-registered': { fid: string };
  'tovalin-push-message': PushMessage;
  'tovalin-notification-open': { route: string };
}

type ShellEventMap = { [Name in keyof ShellEvents]: CustomEvent<ShellEvents[Name]> };

declare global {
  // so that a plain window.addEventListener knows the names and their details
  interface WindowEventMap extends ShellEventMap {}
}
