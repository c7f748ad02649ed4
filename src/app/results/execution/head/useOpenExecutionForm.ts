import { isCancel } from 'axios';
import { useLocation, useNavigate } from 'react-router';
import { apiPath } from '../../../../client/apiPath';
import { errorText } from '../../../../client/errors';
import { canOpenFormsInProgress } from '../../../../form/access/executionAccess';
import { useStartExecutionWithDialog } from '../../../core/executions/useStartExecutionWithDialog';
import { withReturnTo } from '../../../core/routes/addresses/internalPaths';
import { useAuth } from '../../../core/session/authContext';
import { UpdateRequiredError } from '../../../core/update/updateGate';
import { getPlanningRights } from '../../../planning/planningRights';
import type { ResultRouteState } from '../../../runner/leaving/executionResultPath';
import type { RunnerRouteState } from '../../../runner/route/ExecutionRunnerRoute';
import type { LoadedResult } from '../useExecutionResult';

/** Opens the form of an execution, after starting it on the server where needed. */
export function useOpenExecutionForm(
  { structure, identity, localView }: LoadedResult,
  onStartFailure: (text: string) => void,
) {
  const { execution } = structure;
  const { filling } = getPlanningRights(useAuth());
  const navigate = useNavigate();
  const { pathname, search, state } = useLocation();
  const currentPath = pathname + search;
  // compares addresses, as this page stays mounted until the next one has loaded
  const hasLeftPage = () => window.location.pathname + window.location.search !== currentPath;

  const isOnPhone = identity !== null && localView !== null;
  function openRunner(offlineLocal = isOnPhone) {
    const visit: RunnerRouteState = { returnTo: currentPath, offlineLocal };
    void navigate(withReturnTo(apiPath`/execucoes/${execution.id}/executar`, currentPath), { state: visit });
  }

  const { startOnServer, start, requirement } = useStartExecutionWithDialog<typeof execution>({
    onStarted: () => {
      // a user who has left the page is not taken back to the form
      if (!hasLeftPage() && canOpenFormsInProgress(filling)) openRunner(false);
    },
    onFailure: (failure) => {
      // a required app update shows its own prompt
      if (hasLeftPage() || failure instanceof UpdateRequiredError || isCancel(failure)) return;
      onStartFailure(errorText(failure));
    },
  });

  const { preparedPending = false }: ResultRouteState = state ?? {};
  return {
    openRunner: () => openRunner(),
    /** Starts the execution on the server. A phone with a copy only opens the form: the first answer starts it. */
    startExecution() {
      onStartFailure('');
      if (isOnPhone || (identity && preparedPending)) openRunner(true);
      else void startOnServer(execution);
    },
    start,
    requirement,
  };
}
