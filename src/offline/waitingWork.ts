/** What waits on this phone for the server, store by store, in the order in which it is sent. */
import { isFailureOfKind } from '../form/failureCodes';
import { hurryEvidenceQueue, waitingEvidence } from './evidence/evidenceQueue';
import {
  answerOutbox,
  offlineManualCreationCoordinator as created,
  localFirstRunnerCoordinator as localFirst,
} from './offlineStores';
import { isRefused } from './outbox/outboxOperations';
import type { UnconfirmedWork } from './revalidation/updateReadiness';
import { isOfflineAuthorityConfigured, type OfflineIdentity } from './vault/offlineAvailability';

interface WaitingWork extends UnconfirmedWork {
  /** What `count` counts. */
  kind: 'execution' | 'answer';
  send(identity: OfflineIdentity): Promise<{ confirmed: number; suspendedReason?: string }>;
  /** The next run sends also what rests after a refusal. */
  askAgain(identity: OfflineIdentity): Promise<void>;
  /** Its own list shows what became of it: a failure isn't told to whoever asked for the run. */
  failsAlone?: true;
}

/** What lies in the vault. */
export const vaultWork: readonly WaitingWork[] = [
  {
    kind: 'execution',
    count: (identity) => localFirst.reading.pendingWorkCount(identity),
    countRefused: (identity) => localFirst.reading.refusedWorkCount(identity),
    send: (identity) => localFirst.queue.sync(identity),
    askAgain: (identity) => localFirst.queue.askAgain(identity),
    isActive: () => localFirst.queue.hasActiveSync(),
  },
  {
    kind: 'answer',
    async count(identity) {
      const operations = await answerOutbox.getQueue(identity);
      // a conflict is never sent again
      return operations.filter(({ state }) => state === 'PENDING' || state === 'SENDING').length;
    },
    countRefused: async (identity) => (await answerOutbox.getQueue(identity)).filter(isRefused).length,
    send: (identity) => answerOutbox.sync(identity),
    askAgain: (identity) => answerOutbox.askAgain(identity),
    isActive: () => answerOutbox.hasActiveSync(),
  },
  {
    kind: 'execution',
    count: (identity) => created.pendingUpdateCount(identity),
    countRefused: (identity) => created.refusedCount(identity),
    async send(identity) {
      const { synced } = await created.syncPendingOfflineExecutions(identity);
      return { confirmed: synced };
    },
    askAgain: (identity) => created.askAgain(identity),
    isActive: () => created.hasActiveSync(),
    failsAlone: true,
  },
];

const LONGEST_UPLOAD = 120_000;

/** Photos, files and signatures that lie beside the vault. They have a queue that sends them by itself. */
const waitingFiles: UnconfirmedWork = {
  count: async () => (await waitingEvidence.unsent()).length,
  async countRefused() {
    const files = await waitingEvidence.unsent();
    // those of an execution that was created here rest until that is finished, however long it takes
    return files.filter(({ refused, awaitsExecution }) => refused || awaitsExecution).length;
  },
  send: () =>
    Promise.race([hurryEvidenceQueue(), new Promise((resolve) => setTimeout(resolve, LONGEST_UPLOAD))]),
  isActive: () => false,
};

/** People who don't go out, and those of a server without offline work, have no vault. */
export const keepsVault = ({ canOperateExecutions }: OfflineIdentity) =>
  canOperateExecutions && isOfflineAuthorityConfigured();

/** All that may wait for somebody on this phone. */
export const waitingWorkOf = (identity: OfflineIdentity): readonly UnconfirmedWork[] =>
  keepsVault(identity) ? [...vaultWork, waitingFiles] : [waitingFiles];

/**
 * Sends all that lies in the vault, for as long as `isCurrent` says so; a store that fails keeps no other waiting.
 * `deferredLock` when the worker has to open the vault first.
 */
export async function sendWaitingWork(identity: OfflineIdentity, isCurrent: () => boolean = () => true) {
  let synced = 0;
  const failures: unknown[] = [];
  for (const { send, failsAlone } of vaultWork) {
    if (!isCurrent()) break;
    const { confirmed, suspendedReason } = await send(identity).catch((failure: unknown) => {
      if (!isFailureOfKind(failure, 'vaultClosed') && !failsAlone) failures.push(failure);
      return { confirmed: 0, suspendedReason: failure };
    });
    synced += confirmed;
    if (isFailureOfKind(suspendedReason, 'vaultClosed')) return { synced, deferredLock: true };
  }
  if (failures.length > 0) throw failures[0];
  return { synced, deferredLock: false };
}

/** The worker wants all of it sent now: nothing rests any longer. */
export async function askAgain(identity: OfflineIdentity): Promise<void> {
  for (const store of vaultWork) await store.askAgain(identity);
  await waitingEvidence.askAgain();
}

/** As `askAgain`. Ends when it was sent. */
export async function sendAgain(identity: OfflineIdentity): Promise<void> {
  await askAgain(identity);
  // a run under way may have passed it by already
  if (vaultWork.some(({ isActive }) => isActive())) await sendWaitingWork(identity).catch(() => {});
  await sendWaitingWork(identity);
}
