/*
 * Connects the decisions about a row with their effects: navigating, starting on the server or
 * showing a notice. Both the card tap and the action button go through one function that follows
 * the decision, using a context rebuilt from the account and the lists on each render. A start is
 * handed to the shared dialog hook, which reports back through two callbacks that open the runner
 * or explain the failure. One notice is held at a time, so a new one replaces the last.
 */
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { errorText } from '../../../../client/errors';
import { inflect, phrase } from '../../../../text/words/agreement';
import { useStartExecutionWithDialog } from '../../../core/executions/useStartExecutionWithDialog';
import { assertCanStartNewTask, UpdateRequiredError } from '../../../core/update/updateGate';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import type { RunnerRouteState } from '../../../runner/route/ExecutionRunnerRoute';
import { canOpenOffline } from '../../data/rows/openRows';
import type { RoutineListRow } from '../../data/rows/routineRows';
import type { RoutineAccount } from '../../data/useRoutineAccount';
import type { RoutineLists } from '../../data/useRoutineLists';
import {
  decideWhatActionButtonOpens,
  decideWhatCardTapOpens,
  type OpenDecision,
  type OpeningContext,
} from './rowOpening';

export interface OpeningNotice {
  severity: 'warning' | 'error' | 'info';
  text: string;
  /** Whether the notice disappears when the connection returns. */
  isForAway?: boolean;
}

interface PageDetails {
  /** URL of the list with its filters, to return to. */
  path: string;
  words: PortalWords;
}

/** Opens and starts the executions in the worker's list. */
export function useExecutionOpener(
  account: RoutineAccount,
  lists: RoutineLists,
  { path, words }: PageDetails,
) {
  const { mayRespond, mayOpenRunner, identity, session } = account;
  const context: OpeningContext = {
    isOfflineMode: lists.isOffline || lists.isLocalMode,
    hasIdentity: identity !== null,
    mayRespond,
    mayOpenRunner,
    scope: lists.scope,
    userId: session.userId,
  };
  const navigate = useNavigate();
  const currentPath = useListPathWhileOpen(path);
  const [notice, setNotice] = useState<OpeningNotice | null>(null);
  // Setting state while rendering makes React render again at once, so the outdated notice isn't
  // painted. The condition is false once the notice is null, which keeps this from looping.
  if (notice?.isForAway && !context.isOfflineMode) setNotice(null);
  const { startOnServer, start, requirement } = useStartExecutionWithDialog({
    onStarted: onStartedOnServer,
    onFailure: (failure) => showFailure(failure, 'Não foi possível executar a ação. '),
  });

  // The path has its own query string with filters, so it must be encoded to survive as a single
  // parameter.
  const returnQuery = `returnTo=${encodeURIComponent(path)}`;

  // The return path travels both in the URL and in the route state. The type of `routeState`
  // leaves out `returnTo`, so a caller can't replace it.
  function openRunner(id: string, routeState: Omit<RunnerRouteState, 'returnTo'>) {
    const state: RunnerRouteState = { returnTo: path, ...routeState };
    navigate(`/execucoes/${encodeURIComponent(id)}/executar?${returnQuery}`, { state });
  }

  // The kind 'nothing' has no case, so a row without an action leaves the page as it is.
  function followDecision(opening: OpenDecision, row: RoutineListRow) {
    switch (opening.kind) {
      case 'runner':
        return openRunner(row.id, { offlineLocal: opening.local });
      case 'result':
        return navigate(`/execucoes/${encodeURIComponent(row.id)}?${returnQuery}`, {
          state: { returnTo: path, offlineLocal: false, preparedPending: canOpenOffline(row) },
        });
      case 'start':
        return startOnServer(row);
      case 'refused':
        // A refusal made while offline disappears with the return of the connection. One made
        // online stays until it is closed or replaced.
        return setNotice({ severity: 'warning', text: opening.reason, isForAway: context.isOfflineMode });
      case 'notPermitted':
        return setNotice({
          severity: 'info',
          text: `Seu perfil não tem permissão para responder ${phrase('a', words.execution)}.`,
        });
    }
  }

  function performAction(row: RoutineListRow) {
    setNotice(null);
    try {
      // Only new starts pass the update gate here. Continuing or correcting an execution goes on
      // without it.
      if (row.acao_disponivel === 'INICIAR') assertCanStartNewTask();
    } catch (failure) {
      return showFailure(failure, '');
    }
    return followDecision(decideWhatActionButtonOpens(row, context), row);
  }

  // `path` belongs to the render that created this callback, while the ref follows the page. A
  // change of filters therefore counts as leaving too, as it changes the path.
  function onStartedOnServer(row: RoutineListRow) {
    // doesn't open the runner if the worker has left the list meanwhile
    if (currentPath.current !== path) return;
    if (mayRespond) return openRunner(row.id, { offlineLocal: context.isOfflineMode });
    setNotice({
      severity: 'info',
      text: `${words.Execution} ${inflect('iniciada', words.execution)}. Seu perfil não tem permissão para responder.`,
    });
  }

  // An empty beginning marks a failure that came before any attempt, shown as a warning. With a
  // beginning it is shown as an error.
  function showFailure(failure: unknown, beginning: string) {
    // the update prompt already shows this message
    if (failure instanceof UpdateRequiredError) return;
    setNotice({ severity: beginning ? 'error' : 'warning', text: beginning + errorText(failure) });
  }

  return {
    open: (row: RoutineListRow) => followDecision(decideWhatCardTapOpens(row, context), row),
    performAction,
    openRunner,
    notice,
    closeNotice: () => setNotice(null),
    start,
    requirement,
  };
}

export type ExecutionOpening = ReturnType<typeof useExecutionOpener>;

/** Returns a ref with the path of the list, or null once the user has left it. */
function useListPathWhileOpen(path: string) {
  const shown = useRef<string | null>(path);
  useEffect(() => {
    shown.current = path;
    // React runs this cleanup before the effect for a new path as well as on unmounting. In the
    // first case the new path is written right afterwards, so null remains only after unmounting.
    return () => {
      shown.current = null;
    };
  }, [path]);
  return shown;
}
