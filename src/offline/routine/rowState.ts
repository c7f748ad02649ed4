/** Status, action and label of a row in the worker's list. Includes what only the phone knows yet. */
import { isAcceptedByServer, type LocalFirstState } from '../../form/localFirstState';
import type { AvailableAction, ExecutionStatus } from '../../form/records/executionRecords';
import { EXECUTION_STATUSES, getStatusLabel } from '../../form/statuses';
import type { LocalExecutionProgress } from './localProgress';

/**
 * The status here may be ahead of the server's, and a null action means that the row offers
 * nothing to do.
 */
interface RoutineRowState {
  status: ExecutionStatus;
  action: AvailableAction | null;
  label: string;
}

/** Labels of executions that can't be filled any more on this phone. */
const FINISHED_LABELS: Partial<Record<LocalFirstState, string>> = {
  FINALIZADA_LOCALMENTE: 'Finalizada no aparelho — aguardando envio',
  AGUARDANDO_SINCRONIZACAO: 'Finalizada no aparelho — aguardando envio',
  SINCRONIZANDO: 'Sincronizando execução finalizada',
  CONFIRMADA_SERVIDOR: 'Finalização confirmada pelo servidor',
  PROCESSADA_SERVIDOR: 'Pacote processado pelo servidor — consulte o Log da Execução',
  ERRO_RECUPERAVEL: 'Falha recuperável — dados preservados',
  CONFLITO: 'Conflito — intervenção necessária',
};

/**
 * Combines the server's status with the phone's progress in three steps, of which the first that
 * fits decides. A finished local state takes its label from FINISHED_LABELS, then a status other
 * than PENDENTE or EM_ANDAMENTO gets the standard label, and only open rows reach the two label
 * functions below.
 */
export function describeRoutineRowState(
  serverStatus: ExecutionStatus,
  action: AvailableAction | null,
  progress: LocalExecutionProgress | null,
): RoutineRowState {
  const state = progress?.localFirstState;
  const hasStarted = progress?.started === true;
  // the server learns of the start only when the phone sends the answers
  const status = hasStarted && serverStatus === 'PENDENTE' ? 'EM_ANDAMENTO' : serverStatus;

  const finishedLabel = state && FINISHED_LABELS[state];
  if (finishedLabel) {
    // Counts only once the server has accepted the package. Until then the row keeps the status
    // worked out above, and an empty or missing localFirstServerStatus falls back to the list's
    // own.
    const settledStatus = progress.localFirstServerStatus || serverStatus;
    return {
      status: isAcceptedByServer({ state }) ? settledStatus : status,
      action: null,
      label: finishedLabel,
    };
  }
  if (status !== 'PENDENTE' && status !== 'EM_ANDAMENTO') {
    return { status, action: state ? null : action, label: getStatusLabel(EXECUTION_STATUSES, status) };
  }
  // For example, PENDENTE with INICIAR and a started progress without localFirstState, conflict,
  // pending answers or confirmed start becomes EM_ANDAMENTO, CONTINUAR and “iniciada neste
  // aparelho”.
  return {
    status,
    action: hasStarted && action === 'INICIAR' ? 'CONTINUAR' : action,
    label: state
      ? getStatusLabelForLocalExecution(serverStatus, hasStarted)
      : getStatusLabelForOutboxExecution(serverStatus, progress),
  };
}

const PENDING = EXECUTION_STATUSES.PENDENTE.label;
const RUNNING = EXECUTION_STATUSES.EM_ANDAMENTO.label;

function getStatusLabelForLocalExecution(serverStatus: ExecutionStatus, hasStarted: boolean): string {
  if (hasStarted) return 'Em preenchimento local';
  return `${serverStatus === 'EM_ANDAMENTO' ? RUNNING : PENDING} — disponível offline`;
}

function getStatusLabelForOutboxExecution(
  serverStatus: ExecutionStatus,
  progress: LocalExecutionProgress | null,
): string {
  // The order matters: a conflict hides pending answers, and both hide the server's status. Past
  // the EM_ANDAMENTO check the server can only have said PENDENTE, so the rest depends on the
  // phone alone.
  if (progress?.conflict) return 'Conflito — resposta local preservada';
  if (progress?.pendingAnswers) return `${RUNNING} — sincronização pendente`;
  if (serverStatus === 'EM_ANDAMENTO') return RUNNING;
  if (!progress?.started) return `${PENDING} — disponível offline`;
  return progress.confirmedStart ? RUNNING : `${RUNNING} — iniciada neste aparelho`;
}
