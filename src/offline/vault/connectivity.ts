/**
 * Whether the phone has a connection, as the Android shell reports it. `navigator.onLine` is only a guess in its web
 * view.
 */

/**
 * Fired on the window when the phone loses or regains its connection: screens call `offlineNetworkUnavailable` again.
 */
export const CONNECTIVITY_STATE_EVENT = 'tovalin-offline-connectivity-state';

/** False until the shell's first report: work that must not be lost is sent only when a connection is certain. */
let isConnected = false;

export function recordConnectivity(connected: boolean): void {
  // the shell repeats its report when the user leaves the app, as for the camera, and each event makes screens reload
  // data
  if (connected === isConnected) return;
  isConnected = connected;
  window.dispatchEvent(new Event(CONNECTIVITY_STATE_EVENT));
}

export const nativeConnected = () => isConnected;
