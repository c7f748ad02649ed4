/** Which local work a list shows beside the rows of the server. */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { LocalFirstState } from '../../form/localFirstState';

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
interface OfflineCreatedEntry {
  syncState: 'CREATED_LOCAL' | 'SERVER_CREATED' | 'SYNCED' | 'CONFLICT' | 'ERROR';
  executor_id?: string | null;
  localStatus: 'PENDENTE' | 'EM_ANDAMENTO' | 'FINALIZADA_LOCALMENTE';
}

export function visibleOfflineCreatedExecutions<Entry extends OfflineCreatedEntry>(
  executions: readonly Entry[],
  scope: RoutineScope,
  userId: string | null | undefined,
): Entry[] {
  const isInScope = ({ executor_id }: Entry) =>
    scope === 'EQUIPE' || (Boolean(userId) && executor_id === userId);
  return executions.filter((entry) => entry.syncState !== 'SYNCED' && isInScope(entry));
}

/** Whoever is to carry them out: they wait on this phone. */
export function finalizedOfflineCreatedExecutions<Entry extends OfflineCreatedEntry>(
  executions: readonly Entry[],
): Entry[] {
  return executions.filter(
    ({ syncState, localStatus }) => syncState !== 'SYNCED' && localStatus === 'FINALIZADA_LOCALMENTE',
  );
}
