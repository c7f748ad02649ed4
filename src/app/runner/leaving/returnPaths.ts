/** Decides which screen opens when the runner is left. */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { isAcceptedByServer, type LocalFirstState } from '../../../form/localFirstState';
import { safeInternalPath } from '../../core/routes/addresses/internalPaths';
import { routineReturnPath } from '../../core/routes/addresses/routineReturnPath';

/**
 * Returns `value` if it is a path within the app, otherwise ''. A path to the same execution is replaced by the
 * `returnTo` in it, so that going back never loops.
 */
export function safeExecutionReturnTo(value: unknown, executionId?: string): string {
  const path = safeInternalPath(value, '');
  if (!path || !executionId) return path;
  // `URL` needs an origin, but only the path is used
  const { pathname, searchParams } = new URL(path, 'http://127.0.0.1');
  const isSameExecution = [`/execucoes/${executionId}`, `/execucoes/${executionId}/executar`].includes(
    pathname.replace(/\/+$/, ''),
  );
  return isSameExecution ? safeExecutionReturnTo(searchParams.get('returnTo'), executionId) : path;
}

/** Returns `returnTo` if it belongs to the worker's routine, otherwise the path of the routine without filters. */
export const nativeRoutineReturnPath = (returnTo: unknown) => routineReturnPath(returnTo, '/minha-rotina');

/** Whether the server has accepted an execution that was filled on the phone. */
export function isServerConfirmedLocalState(state: LocalFirstState | null | undefined): boolean {
  return Boolean(state && isAcceptedByServer({ state }));
}

interface RunnerReturnFacts {
  /** POP if the user came back with the browser's history or the phone's back button. */
  navigationType: string;
  localFirst: boolean;
  localFirstState?: LocalFirstState | null;
  executionStatus?: string | null;
  returnTo: string;
  isNativeMobile: boolean;
}

/** Returns where to redirect a user who goes back to an execution that has ended, or null if the runner opens. */
export function runnerPopRedirect(facts: RunnerReturnFacts): string | null {
  const { navigationType, localFirst, localFirstState, executionStatus, returnTo, isNativeMobile } = facts;
  const isDone = localFirst
    ? isServerConfirmedLocalState(localFirstState)
    : Boolean(executionStatus) && !isOpenExecutionStatus(executionStatus);
  if (navigationType !== 'POP' || !isDone) return null;
  return isNativeMobile ? nativeRoutineReturnPath(returnTo) : returnTo || '/execucoes';
}
