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
import { EVIDENCE_EVENT } from './evidence/evidenceEvents';
import { waitingEvidence } from './evidence/evidenceQueue';
import { WAITING_WORK_EVENT } from './localChanges';
import { mobileWorkPackageCoordinator } from './offlineStores';
import { VAULT_UNLOCKED_EVENT } from './vault/authorizedVault';
import { currentIdentity } from './vault/currentContext';
import { isVaultOpen } from './vault/nativeOfflineStore';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { keepsVault, vaultWork, waitingWorkOf } from './waitingWork';

/** Tells nothing unless everything could be counted: a number that is too low lets people leave work behind. */
async function reportUnconfirmedWork(identity: OfflineIdentity): Promise<number> {
  if (getSelectedServer()?.id !== identity.serverId) return 0;
  const counts = await Promise.all(waitingWorkOf(identity).map(({ count }) => count(identity)));
  const total = counts.reduce((sum, count) => sum + count, 0);
  await reportServerPendingState(identity.serverId, total);
  return total;
}

async function readSwitchStatus(server: ServerEntry) {
  // comes first: it also renews the number that the shell remembers
  const local = await countLocally();
  const shell = await readServerSwitchGuardStatus(server.id);
  // they lie beside the vault, open or not, and would be left behind, whoever has taken them. What this phone can't
  // read any more it can't send from here either
  const files = await waitingEvidence.unsentTo(serverScope(server)).catch(() => []);
  return {
    syncInProgress:
      shell.syncInProgress ||
      mobileWorkPackageCoordinator.hasActiveSync() ||
      vaultWork.some(({ isActive }) => isActive()) ||
      files.some(({ isSending }) => isSending),
    pendingCount: Math.max(local, shell.pendingCount, files.length),
  };
}

/** Not while the vault is closed: nobody is asked for the screen lock on the way out. */
async function countLocally(): Promise<number> {
  const identity = currentIdentity();
  if (!identity || (keepsVault(identity) && !isVaultOpen(identity))) return 0;
  return reportUnconfirmedWork(identity);
}

const EVENTS = [WAITING_WORK_EVENT, EVIDENCE_EVENT, VAULT_UNLOCKED_EVENT];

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
  const onChange = () => {
    changed = currentIdentity();
    void countChanged();
  };
  for (const event of EVENTS) window.addEventListener(event, onChange);
}
