import { useQueryClient } from '@tanstack/react-query';
import { useCallback, useMemo, useState } from 'react';
import { EVIDENCE_EVENT } from '../../../offline/evidence/evidenceEvents';
import { waitingEvidence } from '../../../offline/evidence/evidenceQueue';
import {
  MANUAL_OFFLINE_EXECUTION_EVENT,
  MOBILE_WORK_PACKAGE_EVENT,
  OFFLINE_OUTBOX_SETTLED_EVENT,
} from '../../../offline/localChanges';
import {
  answerOutbox,
  localFirstRunnerCoordinator,
  mobileWorkPackageCoordinator,
  offlineManualCreationCoordinator,
} from '../../../offline/offlineStores';
import { OFFLINE_LOCAL_PROGRESS_EVENT } from '../../../offline/routine/localProgress';
import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import type { RoutineOfflineError } from '../../../offline/routine/routinePermission';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../../offline/vault/offlineAvailability';
import { resetAllBackoffs } from '../../../offline/waitingWork';
import { appSyncScheduler } from '../../core/sync/appSync';
import { PageVaultReader } from '../data/PageVaultReader';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { useLatestReading } from '../data/useLatestReading';
import type { RoutineAccount } from '../data/useRoutineAccount';
import { queueEntries, unexplainedConflicts } from './queueEntries';

interface QueueReading {
  /** After a failure, those that were read before. */
  rows: LocalQueueEntry[];
  failure: RoutineOfflineError | null;
}

const EVENTS = [
  MANUAL_OFFLINE_EXECUTION_EVENT,
  OFFLINE_LOCAL_PROGRESS_EVENT,
  MOBILE_WORK_PACKAGE_EVENT,
  OFFLINE_OUTBOX_SETTLED_EVENT,
  VAULT_UNLOCKED_EVENT,
  EVIDENCE_EVENT,
];
const EMPTY: QueueReading = { rows: [], failure: null };

/** What waits on this phone, as it is at every moment. The account stays the same as long as the page is open. */
export function useSendQueue({ reader, identity }: RoutineAccount) {
  const cache = useQueryClient();
  const queryKey = useMemo(() => ['my-send-queue', reader], [reader]);
  // the copies of the worker's lists, of which it could tell more, aren't read here
  const [vaultReader] = useState(() => new PageVaultReader(identity));

  const read = useCallback(async (): Promise<QueueReading> => {
    if (!identity) return EMPTY;
    try {
      const rows = await vaultReader.unlocked(identity, () => readEntries(identity));
      probeConflicts(identity, rows);
      return { rows, failure: null };
    } catch (failure) {
      const known = cache.getQueryData<QueueReading>(queryKey) ?? EMPTY;
      return { rows: known.rows, failure: mapRoutineOfflineError(failure) };
    }
  }, [cache, vaultReader, identity, queryKey]);
  const reading = useLatestReading(queryKey, identity && read, EVENTS);
  const { rows, failure } = reading ?? EMPTY;

  /** The worker wants to see it, also if that takes the screen lock. */
  function readAgain() {
    vaultReader.permitPrompt();
    window.dispatchEvent(new Event(OFFLINE_LOCAL_PROGRESS_EVENT));
  }

  return {
    rows,
    failure,
    isLoading: identity !== null && !reading,
    readAgain,
    /** Everything is tried again. Ends with the sending. */
    async refresh() {
      readAgain();
      if (!identity || offlineNetworkUnavailable()) return;
      probeConflicts(identity, rows, true);
      await vaultReader.unlocked(identity, () => resetAllBackoffs(identity));
      await appSyncScheduler.requestSync('manual');
    },
    /** Takes a discarded entry off the list before the next reading has ended. */
    drop(id: string) {
      cache.setQueryData<QueueReading>(
        queryKey,
        (known) => known && { ...known, rows: known.rows.filter((row) => row.id !== id) },
      );
    },
  };
}

async function readEntries(identity: OfflineIdentity): Promise<LocalQueueEntry[]> {
  const { reading } = localFirstRunnerCoordinator;
  // alone, as it fails while the vault is closed: the others would ask for the screen lock beside `unlocked`
  const waiting = await reading.pendingFinished(identity);
  const [retained, refusedAnswers, evidence, created] = await Promise.all([
    // what waits to be sent is shown whatever is wrong with the others
    reading.retainedConflicts(identity).catch(() => []),
    answerOutbox.listRefusedAnswers(identity).catch(() => []),
    waitingEvidence.list().catch(() => []),
    offlineManualCreationCoordinator.listOfflineExecutions(identity),
  ]);
  return queueEntries({ waiting, retained, refusedAnswers, evidence, created });
}

/** Asks the server what has become of executions that left the download. Its response comes back as an event. */
function probeConflicts(identity: OfflineIdentity, rows: LocalQueueEntry[], force = false): void {
  const ids = unexplainedConflicts(rows);
  if (ids.length === 0 || offlineNetworkUnavailable()) return;
  mobileWorkPackageCoordinator.reconcileRemovedConflictsOnline(identity, ids, { force }).catch(() => {});
}
