/** What waits on this phone for the server, store by store, in the order in which it is sent. */
import { failureText } from '../text/data/codedErrors';
import {
  answerOutbox,
  offlineManualCreationCoordinator as created,
  localFirstRunnerCoordinator as localFirst,
} from './offlineStores';
import { isRefused } from './outbox/answerQueue';
import type { UnconfirmedWork } from './revalidation/updateReadiness';
import type { OfflineIdentity } from './vault/offlineAvailability';

interface WaitingWork extends UnconfirmedWork {
  /** What `count` counts. */
  kind: 'execution' | 'answer';
  send(identity: OfflineIdentity): Promise<{ confirmed: number; suspendedReason?: string }>;
  /** Its own list shows what became of it: a failure isn't told to whoever asked for the run. */
  failsAlone?: true;
}

export const waitingWork: readonly WaitingWork[] = [
  {
    kind: 'execution',
    count: (identity) => localFirst.reading.pendingWorkCount(identity),
    countRefused: (identity) => localFirst.reading.refusedWorkCount(identity),
    send: (identity) => localFirst.queue.sync(identity),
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
    isActive: () => created.hasActiveSync(),
    failsAlone: true,
  },
];

const SCOPE_LOCKED = 'OFFLINE_SCOPE_LOCKED';

/**
 * Sends all of it, for as long as `isCurrent` says so; a store that fails keeps no other waiting. `deferredLock` when the
 * worker has to open the vault first.
 */
export async function sendWaitingWork(identity: OfflineIdentity, isCurrent: () => boolean = () => true) {
  let synced = 0;
  const failures: unknown[] = [];
  for (const { send, failsAlone } of waitingWork) {
    if (!isCurrent()) break;
    const { confirmed, suspendedReason } = await send(identity).catch((failure: unknown) => {
      const isLocked = failureText(failure).includes(SCOPE_LOCKED);
      if (!isLocked && !failsAlone) failures.push(failure);
      return { confirmed: 0, suspendedReason: isLocked ? SCOPE_LOCKED : undefined };
    });
    synced += confirmed;
    if (suspendedReason === SCOPE_LOCKED) return { synced, deferredLock: true };
  }
  if (failures.length > 0) throw failures[0];
  return { synced, deferredLock: false };
}
