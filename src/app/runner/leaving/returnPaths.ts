/** Where the way back from the runner leads. */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { isAcceptedByServer, type LocalFirstState } from '../../../form/localFirstState';
import { safeInternalPath } from '../../core/routes/addresses/internalPaths';
import { routineReturnPath } from '../../core/routes/addresses/routineReturnPath';

/**
 * The path within this program that a visit came from; empty without one. Screens of an execution link to each other,
 * so a way back that leads to the same execution again is followed on to where that visit came from.
 */
export function safeExecutionReturnTo(value: unknown, executionId?: string): string {
  const path = safeInternalPath(value, '');
  if (!path || !executionId) return path;
  // any origin does: only the path counts
  const { pathname, searchParams } = new URL(path, 'http://127.0.0.1');
  const isSameExecution = [`/execucoes/${executionId}`, `/execucoes/${executionId}/executar`].includes(
    pathname.replace(/\/+$/, ''),
  );
  return isSameExecution ? safeExecutionReturnTo(searchParams.get('returnTo'), executionId) : path;
}

/** The field worker's way back is always their own list. */
export const nativeRoutineReturnPath = (returnTo: unknown) => routineReturnPath(returnTo, '/minha-rotina');

/** The server has taken over what was filled on the phone. */
export function isServerConfirmedLocalState(state: LocalFirstState | null | undefined): boolean {
  return Boolean(state && isAcceptedByServer({ state }));
}

interface Visit {
  /** POP when the browser's history or the phone's back button led here. */
  navigationType: string;
  localFirst: boolean;
  localFirstState?: LocalFirstState | null;
  executionStatus?: string | null;
  returnTo: string;
  isNativeMobile: boolean;
}

/** Who goes back must not land in an execution that is done; who opens one by a link wants to see it. */
export function runnerPopRedirect(visit: Visit): string | null {
  const { navigationType, localFirst, localFirstState, executionStatus, returnTo, isNativeMobile } = visit;
  const isDone = localFirst
    ? isServerConfirmedLocalState(localFirstState)
    : Boolean(executionStatus) && !isOpenExecutionStatus(executionStatus);
  if (navigationType !== 'POP' || !isDone) return null;
  return isNativeMobile ? nativeRoutineReturnPath(returnTo) : returnTo || '/execucoes';
}
