/** What this phone still has to send before an update, put together from the stores that hold it. */
import { getSelectedServer } from '../../../boot/selectedServer';
import { checkSelectedServerHealth } from '../../../boot/serverHealth';
import { readServerSwitchGuardStatus } from '../../../boot/serverSwitch';
import { mobileWorkPackageCoordinator } from '../../../offline/offlineStores';
import { createUpdateReadiness } from '../../../offline/revalidation/updateReadiness';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { currentIdentity } from '../../../offline/vault/currentContext';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { keepsVault, waitingWorkOf } from '../../../offline/waitingWork';

export const { readUpdateReadiness, syncBeforeUpdate } = createUpdateReadiness({
  identity: currentIdentity,
  openVault: async (identity) => keepsVault(identity) && ensureOfflineScopeUnlocked(identity),
  connected: () => !offlineNetworkUnavailable(),
  checkHealth: checkSelectedServerHealth,
  workOf: waitingWorkOf,
  isDownloading: () => mobileWorkPackageCoordinator.hasActiveSync(),
  async isShellSyncing() {
    const server = getSelectedServer();
    return server !== null && (await readServerSwitchGuardStatus(server.id)).syncInProgress;
  },
});
