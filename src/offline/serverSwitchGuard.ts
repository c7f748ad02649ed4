/**
 * How much on this phone the server has yet to confirm. The shell remembers the number for times when the vault is
 * closed and nobody can count: it keeps people from leaving unsent work behind when they change the server.
 */
import { getSelectedServer, serverScope } from '../boot/selectedServer';
import type { ServerEntry } from '../boot/serverCatalogue';
import {
  readServerSwitchGuardStatus,
  registerServerSwitchGuard,
  reportServerPendingState,
} from '../boot/serverSwitch';
import { SessionStore } from '../client/session/sessionStore';
import { EvidenceStore } from './evidence/evidenceStore';
import { WAITING_WORK_EVENT } from './localChanges';
import { mobileWorkPackageCoordinator } from './offlineStores';
import { nativeOfflineStore } from './vault/nativeOfflineStore';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { waitingWork } from './waitingWork';

/** Tells nothing unless everything could be counted: a number that is too low lets people leave work behind. */
export async function reportUnconfirmedWork(identity: OfflineIdentity): Promise<number> {
  if (getSelectedServer()?.id !== identity.serverId) return 0;
  const counts = await Promise.all(waitingWork.map(({ count }) => count(identity)));
  const total = counts.reduce((sum, count) => sum + count, 0);
  await reportServerPendingState(identity.serverId, total);
  return total;
}

async function readSwitchStatus(server: ServerEntry) {
  const evidence = (await EvidenceStore.list()).filter(
    ({ environment }) => environment === serverScope(server),
  );
  // comes first: it also renews the number that the shell remembers
  const local = await countLocally(server);
  const shell = await readServerSwitchGuardStatus(server.id);
  return {
    syncInProgress:
      shell.syncInProgress ||
      mobileWorkPackageCoordinator.hasActiveSync() ||
      waitingWork.some(({ isActive }) => isActive()) ||
      evidence.some(({ state }) => state === 'ENVIANDO'),
    pendingCount: Math.max(local, shell.pendingCount) + evidence.length,
  };
}

/** Only while the vault is open: nobody is asked for the screen lock on the way out. */
async function countLocally({ id: serverId, offlineAuthority }: ServerEntry): Promise<number> {
  const user = SessionStore.get()?.user;
  if (!user || !offlineAuthority) return 0;
  const identity = { serverId, usuarioId: user.id, empresaId: user.empresa_id, canOperateExecutions: true };
  return nativeOfflineStore.activeUnlock(identity) ? reportUnconfirmedWork(identity) : 0;
}

/** To be called once, at the start of the app on a phone. */
export function guardServerSwitch(): void {
  registerServerSwitchGuard(readSwitchStatus);
  /** Whose work has changed since the last count began. */
  let changed: OfflineIdentity | null = null;
  let isCounting = false;
  // each answer says that something has changed: one count at a time, and one more for what came meanwhile
  const countChanged = async () => {
    if (isCounting) return;
    isCounting = true;
    while (changed) {
      const identity = changed;
      changed = null;
      // what can't be counted now is counted after the next change
      await reportUnconfirmedWork(identity).catch(() => {});
    }
    isCounting = false;
  };
  window.addEventListener(WAITING_WORK_EVENT, (event) => {
    changed = (event as CustomEvent<OfflineIdentity>).detail;
    void countChanged();
  });
}
