/** Decides which screen a tap in the worker's list opens, or why the execution can't be opened now. */
import {
  offlineOpenDecision,
  runnerOrStay,
  shouldStartLocally,
} from '../../../../form/executionLists/routineDecisions';
import type { RoutineScope } from '../../../../form/executionLists/routineParameters';
import { NEEDS_CONNECTION, NOT_PREPARED, whyUnready } from '../../data/rows/offlineReadiness';
import { isOfflineReady } from '../../data/rows/openRows';
import type { RoutineListRow } from '../../data/rows/routineRows';

export interface Circumstances {
  /** There is no connection, or the list comes from the phone's copy. */
  isAway: boolean;
  /** Whether the phone can store this user's answers. */
  hasIdentity: boolean;
  mayRespond: boolean;
  mayOpenRunner: boolean;
  scope: RoutineScope;
  userId: string;
}

export type Opening =
  /** `local` opens the phone's copy of the execution. */
  | { kind: 'runner'; local: boolean }
  | { kind: 'result' }
  /** The server has to start the execution before it is opened. */
  | { kind: 'start' }
  | { kind: 'refused'; reason: string }
  | { kind: 'notPermitted' }
  | { kind: 'nothing' };

const refused = (reason: string): Opening => ({ kind: 'refused', reason });

/** For a tap on the card: opens the runner if the execution is on the phone, otherwise its result page. */
export function decideCardTap(row: RoutineListRow, here: Circumstances): Opening {
  if (row._offline_created) return openCreated(row, here);
  const isReady = isOfflineReady(row);
  if (here.isAway && !isReady) return refused(unreadyReason(row, here));
  if (!isReady) return { kind: 'result' };
  if (here.mayOpenRunner) return { kind: 'runner', local: true };
  return here.isAway ? { kind: 'notPermitted' } : { kind: 'result' };
}

/** For the button that starts, continues or corrects the execution. */
export function decideAction(row: RoutineListRow, here: Circumstances): Opening {
  const { status, acao_disponivel: action } = row;
  if (!action) return { kind: 'nothing' };
  if (row._offline_created) return openCreated(row, here);
  const isReady = isOfflineReady(row);
  if (here.isAway && !isReady) return refused(unreadyReason(row, here));

  const mayRespondHere = here.hasIdentity && here.mayRespond;
  const decision = offlineOpenDecision(status, here.isAway, mayRespondHere, isReady);
  if (decision === 'BLOCK_START') return refused(NOT_PREPARED);
  if (decision === 'BLOCK_UNPREPARED') return refused(NEEDS_CONNECTION);
  if (shouldStartLocally(status, action, isReady, mayRespondHere)) return { kind: 'runner', local: true };
  if (status === 'PENDENTE' && action === 'INICIAR') return { kind: 'start' };
  return runnerOrStay(here.mayRespond) === 'RUNNER'
    ? { kind: 'runner', local: here.isAway || (here.hasIdentity && isReady) }
    : { kind: 'notPermitted' };
}

function openCreated(row: RoutineListRow, { mayOpenRunner }: Circumstances): Opening {
  // without this permission, the runner's route redirects to another page
  if (!mayOpenRunner) return { kind: 'notPermitted' };
  if (row._has_form_structure) return { kind: 'runner', local: true };
  return refused('Esta execução precisa de conexão para sincronizar a estrutura e continuar neste aparelho.');
}

function unreadyReason(row: RoutineListRow, { scope, userId }: Circumstances): string {
  const isSomebodyElses = scope === 'EQUIPE' && Boolean(row.usuario_id) && row.usuario_id !== userId;
  if (isSomebodyElses && !row._work_package_conflict) {
    return 'Esta execução da equipe precisa de conexão para continuar neste aparelho.';
  }
  return whyUnready(row);
}
