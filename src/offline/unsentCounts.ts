/** Counts the unsent work of a user who signs out. It is sent only after the next sign-in on this device. */
import { readServerSwitchGuardStatus } from '../boot/serverSwitch';
import type { MediaType } from '../form/records/uploadRecords';
import { getOfflineIdentityOfCurrentUser } from './vault/currentContext';
import { isVaultOpen } from './vault/nativeOfflineStore';
import type { OfflineIdentity } from './vault/offlineAvailability';

/** `other`: work in a closed vault, of unknown kind. Signing out never asks for the screen lock. */
export type UnsentKind = 'execution' | 'answer' | MediaType | 'other';

export type UnsentCounts = Partial<Record<UnsentKind, number>>;

export async function countUnsentWork(): Promise<UnsentCounts> {
  const { waitingEvidence } = await import('./evidence/evidenceQueue');
  const files = await waitingEvidence.unsent();
  return { ...(await countUnsentVaultWork()), ...countFilesByType(files) };
}

export function countFilesByType(files: readonly { type: MediaType }[]): UnsentCounts {
  const counts: UnsentCounts = {};
  for (const { type } of files) counts[type] = (counts[type] ?? 0) + 1;
  return counts;
}

async function countUnsentVaultWork(): Promise<UnsentCounts> {
  const worker = getOfflineIdentityOfCurrentUser();
  // not counted, as the number of a closed vault may include work of another user
  if (!worker?.canOperateExecutions) return {};
  const counts = isVaultOpen(worker) ? await countWorkInOpenVault(worker).catch(() => null) : null;
  if (counts) return counts;
  // the shell stores the number from when the vault was last open
  const { pendingCount } = await readServerSwitchGuardStatus(worker.serverId);
  return { other: pendingCount };
}

async function countWorkInOpenVault(worker: OfflineIdentity): Promise<UnsentCounts> {
  // loaded only on phones, as browsers have no use for these stores
  const { vaultStores } = await import('./waitingWork');
  const counts = { execution: 0, answer: 0 };
  for (const { kind, count } of vaultStores) {
    counts[kind] += await count(worker);
  }
  return counts;
}
