/** Counts the unsent work of a user who signs out. It is sent only after the next sign-in on this device. */
import { readServerSwitchGuardStatus } from '../boot/serverSwitch';
import type { MediaType } from '../form/records/uploadRecords';
import { currentIdentity } from './vault/currentContext';
import { isVaultOpen } from './vault/nativeOfflineStore';
import type { OfflineIdentity } from './vault/offlineAvailability';

/** `other`: work in a closed vault, of unknown kind. Signing out never asks for the screen lock. */
export type KindLeftBehind = 'execution' | 'answer' | MediaType | 'other';

export type WorkLeftBehind = Partial<Record<KindLeftBehind, number>>;

export async function readWorkLeftBehind(): Promise<WorkLeftBehind> {
  const { waitingEvidence } = await import('./evidence/evidenceQueue');
  const files = await waitingEvidence.unsent();
  return { ...(await readVault()), ...countFiles(files) };
}

export function countFiles(files: readonly { type: MediaType }[]): WorkLeftBehind {
  const counts: WorkLeftBehind = {};
  for (const { type } of files) counts[type] = (counts[type] ?? 0) + 1;
  return counts;
}

async function readVault(): Promise<WorkLeftBehind> {
  const worker = currentIdentity();
  // the number of a closed vault may include work of another user
  if (!worker?.canOperateExecutions) return {};
  const counts = isVaultOpen(worker) ? await countStores(worker).catch(() => null) : null;
  if (counts) return counts;
  // the shell stores the number from when the vault was last open
  const { pendingCount } = await readServerSwitchGuardStatus(worker.serverId);
  return { other: pendingCount };
}

async function countStores(worker: OfflineIdentity): Promise<WorkLeftBehind> {
  // loaded only on phones, as browsers have no use for these stores
  const { vaultWork } = await import('./waitingWork');
  const counts = { execution: 0, answer: 0 };
  for (const { kind, count } of vaultWork) {
    counts[kind] += await count(worker);
  }
  return counts;
}
