/** What the user can do next with an execution, from its result page. */
import { type ExecutionRights, executionActionFlags } from '../../../../form/access/executionAccess';
import type { AvailableAction, ExecutionStatus } from '../../../../form/records/executionRecords';
import type { LocalExecutionProgress } from '../../../../offline/routine/localProgress';
import { describeRoutineRowState } from '../../../../offline/routine/rowState';

export interface NextStep {
  kind: 'start' | 'fill';
  label: string;
  isCorrection?: boolean;
}

interface NextStepState {
  /** Already in progress if the execution was started on this phone and the server doesn't know yet. */
  status: ExecutionStatus;
  step: NextStep | null;
  /** State of the execution on this phone, if the server doesn't know it yet. */
  phoneState: string | null;
}

export function findNextExecutionStep(
  serverStatus: ExecutionStatus,
  rights: ExecutionRights,
  progress: LocalExecutionProgress | null,
  Execution: string,
): NextStepState {
  const possible = findAllowedExecutionAction(serverStatus, rights);
  // the phone's state counts only until the first submission, as a reviewer may return the execution later
  const isFirstFilling = serverStatus === 'PENDENTE' || serverStatus === 'EM_ANDAMENTO';
  const { status, action, label } = describeRoutineRowState(
    serverStatus,
    possible,
    isFirstFilling ? progress : null,
  );
  // the server still allows an action, as it doesn't know yet that the execution was finished on this phone
  const isFinishedOnPhone = possible !== null && action === null && progress?.pendingAnswers === true;
  const isOnlyOnPhone = isFinishedOnPhone || (serverStatus === 'PENDENTE' && progress?.started === true);
  const labels: Record<AvailableAction, string> = {
    INICIAR: `Iniciar ${Execution}`,
    CONTINUAR: rights.canRespond ? `Continuar ${Execution}` : 'Finalizar',
    CORRIGIR: 'Corrigir',
  };
  const next: NextStep | null = action && {
    kind: action === 'INICIAR' ? 'start' : 'fill',
    label: labels[action],
    isCorrection: action === 'CORRIGIR',
  };
  return {
    status,
    // until the server knows the phone's progress, the execution can only be viewed
    step: isOnlyOnPhone ? { kind: 'fill', label: 'Acompanhar' } : next,
    phoneState: isOnlyOnPhone ? label : null,
  };
}

function findAllowedExecutionAction(
  status: ExecutionStatus,
  rights: ExecutionRights,
): AvailableAction | null {
  const { canStart, canOpenRunner } = executionActionFlags(status, rights);
  if (canStart) return 'INICIAR';
  if (!canOpenRunner) return null;
  return status === 'CORRECAO_SOLICITADA' ? 'CORRIGIR' : 'CONTINUAR';
}
