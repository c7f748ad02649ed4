/** Decides which screen a tap in the worker's list opens, or why the execution can't be opened now. */
import {
  offlineOpenDecision,
  runnerOrStay,
  shouldStartLocally,
} from '../../../../form/executionLists/routineDecisions';
import type { RoutineScope } from '../../../../form/executionLists/routineParameters';
import { explainWhyRowCantOpen, NEEDS_CONNECTION, NOT_PREPARED } from '../../data/rows/offlineReadiness';
import { canOpenOffline } from '../../data/rows/openRows';
import type { RoutineListRow } from '../../data/rows/routineRows';

export interface OpeningContext {
  /** There is no connection, or the list was loaded from the phone. */
  isOfflineMode: boolean;
  /** Whether the phone can store this user's answers. */
  hasIdentity: boolean;
  mayRespond: boolean;
  mayOpenRunner: boolean;
  scope: RoutineScope;
  userId: string;
}

export type OpenDecision =
  /** `local` opens the phone's copy of the execution. */
  | { kind: 'runner'; local: boolean }
  | { kind: 'result' }
  /** The server has to start the execution before it is opened. */
  | { kind: 'start' }
  | { kind: 'refused'; reason: string }
  | { kind: 'notPermitted' }
  | { kind: 'nothing' };

const refuseToOpen = (reason: string): OpenDecision => ({ kind: 'refused', reason });

/** For a tap on the card: opens the runner if the execution is on the phone, otherwise its result page. */
export function decideWhatCardTapOpens(row: RoutineListRow, context: OpeningContext): OpenDecision {
  if (row._offline_created) return decideHowCreatedExecutionOpens(row, context);
  const isReady = canOpenOffline(row);
  if (context.isOfflineMode && !isReady) return refuseToOpen(explainWhyRowCantOpenOffline(row, context));
  if (!isReady) return { kind: 'result' };
  if (context.mayOpenRunner) return { kind: 'runner', local: true };
  return context.isOfflineMode ? { kind: 'notPermitted' } : { kind: 'result' };
}

/** Decides what the button does that starts, continues or corrects the execution. */
export function decideWhatActionButtonOpens(row: RoutineListRow, context: OpeningContext): OpenDecision {
  const { status, acao_disponivel: action } = row;
  if (!action) return { kind: 'nothing' };
  if (row._offline_created) return decideHowCreatedExecutionOpens(row, context);
  const isReady = canOpenOffline(row);
  if (context.isOfflineMode && !isReady) return refuseToOpen(explainWhyRowCantOpenOffline(row, context));

  const mayRespondHere = context.hasIdentity && context.mayRespond;
  const decision = offlineOpenDecision(status, context.isOfflineMode, mayRespondHere, isReady);
  if (decision === 'BLOCK_START') return refuseToOpen(NOT_PREPARED);
  if (decision === 'BLOCK_UNPREPARED') return refuseToOpen(NEEDS_CONNECTION);
  if (shouldStartLocally(status, action, isReady, mayRespondHere)) return { kind: 'runner', local: true };
  if (status === 'PENDENTE' && action === 'INICIAR') return { kind: 'start' };
  return runnerOrStay(context.mayRespond) === 'RUNNER'
    ? { kind: 'runner', local: context.isOfflineMode || (context.hasIdentity && isReady) }
    : { kind: 'notPermitted' };
}

function decideHowCreatedExecutionOpens(
  row: RoutineListRow,
  { mayOpenRunner }: OpeningContext,
): OpenDecision {
  // without this permission, the runner's route redirects to another page
  if (!mayOpenRunner) return { kind: 'notPermitted' };
  if (row._has_form_structure) return { kind: 'runner', local: true };
  return refuseToOpen(
    'Esta execução precisa de conexão para sincronizar a estrutura e continuar neste aparelho.',
  );
}

function explainWhyRowCantOpenOffline(row: RoutineListRow, { scope, userId }: OpeningContext): string {
  const isSomebodyElses = scope === 'EQUIPE' && Boolean(row.usuario_id) && row.usuario_id !== userId;
  if (isSomebodyElses && !row._work_package_conflict) {
    return 'Esta execução da equipe precisa de conexão para continuar neste aparelho.';
  }
  return explainWhyRowCantOpen(row);
}
