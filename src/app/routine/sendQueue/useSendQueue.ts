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
import { resetAllUploadBackoffs } from '../../../offline/waitingWork';
import { appSyncScheduler } from '../../core/sync/appSync';
import { PageVaultReader } from '../data/PageVaultReader';
import type { LocalQueueEntry } from '../data/rows/routineRows';
import { useRecordsStoredOnPhone } from '../data/useRecordsStoredOnPhone';
import type { RoutineAccount } from '../data/useRoutineAccount';
import { buildSendQueue, listUnexplainedConflictIds } from './queueEntries';

interface QueueReading {
  /** After a failure, the rows of the last successful read. */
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

/** Returns the send queue, and updates it after each change. `account` must not change while the page is open. */
export function useSendQueue({ session, identity }: RoutineAccount) {
  const cache = useQueryClient();
  const queryKey = useMemo(() => ['my-send-queue', session], [session]);
  // needs no status callback, as this page doesn't show the worker's lists
  const [vaultReader] = useState(() => new PageVaultReader(identity));

  const read = useCallback(async (): Promise<QueueReading> => {
    if (!identity) return EMPTY;
    try {
      const rows = await vaultReader.withOpenVault(identity, () => readSendQueueEntries(identity));
      requestConflictReasons(identity, rows);
      return { rows, failure: null };
    } catch (failure) {
      const known = cache.getQueryData<QueueReading>(queryKey) ?? EMPTY;
      return { rows: known.rows, failure: mapRoutineOfflineError(failure) };
    }
  }, [cache, vaultReader, identity, queryKey]);
  const reading = useRecordsStoredOnPhone(queryKey, identity && read, EVENTS);
  const { rows, failure } = reading ?? EMPTY;

  /** Allows a prompt for the screen lock, as the worker has asked for the data. */
  function retryReading() {
    vaultReader.allowUnlockPrompt();
    window.dispatchEvent(new Event(OFFLINE_LOCAL_PROGRESS_EVENT));
  }

  return {
    rows,
    failure,
    isLoading: identity !== null && !reading,
    retryReading,
    /** Sends everything again, including refused entries. Resolves when sending has ended. */
    async refresh() {
      retryReading();
      if (!identity || offlineNetworkUnavailable()) return;
      requestConflictReasons(identity, rows, true);
      await vaultReader.withOpenVault(identity, () => resetAllUploadBackoffs(identity));
      await appSyncScheduler.requestSync('manual');
    },
    /** Removes a discarded entry from the list before the next read has ended. */
    removeEntry(id: string) {
      cache.setQueryData<QueueReading>(
        queryKey,
        (known) => known && { ...known, rows: known.rows.filter((row) => row.id !== id) },
      );
    },
  };
}

async function readSendQueueEntries(identity: OfflineIdentity): Promise<LocalQueueEntry[]> {
  const { reading } = localFirstRunnerCoordinator;
  // awaited before the other reads: if the vault is closed, this read fails and `withOpenVault` opens it. Parallel
  // reads would each prompt for the screen lock.
  const waiting = await reading.pendingFinished(identity);
  const [retained, refusedAnswers, evidence, created] = await Promise.all([
    // if this fails, the waiting executions are still shown
    reading.retainedConflicts(identity).catch(() => []),
    answerOutbox.listRefusedAnswers(identity).catch(() => []),
    waitingEvidence.list().catch(() => []),
    offlineManualCreationCoordinator.listOfflineExecutions(identity),
  ]);
  return buildSendQueue({ waiting, retained, refusedAnswers, evidence, created });
}

/** Asks the server why executions have left the work package. An event announces the result. */
function requestConflictReasons(identity: OfflineIdentity, rows: LocalQueueEntry[], force = false): void {
  const ids = listUnexplainedConflictIds(rows);
  if (ids.length === 0 || offlineNetworkUnavailable()) return;
  mobileWorkPackageCoordinator.reconcileRemovedConflictsOnline(identity, ids, { force }).catch(() => {});
}
