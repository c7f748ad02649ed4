/** Whether the phone has a connection, as its shell says. The web view's own opinion is only a guess. */

/** Fired on the window after every report, so that screens ask `offlineNetworkUnavailable` again. */
export const CONNECTIVITY_STATE_EVENT = 'tovalin-offline-connectivity-state';

/** Null until somebody listens to the shell. */
let reported: boolean | null = null;

export function recordConnectivity(connected: boolean): void {
  reported = connected;
  window.dispatchEvent(new Event(CONNECTIVITY_STATE_EVENT));
}

/** False also before the first report: work that must not be lost is not sent on a guess. */
export const nativeConnected = () => reported === true;

/** For a first try, before anybody listens to the shell, the web view's opinion will do. */
export const seemsConnected = () => reported ?? navigator.onLine;
