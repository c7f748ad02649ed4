/** What can be done with an execution from its result. */
import { type ExecutionRights, executionActionFlags } from '../../../../form/access/executionAccess';
import type { AvailableAction, ExecutionStatus } from '../../../../form/records/executionRecords';
import type { LocalExecutionProgress } from '../../../../offline/routine/localProgress';
import { describeRoutineRowState } from '../../../../offline/routine/rowState';

export interface NextStep {
  kind: 'start' | 'fill';
  label: string;
  isCorrection?: boolean;
}

interface ShownState {
  /** The phone may have begun what the server still takes for planned. */
  status: ExecutionStatus;
  step: NextStep | null;
  /** How far this phone is with what the server doesn't know of yet. */
  phoneState: string | null;
}

export function nextStep(
  serverStatus: ExecutionStatus,
  rights: ExecutionRights,
  progress: LocalExecutionProgress | null,
  Execution: string,
): ShownState {
  const possible = possibleAction(serverStatus, rights);
  // what the phone once sent may have come back since: it only knows better until the first finish
  const isFirstFilling = serverStatus === 'PENDENTE' || serverStatus === 'EM_ANDAMENTO';
  const { status, action, label } = describeRoutineRowState(
    serverStatus,
    possible,
    isFirstFilling ? progress : null,
  );
  // once the phone has finished it, there is nothing left to do with it
  const isFinishedHere = possible !== null && action === null && progress?.pendingAnswers === true;
  const isOnlyHere = isFinishedHere || (serverStatus === 'PENDENTE' && progress?.started === true);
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
    // the server doesn't know of it yet: it can be looked at here
    step: isOnlyHere ? { kind: 'fill', label: 'Acompanhar' } : next,
    phoneState: isOnlyHere ? label : null,
  };
}

function possibleAction(status: ExecutionStatus, rights: ExecutionRights): AvailableAction | null {
  const { canStart, canOpenRunner } = executionActionFlags(status, rights);
  if (canStart) return 'INICIAR';
  if (!canOpenRunner) return null;
  return status === 'CORRECAO_SOLICITADA' ? 'CORRIGIR' : 'CONTINUAR';
}
