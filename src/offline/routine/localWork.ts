/** Which local work a list shows beside the rows of the server. */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { LocalFirstState } from '../../form/localFirstState';
import { isRefused, isSentInPart } from '../creation/createdRefusals';
import type { OfflineCreatedExecution } from '../creation/creationRecords';

/** Finished on the phone, and not yet settled by the server. */
const PENDING_LOCAL_STATES: readonly LocalFirstState[] = [
  'FINALIZADA_LOCALMENTE',
  'AGUARDANDO_SINCRONIZACAO',
  'SINCRONIZANDO',
  'ERRO_RECUPERAVEL',
  'CONFLITO',
];

export function isPendingLocalState(state: LocalFirstState | null | undefined): boolean {
  return state != null && PENDING_LOCAL_STATES.includes(state);
}

export function pendingLocalEntries<Entry extends { state: LocalFirstState }>(
  entries: readonly Entry[],
): Entry[] {
  return entries.filter(({ state }) => isPendingLocalState(state));
}

/** What these lists read of an execution that was created on the phone. */
type CreatedWork = Pick<
  OfflineCreatedExecution,
  'syncState' | 'executor_id' | 'localStatus' | 'refusedAnswers'
>;

export function visibleOfflineCreatedExecutions<Entry extends CreatedWork>(
  executions: readonly Entry[],
  scope: RoutineScope,
  userId: string | null | undefined,
): Entry[] {
  const isInScope = ({ executor_id }: Entry) =>
    scope === 'EQUIPE' || (Boolean(userId) && executor_id === userId);
  return executions.filter((entry) => entry.syncState !== 'SYNCED' && isInScope(entry));
}

/**
 * Whoever is to carry them out: they wait on this phone. One that the server refuses is among them before anybody has
 * filled it, and one that it has taken stays for the answers that it hasn't.
 */
export function queuedCreatedExecutions<Entry extends CreatedWork>(executions: readonly Entry[]): Entry[] {
  const isWaiting = ({ syncState, localStatus }: Entry) =>
    syncState !== 'SYNCED' && localStatus === 'FINALIZADA_LOCALMENTE';
  return executions.filter((entry) => isWaiting(entry) || isRefused(entry) || isSentInPart(entry));
}
