/** Which local work a list shows beside the rows of the server. */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { LocalFirstState } from '../../form/localFirstState';
import type { RoutineRow } from '../../form/records/executionRecords';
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

/** What makes two executions the same work for whoever carries it out. */
const planOf = (
  {
    formulario_id,
    alvo_id,
    data_programada_data,
    data_programada_hora,
  }: RoutineRow | OfflineCreatedExecution,
  worker: string,
) => [formulario_id, alvo_id, worker, data_programada_data, data_programada_hora?.slice(0, 5)].join();

/** By how much a phone's clock may be wrong, as after a change of time zones. */
const CLOCK_DOUBT = 12 * 60 * 60_000;

/** False also for a row without a date. */
const isOlder = (row: RoutineRow, { createdAt }: OfflineCreatedExecution) =>
  Date.parse(row.created_at) < Date.parse(createdAt) - CLOCK_DOUBT;

/**
 * The server lists what was created here before its response to the creation has come, or after that got lost. Whoever
 * takes such a row for new work does it twice, and the server refuses what was done first. Its id can't be known yet: it
 * is the newest that nobody has begun of those planned alike. What the office had planned before stays in the list.
 */
export function withoutUnconfirmedCreations<Row extends RoutineRow>(
  rows: readonly Row[],
  created: readonly OfflineCreatedExecution[],
  isBegunHere: (executionId: string) => boolean = () => false,
): Row[] {
  const known = new Set(created.map(({ serverExecutionId }) => serverExecutionId));
  const hidden = new Set<Row>();
  for (const entry of created.filter(({ isCreationUnanswered }) => isCreationUnanswered)) {
    const plan = planOf(entry, entry.executor_id);
    const [newest] = rows
      .filter((row) => row.status === 'PENDENTE' && planOf(row, row.usuario_id) === plan)
      .filter((row) => !isOlder(row, entry))
      .filter((row) => !known.has(row.id) && !hidden.has(row) && !isBegunHere(row.id))
      .toSorted((one, other) => Number(other.numero_execucao) - Number(one.numero_execucao));
    if (newest) hidden.add(newest);
  }
  return rows.filter((row) => !hidden.has(row));
}
