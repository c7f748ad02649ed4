/** What the server has meanwhile done to an execution that is kept on this phone. */
import { DB_FIRST_ENABLED } from '../../../../boot/buildSettings';
import { endingCode, type WorkPackageConflict } from '../../../../offline/localFirst/records/errorCodes';
import { EXECUTION_GONE } from '../../../../offline/refusals';
import { TAKEN_FROM_PERSON } from '../../saving/operationErrors';
import { isFrozen, isOnPhoneRoad, shownLocalState, unconfirmedOperations } from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';
import { describeState } from '../describeState';

export interface ServerStateNotice {
  severity: 'warning' | 'error';
  testId?: string;
  text: string;
  /** Somebody can settle the conflict, in a build that reconciles. */
  isResolvable?: boolean;
}

const ENDINGS: Partial<Record<string, string>> = {
  LOCALFIRST_EXECUTION_CANCELLED: 'Execução cancelada no servidor.',
  LOCALFIRST_EXECUTION_REMOVED: 'Execução excluída no servidor.',
  LOCALFIRST_EXECUTION_FINALIZED: 'Execução já finalizada no servidor, sem as respostas deste aparelho.',
  LOCALFIRST_EXECUTION_AWAITING_REVIEW: 'Execução já enviada para revisão, sem as respostas deste aparelho.',
  LOCALFIRST_EXECUTION_REJECTED: 'Execução reprovada no servidor.',
};

/** How the execution has ended without what was entered here. */
function endingThere(state: RunnerState): string | undefined {
  const { _localfirst_error, _db_first_discarded, _db_first_deleted, status } = state.execution;
  const isRefused = _db_first_discarded === true || shownLocalState(state) === 'CONFLITO';
  const code = isRefused && endingCode(_db_first_deleted ? 'DELETED' : status);
  return ENDINGS[code || _localfirst_error || ''];
}

/** How the office has taken an execution away. A conflict without words of its own gets those for any other. */
const TAKEN_AWAY: Record<WorkPackageConflict, { testId: string; text: string } | null> = {
  WORK_PACKAGE_ASSIGNMENT_REMOVED: {
    testId: 'runner-assignment-removed-alert',
    text: 'A atribuição desta execução foi removida no servidor.',
  },
  WORK_PACKAGE_STATUS_CHANGED: {
    testId: 'runner-status-changed-alert',
    text: 'O status desta execução foi alterado no servidor.',
  },
  WORK_PACKAGE_LOCAL_CONFLICT: null,
};

const takingAway = ({ execution }: RunnerState) =>
  TAKEN_AWAY[execution._localfirst_error as WorkPackageConflict];

/** How the server has ended the execution, or taken it away: what was entered can still be read. */
export function howTakenBack(state: RunnerState): string | undefined {
  if (!isOnPhoneRoad(state)) return undefined;
  return endingThere(state) ?? takingAway(state)?.text;
}

const PRESERVED = 'Exibindo respostas e fotografias preservadas neste aparelho somente para consulta.';

/** Answers that travel one by one have found the execution gone. */
function goneNotice(state: RunnerState): ServerStateNotice | null {
  // whoever reads what came too late is told so already
  if (isFrozen(state)) return null;
  const isGone = unconfirmedOperations(state).some(
    ({ last_error_code }) => last_error_code === EXECUTION_GONE,
  );
  return isGone
    ? {
        severity: 'warning',
        testId: 'runner-assignment-removed-alert',
        text: `${TAKEN_FROM_PERSON} O que você preencheu continua guardado neste aparelho.`,
      }
    : null;
}

export function serverStateNotice(state: RunnerState): ServerStateNotice | null {
  if (!isOnPhoneRoad(state)) return goneNotice(state);
  const localState = shownLocalState(state);
  const isConflict = localState === 'CONFLITO';
  const ending = endingThere(state);
  if (ending) {
    return {
      severity: 'warning',
      testId: 'runner-cancelled-preserved-alert',
      text: `${ending} ${PRESERVED} Você pode descartar os dados locais na Fila de envio.`,
    };
  }
  const taken = isConflict && takingAway(state);
  if (taken) return { severity: 'warning', testId: taken.testId, text: `${taken.text} ${PRESERVED}` };
  if (!isFrozen(state) || (!isConflict && localState !== 'ERRO_RECUPERAVEL')) return null;
  const purpose = isConflict ? 'análise' : 'nova tentativa';
  return {
    severity: isConflict ? 'error' : 'warning',
    isResolvable: isConflict,
    text: DB_FIRST_ENABLED
      ? 'Não foi possível enviar esta execução. As respostas e os anexos permanecem preservados. Consulte a Fila de envio ou solicite suporte.'
      : `${describeState(state).label}. O pacote local permanece intacto para ${purpose}.`,
  };
}
