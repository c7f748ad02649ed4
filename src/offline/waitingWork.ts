/** The stores with work that waits for the server, in the order of sending. */
import { isFailureOfKind } from '../form/failureCodes';
import { sendEvidenceNow, waitingEvidence } from './evidence/evidenceQueue';
import {
  answerOutbox,
  offlineManualCreationCoordinator as created,
  localFirstRunnerCoordinator as localFirst,
} from './offlineStores';
import { isAnswerRefused } from './outbox/outboxOperations';
import type { UnsentWorkStore } from './revalidation/updateReadiness';
import { isOfflineAuthorityConfigured, type OfflineIdentity } from './vault/offlineAvailability';

interface VaultWorkStore extends UnsentWorkStore {
  kind: 'execution' | 'answer';
  send(identity: OfflineIdentity): Promise<{ confirmed: number; suspendedReason?: string }>;
  resetBackoff(identity: OfflineIdentity): Promise<void>;
  /** Failures aren't reported to the caller, as the screen that lists these executions shows them. */
  failsAlone?: true;
}

export const vaultStores: readonly VaultWorkStore[] = [
  {
    kind: 'execution',
    count: (identity) => localFirst.reading.pendingWorkCount(identity),
    countRefused: (identity) => localFirst.reading.countRefusedExecutions(identity),
    send: (identity) => localFirst.queue.sync(identity),
    resetBackoff: (identity) => localFirst.queue.resetBackoff(identity),
    isActive: () => localFirst.queue.hasActiveSync(),
  },
  {
    kind: 'answer',
    async count(identity) {
      const operations = await answerOutbox.getQueue(identity);
      // answers that were refused for good are never sent again
      return operations.filter(({ state }) => state === 'PENDING' || state === 'SENDING').length;
    },
    countRefused: async (identity) => (await answerOutbox.getQueue(identity)).filter(isAnswerRefused).length,
    send: (identity) => answerOutbox.sync(identity),
    resetBackoff: (identity) => answerOutbox.resetBackoff(identity),
    isActive: () => answerOutbox.hasActiveSync(),
  },
  {
    kind: 'execution',
    count: (identity) => created.pendingUpdateCount(identity),
    countRefused: (identity) => created.countRefusedExecutions(identity),
    async send(identity) {
      const { synced } = await created.syncPendingOfflineExecutions(identity);
      return { confirmed: synced };
    },
    resetBackoff: (identity) => created.resetBackoff(identity),
    isActive: () => created.hasActiveSync(),
    failsAlone: true,
  },
];

const LONGEST_UPLOAD = 120_000;

/** Photos, files and signatures, which are stored outside the vault. Their own queue sends them in the background. */
const waitingFiles: UnsentWorkStore = {
  count: async () => (await waitingEvidence.unsent()).length,
  async countRefused() {
    const files = await waitingEvidence.unsent();
    // files of executions created on this phone wait until these are finished, which may take long
    return files.filter(({ refused, awaitsExecution }) => refused || awaitsExecution).length;
  },
  send: () =>
    Promise.race([sendEvidenceNow(), new Promise((resolve) => setTimeout(resolve, LONGEST_UPLOAD))]),
  isActive: () => false,
};

/**
 * Whether the user has a vault. Users who carry out no executions have none, nor have those whose server allows no
 * offline work.
 */
export const hasVault = ({ canOperateExecutions }: OfflineIdentity) =>
  canOperateExecutions && isOfflineAuthorityConfigured();

/** Users without a vault may still have unsent files. */
export const listUnsentWorkStores = (identity: OfflineIdentity): readonly UnsentWorkStore[] =>
  hasVault(identity) ? [...vaultStores, waitingFiles] : [waitingFiles];

/**
 * Sends all work in the vault, as long as `isCurrent` returns true. A store that fails doesn't block the others.
 * `deferredLock`: the worker has to open the vault first.
 */
export async function sendWaitingWork(identity: OfflineIdentity, isCurrent: () => boolean = () => true) {
  let synced = 0;
  const failures: unknown[] = [];
  for (const { send, failsAlone } of vaultStores) {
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

/** Called when the worker wants everything sent now. Evidence is retried at once, all else by the next run. */
export async function resetAllUploadBackoffs(identity: OfflineIdentity): Promise<void> {
  for (const store of vaultStores) await store.resetBackoff(identity);
  await waitingEvidence.retryRefused();
}

/** Resolves when the work in the vault was sent. */
export async function retryAllUploadsNow(identity: OfflineIdentity): Promise<void> {
  await resetAllUploadBackoffs(identity);
  // a run in progress may have skipped refused work already, so another one must follow
  if (vaultStores.some(({ isActive }) => isActive())) await sendWaitingWork(identity).catch(() => {});
  await sendWaitingWork(identity);
}
