/** What this phone still has to send before an update, put together from the stores that hold it. */
import { getSelectedServer } from '../../../boot/selectedServer';
import { checkSelectedServerHealth } from '../../../boot/serverHealth';
import { readServerSwitchGuardStatus, reportServerPendingState } from '../../../boot/serverSwitch';
import { hasGlobalRole } from '../../../client/session/permissions';
import { SessionStore } from '../../../client/session/sessionStore';
import { wakeEvidenceQueue } from '../../../offline/evidence/evidenceQueue';
import { EvidenceStore } from '../../../offline/evidence/evidenceStore';
import { mobileWorkPackageCoordinator } from '../../../offline/offlineStores';
import { createUpdateReadiness } from '../../../offline/revalidation/updateReadiness';
import { ensureOfflineScopeUnlocked } from '../../../offline/vault/authorizedVault';
import {
  offlineNetworkUnavailable,
  resolveCurrentRoutineOfflineIdentity,
} from '../../../offline/vault/offlineAvailability';
import { waitingWork } from '../../../offline/waitingWork';

export const { readUpdateReadiness, syncBeforeUpdate } = createUpdateReadiness({
  identity() {
    const session = SessionStore.get();
    if (!session || hasGlobalRole(session)) return null;
    const { id: usuarioId, empresa_id: empresaId } = session.user;
    return resolveCurrentRoutineOfflineIdentity({ usuarioId, empresaId, canOperateExecutions: true });
  },
  openVault: (identity) => ensureOfflineScopeUnlocked(identity),
  connected: () => !offlineNetworkUnavailable(),
  checkHealth: checkSelectedServerHealth,
  work: waitingWork,
  isDownloading: () => mobileWorkPackageCoordinator.hasActiveSync(),
  evidence: {
    list: EvidenceStore.list,
    // whoever asks looks again and again, and not for ever
    wake: async () => void wakeEvidenceQueue(),
  },
  async isShellSyncing() {
    const server = getSelectedServer();
    return server !== null && (await readServerSwitchGuardStatus(server.id)).syncInProgress;
  },
  reportPending: ({ serverId }, count) => reportServerPendingState(serverId, count),
});
