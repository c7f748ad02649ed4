/**
 * Counts and sends unconfirmed work before the app is updated. This is only a precaution, as all of it survives an
 * update, and must never block one for good.
 */
import type { OfflineIdentity } from '../vault/offlineAvailability';

export interface UpdateReadiness {
  /** Number of items that the server has yet to confirm. */
  pending: number;
  /** Whether something is being written or sent. */
  busy: boolean;
}

/** A store whose records wait for the server. */
export interface UnsentWorkStore {
  /** Leaves out work that can be neither sent nor discarded, as it would never disappear. */
  count(identity: OfflineIdentity): Promise<number>;
  /** Number of counted items that the server refuses. An update doesn't wait for them, and may even help. */
  countRefused?(identity: OfflineIdentity): Promise<number>;
  /** Sends what can be sent. `count` then returns the rest. */
  send(identity: OfflineIdentity): Promise<unknown>;
  isActive(): boolean;
}

export interface ReadinessDeps {
  /** Null while nobody is signed in. */
  identity(): OfflineIdentity | null;
  /** The phone may ask for the screen lock, as the user has started the update. Fails if the user refuses. */
  openVault(identity: OfflineIdentity): Promise<unknown>;
  connected(): boolean;
  checkHealth(): Promise<void>;
  /** In the order of sending. */
  listStores(identity: OfflineIdentity): readonly UnsentWorkStore[];
  isDownloading(): boolean;
  /** Whether the Android shell is sending work to the selected server. */
  isShellSyncing(): Promise<boolean>;
}

const sumOf = (counts: readonly number[]) => counts.reduce((sum, count) => sum + count, 0);

export function createAppUpdateChecks(deps: ReadinessDeps) {
  async function countWork(identity: OfflineIdentity): Promise<number> {
    await deps.openVault(identity);
    const work = deps.listStores(identity);
    const counts = await Promise.all(work.map((store) => store.count(identity)));
    const refused = await Promise.all(work.map((store) => store.countRefused?.(identity) ?? 0));
    return sumOf(counts) - sumOf(refused);
  }

  async function readUpdateReadiness(): Promise<UpdateReadiness> {
    const identity = deps.identity();
    const [pending, isShellSyncing] = await Promise.all([
      identity ? countWork(identity) : 0,
      deps.isShellSyncing(),
    ]);
    const isAtWork = identity !== null && deps.listStores(identity).some((store) => store.isActive());
    return { pending, busy: isShellSyncing || deps.isDownloading() || isAtWork };
  }

  /** Resolves even if something is left, which `readUpdateReadiness` then counts. */
  async function syncBeforeUpdate(): Promise<void> {
    if (!deps.connected()) {
      throw new Error('Conexão e sessão válidas são necessárias para confirmar os envios.');
    }
    await deps.checkHealth();
    const identity = deps.identity();
    if (identity) for (const store of deps.listStores(identity)) await store.send(identity);
  }

  return { readUpdateReadiness, syncBeforeUpdate };
}
