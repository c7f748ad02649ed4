/**
 * What on this phone the server has yet to confirm, and how to send all of it: asked before the app is updated. All of
 * it outlives an update, so this is a precaution, and it must never bar an update for good.
 */
import type { OfflineIdentity } from '../vault/offlineAvailability';

export interface UpdateReadiness {
  /** How much the server has yet to confirm. */
  pending: number;
  /** Something is being written or sent. */
  busy: boolean;
}

/** One of the stores whose records wait for the server. */
export interface UnconfirmedWork {
  /** Leaves out conflicts that can neither be sent nor discarded: nobody could ever get rid of them. */
  count(identity: OfflineIdentity): Promise<number>;
  /** Of these, what the server has refused. It may do so for long: an update doesn't wait for it, and may even help. */
  countRefused?(identity: OfflineIdentity): Promise<number>;
  /** Sends what can be sent. What can't is counted afterwards. */
  send(identity: OfflineIdentity): Promise<unknown>;
  isActive(): boolean;
}

export interface ReadinessDeps {
  /** Null while nobody is signed in. */
  identity(): OfflineIdentity | null;
  /** Whoever updates wants it: the phone may ask for the screen lock. Fails when it is refused. */
  openVault(identity: OfflineIdentity): Promise<unknown>;
  connected(): boolean;
  checkHealth(): Promise<void>;
  /** In the order in which it is sent. */
  workOf(identity: OfflineIdentity): readonly UnconfirmedWork[];
  isDownloading(): boolean;
  /** Of the phone's shell, for the selected server. */
  isShellSyncing(): Promise<boolean>;
}

const sumOf = (counts: readonly number[]) => counts.reduce((sum, count) => sum + count, 0);

export function createUpdateReadiness(deps: ReadinessDeps) {
  async function countWork(identity: OfflineIdentity): Promise<number> {
    await deps.openVault(identity);
    const work = deps.workOf(identity);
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
    const isAtWork = identity !== null && deps.workOf(identity).some((store) => store.isActive());
    return { pending, busy: isShellSyncing || deps.isDownloading() || isAtWork };
  }

  /** Ends also when something is left; the readiness then says so. */
  async function syncBeforeUpdate(): Promise<void> {
    if (!deps.connected()) {
      throw new Error('Conexão e sessão válidas são necessárias para confirmar os envios.');
    }
    await deps.checkHealth();
    const identity = deps.identity();
    if (identity) for (const store of deps.workOf(identity)) await store.send(identity);
  }

  return { readUpdateReadiness, syncBeforeUpdate };
}
