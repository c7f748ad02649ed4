/** Checks whether this phone still has data that must be sent before an update. */
import { getSelectedServer } from '../../../boot/selectedServer';
import { checkSelectedServerHealth } from '../../../boot/serverHealth';
import { readServerSwitchGuardStatus } from '../../../boot/serverSwitch';
import { mobileWorkPackageCoordinator } from '../../../offline/offlineStores';
import { createAppUpdateChecks } from '../../../offline/revalidation/updateReadiness';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { getOfflineIdentityOfCurrentUser } from '../../../offline/vault/currentContext';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { hasVault, listUnsentWorkStores } from '../../../offline/waitingWork';

/**
 * Everything is handed over as functions, so the selected server, the connection and running syncs
 * are looked up when a check calls them, not when this module loads.
 */
export const { readUpdateReadiness, syncBeforeUpdate } = createAppUpdateChecks({
  identity: getOfflineIdentityOfCurrentUser,
  // Without a vault the result is already false, and no unlock is attempted.
  openVault: async (identity) => hasVault(identity) && ensureOfflineScopeUnlocked(identity),
  connected: () => !offlineNetworkUnavailable(),
  checkHealth: checkSelectedServerHealth,
  listStores: listUnsentWorkStores,
  isDownloading: () => mobileWorkPackageCoordinator.hasActiveSync(),
  // Without a selected server there is no guard status to read, so the answer is false. The null
  // check has to come first, as `server.id` is needed for the reading.
  async isShellSyncing() {
    const server = getSelectedServer();
    return server !== null && (await readServerSwitchGuardStatus(server.id)).syncInProgress;
  },
});
