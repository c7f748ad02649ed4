/**
 * Renews the permission to work offline, and opens the vault, whenever a worker has signed in or the connection
 * has come back: once it is gone, it would be too late.
 */
import { getSelectedServer } from '../../boot/selectedServer';
import { hasGlobalRole } from '../../client/session/permissions';
import { SessionStore } from '../../client/session/sessionStore';
import type { Connectivity } from '../../native/events';
import { TovalinOffline } from '../../native/tovalinOffline';
import { offlineAuthorizationGuard } from './authorizedVault';
import { recordConnectivity } from './connectivity';
import { currentOfflineContext } from './currentContext';
import { followSession, onSessionChange } from './followSession';

/** Whoever carries out no executions keeps nothing on the phone. */
function currentWorker() {
  const context = currentOfflineContext();
  return context && !hasGlobalRole(SessionStore.get()) ? context : null;
}

/** To be called once, at the start. Does nothing in a browser, or on a server that allows no offline work. */
export function startOfflineAuthorization(): void {
  const server = getSelectedServer();
  if (!server?.offlineAuthority) return;

  let connectivity: Connectivity = { revision: -1, connected: false, foreground: false };
  /** One try for each worker and connection: the phone may ask for its screen lock, which can be refused. */
  let preparedFor: string | undefined;

  function prepare() {
    if (!connectivity.connected) preparedFor = undefined;
    const worker = connectivity.connected && connectivity.foreground ? currentWorker() : null;
    if (!worker || worker.key === preparedFor) return;
    preparedFor = worker.key;
    // nobody waits for either: whoever needs the vault later meets the same failure and tells the user
    offlineAuthorizationGuard.validate(true).catch(() => {});
    offlineAuthorizationGuard.transaction(worker, async () => {}).catch(() => {});
  }

  function followConnectivity(status: Connectivity) {
    if (status.revision <= connectivity.revision) return;
    connectivity = status;
    recordConnectivity(status.connected);
    prepare();
  }

  followSession(server.id);
  onSessionChange(prepare);
  window.addEventListener('tovalin-connectivity', ({ detail }) => followConnectivity(detail));
  // without an answer, the next change of the connection tells it
  TovalinOffline.connectivityStatus().then(followConnectivity, () => {});
}
