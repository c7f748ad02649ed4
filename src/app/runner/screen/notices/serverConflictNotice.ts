/** Explains what the server has done to an execution that is kept on this phone. */
import { DB_FIRST_ENABLED } from '../../../../boot/buildSettings';
import { getFailureMeaning } from '../../../../form/failureCodes';
import { errorCodeForEndedStatus } from '../../../../offline/localFirst/records/errorCodes';
import { EXECUTION_GONE } from '../../../../offline/refusals';
import { EXECUTION_GONE_TEXT } from '../../saving/operationErrors';
import {
  getPhoneCopySyncState,
  hasFillingEnded,
  isLocalFirst,
  listUnconfirmedOperations,
} from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';
import { describeExecutionStatus } from '../describeExecutionStatus';

export interface ServerConflictNotice {
  severity: 'warning' | 'error';
  testId?: string;
  text: string;
  /** The conflict can be resolved in a dialog, if the build has one. */
  isResolvable?: boolean;
}

function explainExecutionEndedOnServer(state: RunnerState) {
  const { _localfirst_error, _db_first_discarded, _db_first_deleted, status } = state.execution;
  const isRefused = _db_first_discarded === true || getPhoneCopySyncState(state) === 'CONFLITO';
  const ending = isRefused && errorCodeForEndedStatus(_db_first_deleted ? 'DELETED' : status);
  return getFailureMeaning(ending || _localfirst_error);
}

/** Explains how the server has ended or withdrawn the execution; undefined if it hasn't. */
export const executionEndedOnServerText = (state: RunnerState): string | undefined =>
  isLocalFirst(state) ? explainExecutionEndedOnServer(state).copy : undefined;

const PRESERVED = 'Exibindo respostas e fotografias preservadas neste aparelho somente para consulta.';

/** Says that the worker has lost access to the execution. Only for answers that are sent one by one. */
function buildAccessLostNotice(state: RunnerState): ServerConflictNotice | null {
  // another notice already says that the answers came too late
  if (hasFillingEnded(state)) return null;
  const isGone = listUnconfirmedOperations(state).some(
    ({ last_error_code }) => last_error_code === EXECUTION_GONE,
  );
  return isGone
    ? {
        severity: 'warning',
        testId: 'runner-assignment-removed-alert',
        text: `${EXECUTION_GONE_TEXT} O que você preencheu continua guardado neste aparelho.`,
      }
    : null;
}

export function buildServerConflictNotice(state: RunnerState): ServerConflictNotice | null {
  if (!isLocalFirst(state)) return buildAccessLostNotice(state);
  const localState = getPhoneCopySyncState(state);
  const isConflict = localState === 'CONFLITO';
  const { kind, copy } = explainExecutionEndedOnServer(state);
  if (copy && kind === 'ended') {
    return {
      severity: 'warning',
      testId: 'runner-cancelled-preserved-alert',
      text: `${copy} ${PRESERVED} Você pode descartar os dados locais na Fila de envio.`,
    };
  }
  if (copy && isConflict) {
    const isReassigned = state.execution._localfirst_error === 'WORK_PACKAGE_ASSIGNMENT_REMOVED';
    const testId = isReassigned ? 'runner-assignment-removed-alert' : 'runner-status-changed-alert';
    return { severity: 'warning', testId, text: `${copy} ${PRESERVED}` };
  }
  if (!hasFillingEnded(state) || (!isConflict && localState !== 'ERRO_RECUPERAVEL')) return null;
  const purpose = isConflict ? 'análise' : 'nova tentativa';
  return {
    severity: isConflict ? 'error' : 'warning',
    isResolvable: isConflict,
    text: DB_FIRST_ENABLED
      ? 'Não foi possível enviar esta execução. As respostas e os anexos permanecem preservados. Consulte a Fila de envio ou solicite suporte.'
      : `${describeExecutionStatus(state).label}. O pacote local permanece intacto para ${purpose}.`,
  };
}
