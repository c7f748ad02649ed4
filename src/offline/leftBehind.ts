/** What somebody who signs out leaves behind on this device: it goes out only once they have signed in here again. */
import { readServerSwitchGuardStatus } from '../boot/serverSwitch';
import type { MediaType } from '../form/records/uploadRecords';
import { currentIdentity } from './vault/currentContext';
import { isVaultOpen } from './vault/nativeOfflineStore';
import type { OfflineIdentity } from './vault/offlineAvailability';

/** `other`: nobody is asked for the screen lock on the way out, and a closed vault names nothing. */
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
  // a closed vault would name what a colleague has left in it
  if (!worker?.canOperateExecutions) return {};
  const counts = isVaultOpen(worker) ? await countStores(worker).catch(() => null) : null;
  if (counts) return counts;
  // the shell remembers the number from when the vault was open
  const { pendingCount } = await readServerSwitchGuardStatus(worker.serverId);
  return { other: pendingCount };
}

async function countStores(worker: OfflineIdentity): Promise<WorkLeftBehind> {
  // a browser has no use for the phone's stores
  const { vaultWork } = await import('./waitingWork');
  const counts = { execution: 0, answer: 0 };
  for (const { kind, count } of vaultWork) {
    counts[kind] += await count(worker);
  }
  return counts;
}
