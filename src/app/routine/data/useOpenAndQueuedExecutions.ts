import { type QueryKey, skipToken, useQuery } from '@tanstack/react-query';
import { useCallback, useMemo, useState } from 'react';
import { useLocation } from 'react-router';
import type { RoutineRow } from '../../../form/records/executionRecords';
import type { OfflineCreatedExecution } from '../../../offline/creation/creationRecords';
import { EVIDENCE_EVENT } from '../../../offline/evidence/evidenceEvents';
import { waitingEvidence } from '../../../offline/evidence/evidenceQueue';
import type { WaitingEvidence } from '../../../offline/evidence/waitingEvidence';
import { MANUAL_OFFLINE_EXECUTION_EVENT, OFFLINE_OUTBOX_SETTLED_EVENT } from '../../../offline/localChanges';
import {
  answerOutbox,
  localFirstRunnerCoordinator,
  offlineManualCreationCoordinator,
  offlineOutboxCoordinator,
} from '../../../offline/offlineStores';
import { OFFLINE_LOCAL_PROGRESS_EVENT } from '../../../offline/routine/localProgress';
import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import { RoutineOfflineError } from '../../../offline/routine/routinePermission';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { localWorkKeys } from './routineKeys';
import { buildOpenAndQueuedExecutions, type LocalWork } from './rows/openRows';
import { useRecordsStoredOnPhone } from './useRecordsStoredOnPhone';
import type { RoutineAccount } from './useRoutineAccount';
import type { RoutineLists } from './useRoutineLists';
import { KEPT_BY_FORMER_VERSION } from './workIndex';

const PROGRESS_EVENTS = [
  OFFLINE_LOCAL_PROGRESS_EVENT,
  OFFLINE_OUTBOX_SETTLED_EVENT,
  VAULT_UNLOCKED_EVENT,
  'tovalin-offline-authorization',
];
const CREATION_EVENTS = [MANUAL_OFFLINE_EXECUTION_EVENT, ...PROGRESS_EVENTS];
const NO_ROWS: RoutineRow[] = [];
const NONE_CREATED: OfflineCreatedExecution[] = [];
const EVIDENCE_EVENTS = [EVIDENCE_EVENT];
const NO_EVIDENCE: WaitingEvidence[] = [];
const NO_LOCAL_WORK: LocalWork = { waiting: [], retained: [], refusedAnswers: [], views: {} };

/** Returns the open executions and the send queue, from the server's rows and the work on this phone. */
export function useOpenAndQueuedExecutions({ session, identity }: RoutineAccount, lists: RoutineLists) {
  const { vaultReader, scope, executions } = lists;
  const { data: rows = NO_ROWS } = executions;
  const mayRead = identity !== null && shouldReadLocalProgress(lists);

  const readLocalWork = useCallback(async (): Promise<LocalWork | RoutineOfflineError> => {
    if (!identity) return NO_LOCAL_WORK;
    const keptByFormerVersion = rows.filter(
      (row) => row._work_package_eligibility_code === KEPT_BY_FORMER_VERSION,
    );
    try {
      return await vaultReader.withOpenVault(identity, async () => {
        // also reads the progress of executions whose refused answers the worker can still correct
        const refusedAnswers = await answerOutbox.listRefusedAnswers(identity);
        const correctable = refusedAnswers.filter(({ isOver }) => !isOver);
        const { finishedRows, views } = await offlineOutboxCoordinator.readRoutineAuxiliaryState(
          identity,
          idsOf(rows),
          idsOf([...keptByFormerVersion, ...correctable]),
        );
        // executions with a conflict, which only the send queue still shows
        const retained = await localFirstRunnerCoordinator.reading.retainedConflicts(identity);
        return { waiting: finishedRows, retained, refusedAnswers, views };
      });
    } catch (failure) {
      return mapRoutineOfflineError(failure);
    }
  }, [vaultReader, identity, rows]);
  const progressKey = localWorkKeys.progress(session, scope);
  const progress = useRecordsStoredOnPhone(progressKey, mayRead ? readLocalWork : null, PROGRESS_EVENTS);

  const readCreated = useCallback(
    async () => (identity ? offlineManualCreationCoordinator.listOfflineExecutions(identity) : NONE_CREATED),
    [identity],
  );
  const created =
    useRecordsStoredOnPhone(localWorkKeys.created(session), identity && readCreated, CREATION_EVENTS) ??
    NONE_CREATED;
  const evidence =
    useRecordsStoredOnPhone(
      localWorkKeys.evidence(session),
      identity && readRefusedEvidence,
      EVIDENCE_EVENTS,
    ) ?? NO_EVIDENCE;

  const failure = progress instanceof RoutineOfflineError ? progress : null;
  const local = failure || !progress ? NO_LOCAL_WORK : (progress as LocalWork);
  const work = useMemo(
    () => buildOpenAndQueuedExecutions({ rows, local, created, evidence, scope, userId: session.userId }),
    [rows, local, created, evidence, scope, session],
  );
  const justFinished = useJustFinishedExecutionId(progressKey);
  const openRows = useMemo(
    () => (justFinished ? work.openRows.filter(({ id }) => id !== justFinished) : work.openRows),
    [work, justFinished],
  );
  return {
    ...work,
    openRows,
    failure,
    /** Whether the progress on this phone hasn't been read yet. */
    isLocalWorkPending: identity !== null && progress === undefined,
  };
}

/** Returns only refused files: the upload steps of the others would re-render the list each time. */
async function readRefusedEvidence(): Promise<WaitingEvidence[]> {
  const waiting = await waitingEvidence.list().catch(() => NO_EVIDENCE);
  return waiting.filter(({ refusal }) => refusal);
}

export type OpenExecutions = ReturnType<typeof useOpenAndQueuedExecutions>;

/** Returns the execution just finished in the runner, to hide it until the phone's records have been read again. */
function useJustFinishedExecutionId(progressKey: QueryKey): string | undefined {
  const { state }: { state: { finishedId?: string } | null } = useLocation();
  const [openedAt] = useState(Date.now);
  const { dataUpdatedAt } = useQuery({ queryKey: progressKey, queryFn: skipToken });
  return dataUpdatedAt < openedAt ? state?.finishedId : undefined;
}

const idsOf = (rows: { id: string }[]) => rows.map(({ id }) => id);

/**
 * Whether the progress on this phone can be read now. It waits for the worker's own list, and isn't read if that could
 * not open the vault.
 */
function shouldReadLocalProgress({ scope, executions: { data, error } }: RoutineLists): boolean {
  const needsUnlock = error instanceof RoutineOfflineError && error.unlockRequired;
  return scope === 'EQUIPE' || data !== undefined || (error !== null && !needsUnlock);
}
