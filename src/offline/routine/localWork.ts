/** Selects the executions on the phone that lists show beside the server's rows. */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { LocalFirstState } from '../../form/localFirstState';
import type { RoutineRow } from '../../form/records/executionRecords';
import { isExecutionPartlySent, isExecutionRefused } from '../creation/createdRefusals';
import type { OfflineCreatedExecution } from '../creation/creationRecords';

/** Finished on the phone, but not yet processed by the server. */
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

/** Members of an execution created on the phone that decide which lists show it. */
type CreatedExecutionState = Pick<
  OfflineCreatedExecution,
  'syncState' | 'executor_id' | 'localStatus' | 'refusedAnswers'
>;

export function visibleOfflineCreatedExecutions<Entry extends CreatedExecutionState>(
  executions: readonly Entry[],
  scope: RoutineScope,
  userId: string | null | undefined,
): Entry[] {
  const isInScope = ({ executor_id }: Entry) =>
    scope === 'EQUIPE' || (Boolean(userId) && executor_id === userId);
  return executions.filter((entry) => entry.syncState !== 'SYNCED' && isInScope(entry));
}

/**
 * Selects the executions created on the phone that the send queue shows, for all workers: finished ones, and those that
 * the server has refused entirely or in part, even unfinished.
 */
export function filterCreatedExecutionsForSendQueue<Entry extends CreatedExecutionState>(
  executions: readonly Entry[],
): Entry[] {
  const isWaiting = ({ syncState, localStatus }: Entry) =>
    syncState !== 'SYNCED' && localStatus === 'FINALIZADA_LOCALMENTE';
  return executions.filter(
    (entry) => isWaiting(entry) || isExecutionRefused(entry) || isExecutionPartlySent(entry),
  );
}

/** Returns a key that is equal for executions of one worker with the same target, form, date and time. */
const buildScheduleKey = (
  {
    formulario_id,
    alvo_id,
    data_programada_data,
    data_programada_hora,
  }: RoutineRow | OfflineCreatedExecution,
  worker: string,
) => [formulario_id, alvo_id, worker, data_programada_data, data_programada_hora?.slice(0, 5)].join();

/** Milliseconds by which a phone's clock may be wrong, as after a change of time zone. */
const CLOCK_TOLERANCE = 12 * 60 * 60_000;

/** Returns false if the row has no date. */
const isRowCreatedBefore = (row: RoutineRow, { createdAt }: OfflineCreatedExecution) =>
  Date.parse(row.created_at) < Date.parse(createdAt) - CLOCK_TOLERANCE;

/**
 * If the response to the creation of an execution is missing, the phone doesn't know its id on the server, and the
 * worker would see and fill it twice. Hides the server's row: the newest unstarted one with the same target, form, date
 * and time. Executions that were planned earlier stay in the list.
 */
export function hideDuplicatesOfCreatedExecutions<Row extends RoutineRow>(
  rows: readonly Row[],
  created: readonly OfflineCreatedExecution[],
  isBegunOnPhone: (executionId: string) => boolean = () => false,
): Row[] {
  const known = new Set(created.map(({ serverExecutionId }) => serverExecutionId));
  const hidden = new Set<Row>();
  for (const entry of created.filter(({ isCreationUnanswered }) => isCreationUnanswered)) {
    const plan = buildScheduleKey(entry, entry.executor_id);
    const [newest] = rows
      .filter((row) => row.status === 'PENDENTE' && buildScheduleKey(row, row.usuario_id) === plan)
      .filter((row) => !isRowCreatedBefore(row, entry))
      .filter((row) => !known.has(row.id) && !hidden.has(row) && !isBegunOnPhone(row.id))
      .toSorted((one, other) => Number(other.numero_execucao) - Number(one.numero_execucao));
    if (newest) hidden.add(newest);
  }
  return rows.filter((row) => !hidden.has(row));
}
