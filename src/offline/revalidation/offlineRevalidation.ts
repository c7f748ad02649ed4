/**
 * Renews the offline grant after a sign-in, when the connection returns or has lasted for a day, and when the server
 * refuses the present grant, as an expired one can't be renewed without a connection. Then downloads the work package
 * and sends unsent work.
 */
import { getSelectedServer } from '../../boot/selectedServer';
import { REFUSED_GRANT_EVENT } from '../../client/apiClient';
import { hasGlobalRole } from '../../client/session/permissions';
import { SessionStore } from '../../client/session/sessionStore';
import { type Connectivity, onAndroidShellEvent } from '../../native/events';
import { TovalinOffline } from '../../native/tovalinOffline';
import { CodedError } from '../../text/data/codedErrors';
import type { VaultSession } from '../vault/authorization/guard';
import { EnrollmentError } from '../vault/authorization/offlineGrantManager';
import { grantRevocations, offlineAuthorizationGuard, VAULT_UNLOCKED_EVENT } from '../vault/authorizedVault';
import { recordConnectivity } from '../vault/connectivity';
import { getOfflineContextOfCurrentUser } from '../vault/currentContext';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { closeVaultOnSessionChange, onSessionChange } from '../vault/sessionChange';
import { pickOwnerIds } from '../vault/transactions/offlineScope';
import { dispatchRevalidationEvent } from './authorizationEvents';
import { OfflineRevalidationScheduler } from './scheduler';

const HOUR = 60 * 60_000;

/** Steps of a revalidation that other modules carry out. */
export interface RevalidationSteps {
  /**
   * Downloads the work package. It must open the vault at once, without loading anything first, as `sendWork` starts
   * right after it and needs an open vault.
   */
  downloadWork(identity: OfflineIdentity, options: { retryPreparations: boolean }): Promise<unknown>;
  /** `deferredLock`: the worker has to open the vault first. */
  sendWork(identity: OfflineIdentity): Promise<{ deferredLock: boolean }>;
  /** Checks by itself whether the user may see targets. */
  downloadTargets?(identity: OfflineIdentity): Promise<unknown>;
}

const workerIdentityOf = ({ context }: VaultSession) => ({
  ...pickOwnerIds(context),
  canOperateExecutions: true,
});

/** Returns null for users who carry out no executions, as they have no data on the phone. */
function getWorkerVaultSession(): VaultSession | null {
  const context = getOfflineContextOfCurrentUser();
  return context && !hasGlobalRole(SessionStore.get())
    ? offlineAuthorizationGuard.vaultSession(context)
    : null;
}

async function validateOfflineGrant(): Promise<void> {
  try {
    await offlineAuthorizationGuard.validate(true);
  } catch (failure) {
    // the old grant is still valid, so work can be sent with it
    if (!(failure instanceof EnrollmentError) || failure.isRefusal) throw failure;
  }
}

/**
 * Call once, when the app starts. Does nothing in a browser, or if the server allows no offline work. Resolves when the
 * Android shell has said whether there is a connection.
 */
export async function initializeOfflineRevalidation(steps: RevalidationSteps): Promise<void> {
  const server = getSelectedServer();
  if (!server?.offlineAuthority) return;

  const scheduler = new OfflineRevalidationScheduler({
    vaultSession: getWorkerVaultSession,
    validate: validateOfflineGrant,
    download(vaultSession, retryPreparations) {
      // not awaited, as screens show the progress of both downloads
      steps.downloadWork(workerIdentityOf(vaultSession), { retryPreparations }).catch(() => {});
      steps.downloadTargets?.(workerIdentityOf(vaultSession)).catch(() => {});
    },
    async send(vaultSession) {
      dispatchRevalidationEvent('tovalin-offline-authorization', { state: 'validated' });
      const { deferredLock } = await steps.sendWork(workerIdentityOf(vaultSession));
      if (deferredLock) throw new CodedError('OFFLINE_SCOPE_LOCKED');
    },
    onSettled: (vaultSession) =>
      dispatchRevalidationEvent('tovalin-offline-outbox-settled', {
        ...pickOwnerIds(vaultSession.context),
        isRound: true,
      }),
    onFailure: (vaultSession, state) =>
      dispatchRevalidationEvent('tovalin-offline-authorization', {
        state,
        ...pickOwnerIds(vaultSession.context),
      }),
  });

  function followConnectivity(status: Connectivity) {
    if (!scheduler.updateConnectivity(status)) return;
    // stored first, as all steps of the run read it
    recordConnectivity(status.connected === true);
    scheduler.startRevalidationIfDue();
  }
  // if this fails, the next change of the connection reports the status
  const askForConnectivity = () => TovalinOffline.connectivityStatus().then(followConnectivity, () => {});

  closeVaultOnSessionChange({
    serverId: server.id,
    guard: offlineAuthorizationGuard,
    revocations: grantRevocations,
  });
  onSessionChange(() => scheduler.startRevalidationIfDue());
  window.addEventListener(VAULT_UNLOCKED_EVENT, () => scheduler.retryRevalidationAfterUnlock());
  window.addEventListener(REFUSED_GRANT_EVENT, () => scheduler.renewRefusedGrant());
  setInterval(() => scheduler.startRevalidationIfDue(), HOUR);
  onAndroidShellEvent('tovalin-connectivity', followConnectivity);
  window.addEventListener('online', askForConnectivity);
  await askForConnectivity();
}
