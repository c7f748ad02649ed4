/** Builds the worker's open executions and send queue from the server's rows and the work on this phone. */
import { isOpenExecutionStatus } from '../../../../form/access/executionAccess';
import { isRoutineRowOfflineReady } from '../../../../form/executionLists/routineDecisions';
import type { RoutineScope } from '../../../../form/executionLists/routineParameters';
import { isAcceptedByServer } from '../../../../form/localFirstState';
import type { RoutineRow, TargetPosition } from '../../../../form/records/executionRecords';
import { isExecutionEndedElsewhere, isExecutionRefused } from '../../../../offline/creation/createdRefusals';
import type { OfflineCreatedExecution } from '../../../../offline/creation/creationRecords';
import type { WaitingEvidence } from '../../../../offline/evidence/waitingEvidence';
import type { LocalExecutionView } from '../../../../offline/localFirst/runner/displayedExecution';
import {
  hideDuplicatesOfCreatedExecutions,
  visibleOfflineCreatedExecutions,
} from '../../../../offline/routine/localWork';
import { describeRoutineRowState } from '../../../../offline/routine/rowState';
import { buildSendQueue, type QueueSources } from '../../sendQueue/queueEntries';
import type { LocalQueueEntry, LocalStatus, RoutineListRow } from './routineRows';

/** Progress on this phone by execution id. Most executions have none. */
type LocalViews = Readonly<Record<string, Pick<LocalExecutionView, 'progress'>>>;

/** Work on this phone, including executions that the server no longer lists. */
export interface LocalWork extends Omit<QueueSources, 'created' | 'evidence'> {
  /**
   * Read by server id; a missing view means that only the server's row decides.
   */
  views: LocalViews;
}

interface RoutineSources {
  rows: RoutineRow[];
  local: LocalWork;
  /** Executions that were created on this phone. */
  created: OfflineCreatedExecution[];
  /** Photos, files and signatures that the server refuses. */
  evidence: WaitingEvidence[];
  /**
   * Scope and user limit which created executions are listed as open. The send queue gets all of
   * them.
   */
  scope: RoutineScope;
  userId: string;
}

const NONE_PREPARED: ReadonlySet<string> = new Set();
/**
 * Replaces a row's own progress where a refusal must stand out. The state is null, as no local
 * state describes it.
 */
const REFUSED_STATUS: LocalStatus = {
  state: null,
  label: 'Envio recusado pelo servidor',
  hasStarted: true,
  hasConflict: true,
};

/**
 * A row created on this phone skips the readiness check for server rows.
 */
export const canOpenOffline = (row: RoutineListRow) =>
  row._offline_created === true || isRoutineRowOfflineReady(row, true, NONE_PREPARED);

/**
 * Builds the queue first, as each server row is then checked against its entry. Created executions
 * go into the open list before the server's rows, which are dropped if they are duplicates, belong
 * only in the queue or are closed.
 */
export function buildOpenAndQueuedExecutions({
  rows,
  local,
  created,
  evidence,
  scope,
  userId,
}: RoutineSources) {
  const { views } = local;
  const queueRows = buildSendQueue({ ...local, created, evidence });
  const queued = new Map(queueRows.map((entry) => [entry.id, entry]));
  const createdHere = visibleOfflineCreatedExecutions(created, scope, userId);
  // Taken before finished executions are filtered out. Otherwise the server's row of an execution
  // that was finished here but not sent completely would appear as open again. Null ids do no
  // harm, as no row has one.
  const createdIds = new Set(createdHere.map(({ serverExecutionId }) => serverExecutionId));
  const open: RoutineListRow[] = createdHere
    .filter((entry) => entry.localStatus !== 'FINALIZADA_LOCALMENTE' && !isExecutionEndedElsewhere(entry))
    .map(buildCreatedExecutionRow);
  // Work begun under a server row must stay reachable, so such a row isn't hidden as a duplicate.
  const isStartedOnPhone = (id: string) => views[id]?.progress.started === true;
  for (const row of hideDuplicatesOfCreatedExecutions(rows, created, isStartedOnPhone)) {
    // an execution created on this phone is listed by its local row until it is sent completely
    if (createdIds.has(row.id)) continue;
    const view = views[row.id];
    const entry = queued.get(row.id);
    // Checked on the server's own status, before local progress changes what the row shows.
    if (isOnlyInSendQueue(row, entry) || !isOpenExecution(row, view)) continue;
    const shown = addLocalProgressToRow(row, view);
    // A refused file outweighs the progress label, and shows even if the row has no local
    // progress.
    open.push(entry?.hasRefusedFiles ? { ...shown, local: REFUSED_STATUS } : shown);
  }
  return { openRows: open, queueRows };
}

/**
 * True if the entry takes the row's place. An entry with `isStillOpen` leaves it in both lists; so
 * does a 'server' entry for a row in CORRECAO_SOLICITADA, while the same entry for a PENDENTE row
 * hides it.
 */
function isOnlyInSendQueue({ status }: RoutineRow, entry: LocalQueueEntry | undefined): boolean {
  if (!entry || entry.isStillOpen) return false;
  // an execution sent back for correction is also listed as open, even if the server refused late answers to it
  return entry.saveStrategy !== 'server' || status !== 'CORRECAO_SOLICITADA';
}

/**
 * The server's row may be older than what this phone knows, so both must agree that the execution
 * is open. If the row says PENDENTE but the last known server status is CANCELADA, it is closed.
 * Without a view, only the status and conflict of the row count.
 */
function isOpenExecution(row: RoutineRow, view: LocalViews[string] | undefined): boolean {
  const { localFirstState: state, localFirstServerStatus: serverStatus } = view?.progress ?? {};
  return (
    isOpenExecutionStatus(row.status) &&
    !row._work_package_conflict &&
    state !== 'CONFLITO' &&
    !(state && isAcceptedByServer({ state })) &&
    (!serverStatus || isOpenExecutionStatus(serverStatus))
  );
}

function addLocalProgressToRow(row: RoutineRow, view: LocalViews[string] | undefined): RoutineListRow {
  // Returned without `local`, which tells the page that nothing was filled here.
  if (!view) return row;
  const { localFirstState: state = null, started, conflict } = view.progress;
  const { status, action, label } = describeRoutineRowState(row.status, row.acao_disponivel, view.progress);
  // Any local state past filling counts as finished here. The row then shows EM_ANDAMENTO whatever
  // the described status is, but keeps the described action and label.
  const isFinishedHere = state !== null && state !== 'EM_PREENCHIMENTO_LOCAL';
  return {
    ...row,
    status: isFinishedHere ? 'EM_ANDAMENTO' : status,
    acao_disponivel: action,
    local: { state, label, hasStarted: started, hasConflict: conflict },
  };
}

/**
 * Gives a local record the shape of a server row. It carries the local id even if a server id is
 * known, and any status other than EM_ANDAMENTO becomes PENDENTE with INICIAR.
 */
function buildCreatedExecutionRow(execution: OfflineCreatedExecution): RoutineListRow {
  const hasStarted = execution.localStatus === 'EM_ANDAMENTO';
  return {
    id: execution.localId,
    numero_execucao: execution.numeroExecucao ?? 'OFFLINE',
    status: hasStarted ? 'EM_ANDAMENTO' : 'PENDENTE',
    acao_disponivel: hasStarted ? 'CONTINUAR' : 'INICIAR',
    created_at: execution.createdAt,
    data_programada: execution.data_programada,
    data_programada_data: execution.data_programada_data,
    data_programada_hora: execution.data_programada_hora,
    formulario_id: execution.formulario_id,
    formulario_nome: execution.formulario_nome,
    alvo_id: execution.alvo_id,
    alvo_nome: execution.alvo_nome,
    alvo_codigo_externo: execution.alvo_codigo_externo ?? '',
    alvo_localizacao: targetCoordinatesOf(execution),
    usuario_id: execution.executor_id,
    designado_nome: execution.designado_nome,
    geolocalizacao_modo_efetivo: execution.geolocalizacao_modo_efetivo,
    _offline_created: true,
    _has_form_structure: execution.hasFormStructure,
    ...(isExecutionRefused(execution) && { local: REFUSED_STATUS }),
  };
}

function targetCoordinatesOf({
  alvo_latitude: latitude,
  alvo_longitude: longitude,
}: OfflineCreatedExecution): TargetPosition {
  // Compares with null because 0 is a valid coordinate: latitude 0 with longitude -30 is a
  // location, but one missing value means there is none.
  return latitude === null || longitude === null
    ? { status: 'SEM_LOCALIZACAO' }
    : { status: 'COORDENADAS_CADASTRADAS', latitude, longitude, origem: 'CADASTRO' };
}
