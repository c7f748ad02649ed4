/** Checks whether this phone still has data that must be sent before an update. */
import { getSelectedServer } from '../../../boot/selectedServer';
import { checkSelectedServerHealth } from '../../../boot/serverHealth';
import { readServerSwitchGuardStatus } from '../../../boot/serverSwitch';
import { mobileWorkPackageCoordinator } from '../../../offline/offlineStores';
import { createUpdateReadiness } from '../../../offline/revalidation/updateReadiness';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import { currentOfflineIdentity } from '../../../offline/vault/currentContext';
import { offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { hasVault, listWaitingStores } from '../../../offline/waitingWork';

export const { readUpdateReadiness, syncBeforeUpdate } = createUpdateReadiness({
  identity: currentOfflineIdentity,
  openVault: async (identity) => hasVault(identity) && ensureOfflineScopeUnlocked(identity),
  connected: () => !offlineNetworkUnavailable(),
  checkHealth: checkSelectedServerHealth,
  listStores: listWaitingStores,
  isDownloading: () => mobileWorkPackageCoordinator.hasActiveSync(),
  async isShellSyncing() {
    const server = getSelectedServer();
    return server !== null && (await readServerSwitchGuardStatus(server.id)).syncInProgress;
  },
});
