/**
 * Simulates whether the phone is online and the app in the foreground. Only `window.phone` changes this: the browser's
 * own events and properties are overridden, as they describe the computer and not the phone.
 */
import type { Connectivity, ShellEvents } from '../../src/native/events';
import type { ConnectionOperations } from '../../src/native/tovalinOffline';
import type { SettingsStore } from './settings';

export function dispatchToPage<Name extends keyof ShellEvents>(name: Name, detail: ShellEvents[Name] | null) {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}

export interface Connection {
  operations: ConnectionOperations;
  /** The signal is aborted when the phone goes offline, which cancels all requests in flight. */
  getOfflineSignal(): AbortSignal;
  setFlightMode(on: boolean): void;
  setForeground(on: boolean): void;
}

export function createConnection(settings: SettingsStore): Connection {
  // Counts the status changes: the first one sent to the page has revision 2, while
  // `connectivityStatus` returns the current number without raising it.
  let revision = 1;
  let isInFront = true;
  // An aborted signal can't be reset, so each return online needs a new controller, and a signal
  // obtained before that stays aborted.
  let offlineController = new AbortController();
  let wakeups: ReturnType<typeof setInterval> | undefined;
  let wokeInBackground = false;

  const isConnected = () => !settings.read().flightMode;
  const status = (): Connectivity => ({ revision, connected: isConnected(), foreground: isInFront });
  const abortRequests = () => offlineController.abort(new TypeError('Failed to fetch'));
  // Flight mode may already be on in the settings; the signal must then be aborted from the start.
  if (!isConnected()) abortRequests();

  Object.defineProperties(navigator, { onLine: { get: isConnected } });
  Object.defineProperties(document, {
    hidden: { get: () => !isInFront },
    visibilityState: { get: () => (isInFront ? 'visible' : 'hidden') },
  });
  // Events from the browser itself are trusted, those dispatched by script aren't, so only the
  // latter get past this listener.
  const ignoreComputer = (event: Event) => {
    if (event.isTrusted) event.stopImmediatePropagation();
  };
  window.addEventListener('online', ignoreComputer, true);
  window.addEventListener('offline', ignoreComputer, true);
  document.addEventListener('visibilitychange', ignoreComputer, true);

  function dispatchStatus() {
    revision += 1;
    dispatchToPage('tovalin-connectivity', status());
  }

  return {
    operations: {
      connectivityStatus: async () => status(),

      async configureBackgroundSync({ enabled, intervalMinutes }) {
        // A new configuration replaces the old timer, or both would wake the page. An interval of
        // 15 minutes becomes 900,000 ms.
        clearInterval(wakeups);
        if (!enabled) return;
        wakeups = setInterval(() => {
          // Remembers a wake-up in the background until it is consumed; a later one in the
          // foreground doesn't erase it.
          wokeInBackground ||= !isInFront;
          dispatchToPage('tovalin-background-sync-wakeup', null);
        }, intervalMinutes * 60_000);
      },

      async consumeBackgroundSyncWakeup() {
        const pending = wokeInBackground;
        wokeInBackground = false;
        return { pending };
      },
    },

    getOfflineSignal: () => offlineController.signal,

    setFlightMode(on) {
      if (on === settings.read().flightMode) return;
      // Stored before the events are sent, since `navigator.onLine` and the status read the
      // setting at the moment a listener asks.
      settings.change({ flightMode: on });
      if (on) abortRequests();
      else offlineController = new AbortController();
      window.dispatchEvent(new Event(on ? 'offline' : 'online'));
      dispatchStatus();
    },

    setForeground(on) {
      // Repeated calls with the same value send no events and leave the revision alone.
      if (on === isInFront) return;
      isInFront = on;
      document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
      window.dispatchEvent(new Event(on ? 'focus' : 'blur'));
      dispatchStatus();
      if (on) dispatchToPage('tovalin-offline-resume', null);
    },
  };
}
