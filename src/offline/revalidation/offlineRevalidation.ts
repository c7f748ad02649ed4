/**
 * Renews the permission to work offline whenever a worker has signed in, the connection has come back or lasted for a
 * day, or the server refuses the present one: once it is gone, it would be too late. Then the day's work is downloaded,
 * and what was done meanwhile is sent.
 */
import { getSelectedServer } from '../../boot/selectedServer';
import { REFUSED_GRANT_EVENT } from '../../client/apiClient';
import { hasGlobalRole } from '../../client/session/permissions';
import { SessionStore } from '../../client/session/sessionStore';
import { type Connectivity, onShellEvent } from '../../native/events';
import { TovalinOffline } from '../../native/tovalinOffline';
import { CodedError } from '../../text/data/codedErrors';
import { EnrollmentError } from '../vault/authorization/enrollment';
import type { OfflinePeriod } from '../vault/authorization/guard';
import { offlineAuthorizationGuard, revocations, VAULT_UNLOCKED_EVENT } from '../vault/authorizedVault';
import { recordConnectivity } from '../vault/connectivity';
import { currentOfflineContext } from '../vault/currentContext';
import { followSession, onSessionChange } from '../vault/followSession';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { ownerOf } from '../vault/transactions/offlineScope';
import { tellScreens } from './authorizationEvents';
import { OfflineRevalidationScheduler } from './scheduler';

const HOUR = 60 * 60_000;

/** What a cycle has done by others. */
export interface RevalidationSteps {
  /**
   * Downloads the day's work. It must ask for the vault at once, without loading anything first: the queue, which
   * starts right after it, needs the vault open and doesn't open it.
   */
  downloadWork(identity: OfflineIdentity, options: { retryPreparations: boolean }): Promise<unknown>;
  /** Sends what waits on this phone. */
  sendWork(identity: OfflineIdentity): Promise<{ deferredLock: boolean }>;
  /** Downloads the places; looks by itself whether the person may see them. */
  downloadTargets?(identity: OfflineIdentity): Promise<unknown>;
}

const identityOf = ({ context }: OfflinePeriod) => ({ ...ownerOf(context), canOperateExecutions: true });

/** Whoever carries out no executions keeps nothing on the phone. */
function currentWorkersPeriod(): OfflinePeriod | null {
  const context = currentOfflineContext();
  return context && !hasGlobalRole(SessionStore.get()) ? offlineAuthorizationGuard.period(context) : null;
}

async function validate(): Promise<void> {
  try {
    await offlineAuthorizationGuard.validate(true);
  } catch (failure) {
    // the grant of before still counts, and so the work goes out under it
    if (!(failure instanceof EnrollmentError) || failure.isRefusal) throw failure;
  }
}

/**
 * To be called once, at the start. Does nothing in a browser, or on a server that allows no offline work. Ends as soon
 * as the phone has said whether there is a connection.
 */
export async function initializeOfflineRevalidation(steps: RevalidationSteps): Promise<void> {
  const server = getSelectedServer();
  if (!server?.offlineAuthority) return;

  const scheduler = new OfflineRevalidationScheduler({
    period: currentWorkersPeriod,
    validate,
    download(period, retryPreparations) {
      // nobody waits for either: their screens tell how far they have come
      steps.downloadWork(identityOf(period), { retryPreparations }).catch(() => {});
      steps.downloadTargets?.(identityOf(period)).catch(() => {});
    },
    async send(period) {
      tellScreens('tovalin-offline-authorization', { state: 'validated' });
      const { deferredLock } = await steps.sendWork(identityOf(period));
      if (deferredLock) throw new CodedError('OFFLINE_SCOPE_LOCKED');
    },
    onSettled: (period) =>
      tellScreens('tovalin-offline-outbox-settled', { ...ownerOf(period.context), isRound: true }),
    onFailure: (period, state) =>
      tellScreens('tovalin-offline-authorization', { state, ...ownerOf(period.context) }),
  });

  function followConnectivity(status: Connectivity) {
    if (!scheduler.accept(status)) return;
    // all that a cycle calls asks whether there is a connection
    recordConnectivity(status.connected === true);
    scheduler.run();
  }
  // if this fails, the next change of the connection tells it
  const askForConnectivity = () => TovalinOffline.connectivityStatus().then(followConnectivity, () => {});

  followSession({ serverId: server.id, guard: offlineAuthorizationGuard, revocations });
  onSessionChange(() => scheduler.run());
  window.addEventListener(VAULT_UNLOCKED_EVENT, () => scheduler.retryAfterUnlock());
  window.addEventListener(REFUSED_GRANT_EVENT, () => scheduler.grantRefused());
  setInterval(() => scheduler.run(), HOUR);
  onShellEvent('tovalin-connectivity', followConnectivity);
  window.addEventListener('online', askForConnectivity);
  await askForConnectivity();
}
