/**
 * Keeps users from changing the server while work is unsent. Photos and files can be counted at any time, but work in
 * the vault only while the vault is open, so the Android shell stores its last number.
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
import { getOfflineIdentityOfCurrentUser } from './vault/currentContext';
import { isVaultOpen } from './vault/nativeOfflineStore';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { hasVault, vaultStores } from './waitingWork';

/**
 * Counts the unsent work in the vault, and reports the number to the shell. Doesn't report an incomplete count, as
 * users could leave work behind, or the 0 of a user without a vault, which would hide another user's work.
 */
async function countAndReportVaultWork(identity: OfflineIdentity): Promise<number> {
  if (getSelectedServer()?.id !== identity.serverId || !hasVault(identity)) return 0;
  const counts = await Promise.all(vaultStores.map(({ count }) => count(identity)));
  const total = counts.reduce((sum, count) => sum + count, 0);
  await reportServerPendingState(identity.serverId, total);
  return total;
}

async function readServerSwitchStatus(server: ServerEntry) {
  // counted first, as this also updates the number that the shell stores
  const local = await countWorkInOpenVault();
  const shell = await readServerSwitchGuardStatus(server.id);
  // files of all users; if they can't be read, they can't be sent from this phone either
  const files = await waitingEvidence.listUnsentForServer(serverScope(server)).catch(() => []);
  return {
    syncInProgress:
      shell.syncInProgress ||
      mobileWorkPackageCoordinator.hasActiveSync() ||
      vaultStores.some(({ isActive }) => isActive()) ||
      files.some(({ isSending }) => isSending),
    pendingCount: Math.max(local, shell.pendingCount) + files.length,
  };
}

/** Never asks for the screen lock. */
async function countWorkInOpenVault(): Promise<number> {
  const identity = getOfflineIdentityOfCurrentUser();
  return identity && isVaultOpen(identity) ? countAndReportVaultWork(identity) : 0;
}

const EVENTS = [WAITING_WORK_EVENT, VAULT_UNLOCKED_EVENT];

/** Call once, when the app starts on a phone. */
export function blockServerSwitchWhileUnsent(): void {
  registerServerSwitchGuard(readServerSwitchStatus);
  const server = getSelectedServer();
  // resets the number that a former app version may have stored, as nothing updates it without a vault
  if (server && !server.offlineAuthority) reportServerPendingState(server.id, 0).catch(() => {});
  /** The user whose work has changed since the last count began. */
  let changed: OfflineIdentity | null = null;
  let isCounting = false;
  // throttled, as each answer fires an event: one count at a time, and another one for changes meanwhile
  const countChanged = async () => {
    if (isCounting) return;
    isCounting = true;
    while (changed) {
      const identity = changed;
      changed = null;
      // if it fails, the next change starts another count
      await countAndReportVaultWork(identity).catch(() => {});
    }
    isCounting = false;
  };
  const onChange = () => {
    changed = getOfflineIdentityOfCurrentUser();
    void countChanged();
  };
  for (const event of EVENTS) window.addEventListener(event, onChange);
}
