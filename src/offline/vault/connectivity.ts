/** Whether the phone has a connection, as its shell says. The web view's own opinion is only a guess. */

/** Fired on the window when the phone loses or finds its connection: screens ask `offlineNetworkUnavailable` again. */
export const CONNECTIVITY_STATE_EVENT = 'tovalin-offline-connectivity-state';

/** False also before the first report: work that must not be lost is not sent on a guess. */
let isConnected = false;

export function recordConnectivity(connected: boolean): void {
  // the phone also reports each leaving of the app, as for the camera, and screens read a good deal again
  if (connected === isConnected) return;
  isConnected = connected;
  window.dispatchEvent(new Event(CONNECTIVITY_STATE_EVENT));
}

export const nativeConnected = () => isConnected;
