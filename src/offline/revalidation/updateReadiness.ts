/**
 * What on this phone the server has yet to confirm, and how to send all of it: asked before the app is updated. The
 * vault outlives an update, so this is a precaution, and it must never bar an update for good.
 */
import type { EvidenceQueueItem } from '../evidence/evidenceRecords';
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

export interface ReadinessWorld {
  /** Null for people who keep no work in the vault. */
  identity(): OfflineIdentity | null;
  /** Whoever updates wants it: the phone may ask for the screen lock. Fails when it is refused. */
  openVault(identity: OfflineIdentity): Promise<unknown>;
  connected(): boolean;
  checkHealth(): Promise<void>;
  /** In the order in which it is sent. */
  work: readonly UnconfirmedWork[];
  isDownloading(): boolean;
  /** Photos and files of executions that are filled online. They lie beside the vault, those of all people together. */
  evidence: {
    list(): Promise<Pick<EvidenceQueueItem, 'state' | 'awaitsExecution'>[]>;
    wake(): Promise<unknown>;
  };
  /** Of the phone's shell, for the selected server. */
  isShellSyncing(): Promise<boolean>;
  reportPending(identity: OfflineIdentity, count: number): Promise<void>;
}

const sumOf = (counts: readonly number[]) => counts.reduce((sum, count) => sum + count, 0);

const LOOKS_AT_EVIDENCE = 240;
const LOOK_INTERVAL = 500;

export function createUpdateReadiness(world: ReadinessWorld) {
  const { work, evidence } = world;

  async function countWork(identity: OfflineIdentity): Promise<number> {
    await world.openVault(identity);
    const counts = await Promise.all(work.map((store) => store.count(identity)));
    await world.reportPending(identity, sumOf(counts));
    const refused = await Promise.all(work.map((store) => store.countRefused?.(identity) ?? 0));
    return sumOf(counts) - sumOf(refused);
  }

  async function readUpdateReadiness(): Promise<UpdateReadiness> {
    const identity = world.identity();
    const [workCount, { length: evidenceCount }, isShellSyncing] = await Promise.all([
      identity ? countWork(identity) : 0,
      evidence.list(),
      world.isShellSyncing(),
    ]);
    return {
      pending: workCount + evidenceCount,
      busy: isShellSyncing || world.isDownloading() || work.some((store) => store.isActive()),
    };
  }

  /** Ends also when something is left; the readiness then says so. */
  async function syncBeforeUpdate(): Promise<void> {
    if (!world.connected()) {
      throw new Error('Conexão e sessão válidas são necessárias para confirmar os envios.');
    }
    await world.checkHealth();
    const identity = world.identity();
    if (identity) for (const store of work) await store.send(identity);
    await evidence.wake();
    await evidenceToSettle();
  }

  async function evidenceToSettle(): Promise<void> {
    for (let look = 0; look < LOOKS_AT_EVIDENCE; look += 1) {
      const rows = await evidence.list();
      const isStuck = rows.some(({ state }) => state === 'BLOQUEADO' || state === 'PAUSADO');
      // the others rest until their execution is sent
      const isMoving = rows.some(({ awaitsExecution }) => !awaitsExecution);
      if (!isMoving || isStuck || !world.connected()) return;
      await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL));
    }
  }

  return { readUpdateReadiness, syncBeforeUpdate };
}
