/** What somebody who signs out leaves behind on this device: it goes out only once they have signed in here again. */
import { readServerSwitchGuardStatus } from '../boot/serverSwitch';
import type { MediaType } from '../form/records/uploadRecords';
import type { NativeScope } from '../native/tovalinOffline';
import { evidenceContext } from './evidence/evidenceContext';
import { sameEvidenceContext } from './evidence/evidenceRecords';
import { EvidenceStore } from './evidence/evidenceStore';
import { currentOfflineContext } from './vault/currentContext';
import { isVaultOpen } from './vault/nativeOfflineStore';

/** `other`: nobody is asked for the screen lock on the way out, and a closed vault names nothing. */
export type KindLeftBehind = 'execution' | 'answer' | MediaType | 'other';

export type WorkLeftBehind = Partial<Record<KindLeftBehind, number>>;

export async function readWorkLeftBehind(): Promise<WorkLeftBehind> {
  const work = await readVault();
  const person = evidenceContext();
  for (const item of await EvidenceStore.list()) {
    if (sameEvidenceContext(item, person)) work[item.type] = (work[item.type] ?? 0) + 1;
  }
  return work;
}

async function readVault(): Promise<WorkLeftBehind> {
  const worker = currentOfflineContext();
  if (!worker) return {};
  const counts = isVaultOpen(worker) ? await countStores(worker).catch(() => null) : null;
  // the shell remembers the number from when the vault was open
  return counts ?? { other: (await readServerSwitchGuardStatus(worker.serverId)).pendingCount };
}

async function countStores(worker: NativeScope): Promise<WorkLeftBehind> {
  // a browser has no use for the phone's stores
  const { waitingWork } = await import('./waitingWork');
  const counts = { execution: 0, answer: 0 };
  for (const { kind, count } of waitingWork) {
    counts[kind] += await count({ ...worker, canOperateExecutions: true });
  }
  return counts;
}
