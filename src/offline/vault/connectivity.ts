/** Whether the phone has a connection, as its shell says. The web view's own opinion is only a guess. */

/** Fired on the window after every report, so that screens ask `offlineNetworkUnavailable` again. */
export const CONNECTIVITY_STATE_EVENT = 'tovalin-offline-connectivity-state';

/** False also before the first report: work that must not be lost is not sent on a guess. */
let isConnected = false;

export function recordConnectivity(connected: boolean): void {
  isConnected = connected;
  window.dispatchEvent(new Event(CONNECTIVITY_STATE_EVENT));
}

export const nativeConnected = () => isConnected;
