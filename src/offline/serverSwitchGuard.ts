/**
 * Keeps people from leaving unsent work behind when they change the server. Photos and files can be counted at any time;
 * what lies in the vault only while that is open, so the phone's shell remembers its number for all other times.
 */
import { getSelectedServer, serverScope } from '../boot/selectedServer';
import type { ServerEntry } from '../boot/serverCatalogue';
import {
  readServerSwitchGuardStatus,
  registerServerSwitchGuard,
  reportServerPendingState,
} from '../boot/serverSwitch';
import { waitingEvidence } from './evidence/evidenceQueue';
import { WAITING_WORK_EVENT } from './localChanges';
import { mobileWorkPackageCoordinator } from './offlineStores';
import { VAULT_UNLOCKED_EVENT } from './vault/authorizedVault';
import { currentIdentity } from './vault/currentContext';
import { isVaultOpen } from './vault/nativeOfflineStore';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { keepsVault, vaultWork } from './waitingWork';

/**
 * Tells nothing unless everything could be counted: a number that is too low lets people leave work behind. So does
 * somebody without a vault, who would say that a colleague's is empty.
 */
async function reportVaultWork(identity: OfflineIdentity): Promise<number> {
  if (getSelectedServer()?.id !== identity.serverId || !keepsVault(identity)) return 0;
  const counts = await Promise.all(vaultWork.map(({ count }) => count(identity)));
  const total = counts.reduce((sum, count) => sum + count, 0);
  await reportServerPendingState(identity.serverId, total);
  return total;
}

async function readSwitchStatus(server: ServerEntry) {
  // comes first: it also renews the number that the shell remembers
  const local = await countOpenVault();
  const shell = await readServerSwitchGuardStatus(server.id);
  // whoever has taken them. What this phone can't read any more it can't send from here either
  const files = await waitingEvidence.unsentTo(serverScope(server)).catch(() => []);
  return {
    syncInProgress:
      shell.syncInProgress ||
      mobileWorkPackageCoordinator.hasActiveSync() ||
      vaultWork.some(({ isActive }) => isActive()) ||
      files.some(({ isSending }) => isSending),
    pendingCount: Math.max(local, shell.pendingCount) + files.length,
  };
}

/** Nobody is asked for the screen lock on the way out. */
async function countOpenVault(): Promise<number> {
  const identity = currentIdentity();
  return identity && isVaultOpen(identity) ? reportVaultWork(identity) : 0;
}

const EVENTS = [WAITING_WORK_EVENT, VAULT_UNLOCKED_EVENT];

/** To be called once, at the start of the app on a phone. */
export function guardServerSwitch(): void {
  registerServerSwitchGuard(readSwitchStatus);
  const server = getSelectedServer();
  // a former version told the shell of photos, too, and without a vault there is no later count to put that right
  if (server && !server.offlineAuthority) reportServerPendingState(server.id, 0).catch(() => {});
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
      await reportVaultWork(identity).catch(() => {});
    }
    isCounting = false;
  };
  const onChange = () => {
    changed = currentIdentity();
    void countChanged();
  };
  for (const event of EVENTS) window.addEventListener(event, onChange);
}
