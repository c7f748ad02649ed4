/*
 * Carries out what a tap on a row leads to, and runs the whole start on the server itself. A
 * decision becomes a navigation, a notice or a start. A start asks for the position, posts it,
 * drops the cached execution data and then opens the runner if the list is still mounted. When the
 * location requirement isn't met, the row is kept in `startBlock`, which feeds a dialog from which
 * the check can be repeated and the start resumed. A ref ensures that only one start runs at a
 * time.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { ApiClient } from '../../../../client/apiClient';
import { errorText, normaliseError } from '../../../../client/errors';
import {
  isOfflineAuthorityConfigured,
  offlineNetworkUnavailable,
} from '../../../../offline/vault/offlineAvailability';
import { invalidateExecutionCaches } from '../../../core/executions/executionQueries';
import type { GeolocationRequirementBlock } from '../../../core/location/GeolocationRequirementDialog';
import { geolocationRequirementCheck } from '../../../core/location/requirement';
import {
  buildStartGeolocationPayload,
  GeolocationRequirementError,
  resolveStartGeolocationMode,
} from '../../../core/location/startPayload';
import { assertCanStartNewTask, UpdateRequiredError } from '../../../core/update/updateGate';
import type { RunnerRouteState } from '../../../runner/route/ExecutionRunnerRoute';
import { isOfflineReady } from '../../data/openRows';
import { renewExecutionLists } from '../../data/routineKeys';
import type { RoutineListRow } from '../../data/routineRows';
import type { RoutineAccount } from '../../data/useRoutineAccount';
import type { RoutineLists } from '../../data/useRoutineLists';
import type { RoutineWords } from '../routineWords';
import { type Circumstances, decideAction, decideCardTap, type Opening } from './openingDecision';

export interface OpeningNotice {
  severity: 'warning' | 'error' | 'info';
  text: string;
}

/**
 * Keeps the row beside the reason for the block, because the dialog's repeated check has to know
 * which execution to start.
 */
interface StartBlock {
  block: GeolocationRequirementBlock;
  row: RoutineListRow;
}

interface Page {
  /** Leads back to the list as it is now. */
  path: string;
  words: RoutineWords;
}

/** How the rows of the list are opened and started. */
export function useOpening(account: RoutineAccount, lists: RoutineLists, { path, words }: Page) {
  const { mayRespond, mayOpenRunner, identity, reader } = account;
  const here: Circumstances = {
    isAway: lists.isOffline || lists.isLocalMode,
    hasIdentity: identity !== null,
    mayRespond,
    mayOpenRunner,
    scope: lists.scope,
    userId: reader.userId,
  };
  const cache = useQueryClient();
  const navigate = useNavigate();
  const isHere = useIsMounted();
  // A ref changes at once, whereas state would only be seen after the next render, so a quick
  // second tap could still get past it.
  const isStarting = useRef(false);
  const [notice, setNotice] = useState<OpeningNotice | null>(null);
  const [start, setStart] = useState<{ rowId: string; progress: string } | null>(null);
  const [startBlock, setStartBlock] = useState<StartBlock | null>(null);

  const returnQuery = `returnTo=${encodeURIComponent(path)}`;

  function openRunner(id: string, visit: Omit<RunnerRouteState, 'returnTo'>) {
    const state: RunnerRouteState = { returnTo: path, ...visit };
    navigate(`/execucoes/${encodeURIComponent(id)}/executar?${returnQuery}`, { state });
  }

  // Every case ends the function, and 'nothing' has none, so a row without an action has no
  // effect.
  function carryOut(opening: Opening, row: RoutineListRow) {
    switch (opening.kind) {
      case 'runner':
        return openRunner(row.id, { offlineLocal: opening.local });
      case 'result':
        // `offlineLocal` is false because the result page is opened from the server's data, while
        // `preparedPending` tells it whether the phone also has a copy that can be opened.
        return navigate(`/execucoes/${encodeURIComponent(row.id)}?${returnQuery}`, {
          state: { returnTo: path, offlineLocal: false, preparedPending: isOfflineReady(row) },
        });
      case 'start':
        return startOnServer(row);
      case 'refused':
        return setNotice({ severity: 'warning', text: opening.reason });
      case 'notPermitted':
        return setNotice({
          severity: 'info',
          text: `Seu perfil não tem permissão para responder ${words.article} ${words.execution}.`,
        });
    }
  }

  // Clears the old notice first, so that a message from an earlier tap doesn't stay beside the
  // outcome of this one.
  function act(row: RoutineListRow) {
    setNotice(null);
    try {
      // The gate applies to new starts only, so work that has already begun can be continued. Its
      // error is caught here because the decision below must not be reached.
      if (row.acao_disponivel === 'INICIAR') assertCanStartNewTask();
    } catch (failure) {
      return explain(failure, '');
    }
    return carryOut(decideAction(row, here), row);
  }

  async function startOnServer(row: RoutineListRow) {
    // Returns before the `try`, so an ignored second call doesn't run the `finally` block and
    // can't clear the flag of the start under way.
    if (isStarting.current) return;
    isStarting.current = true;
    // Ties each progress text to the row, so the list can show it on the right card while the
    // position is being determined.
    const showProgress = (progress: string) => setStart({ rowId: row.id, progress });
    showProgress('Iniciando...');
    try {
      await requestStart(row, showProgress);
      // Comes before the check for the mounted list, so the cached data is invalidated even if the
      // user has gone elsewhere.
      invalidateExecutionCaches(cache, row.id);
      // whoever has left the list meanwhile is at other work
      if (isHere()) noteStarted(row);
    } catch (failure) {
      // An unmet location requirement opens the dialog instead of a notice, since the user can
      // resolve it and try again. `preservesData` is false here.
      if (failure instanceof GeolocationRequirementError) {
        const { phase, reason, message } = failure;
        setStartBlock({ row, block: { phase, reason, message, preservesData: false } });
      } else {
        explain(failure, 'Não foi possível executar a ação. ');
        // the server may have started it all the same
        if (normaliseError(failure).isNetworkError) void renewExecutionLists(cache);
      }
    } finally {
      // Runs after success, failure and a location block alike. Without it, the start resumed from
      // the dialog would return at once.
      isStarting.current = false;
      setStart(null);
    }
  }

  function noteStarted(row: RoutineListRow) {
    // Uses the circumstances of the render in which the start was requested, not those at the time
    // the server answered.
    if (here.mayRespond) return openRunner(row.id, { offlineLocal: here.isAway });
    setNotice({
      severity: 'info',
      text: `${words.Execution} iniciad${words.article}. Seu perfil não tem permissão para responder.`,
    });
  }

  function explain(failure: unknown, beginning: string) {
    // the update's prompt speaks for itself
    if (failure instanceof UpdateRequiredError) return;
    setNotice({ severity: beginning ? 'error' : 'warning', text: beginning + errorText(failure) });
  }

  // Resolves to true when nothing blocks the start any more, and to false when the dialog has to
  // stay open with the new reason.
  async function checkAgain(): Promise<boolean> {
    if (!startBlock) return true;
    const { row } = startBlock;
    const check = await geolocationRequirementCheck({
      mode: resolveStartGeolocationMode(row),
      phase: 'START',
    });
    if (check.allowed) {
      // Closes the dialog before starting again. If the requirement fails once more, the new start
      // sets a fresh block.
      setStartBlock(null);
      // Not awaited, so the dialog gets its answer while the start is still running.
      // `startOnServer` handles its own failures.
      void startOnServer(row);
      return true;
    }
    const { reason, message } = check;
    // closing the dialog meanwhile ends the attempt
    setStartBlock((open) => open && { row, block: { ...open.block, reason, message } });
    return false;
  }

  return {
    open: (row: RoutineListRow) => carryOut(decideCardTap(row, here), row),
    act,
    openRunner,
    notice,
    closeNotice: () => setNotice(null),
    /** The row that the server is starting, and how far that has come. */
    start,
    requirement: {
      block: startBlock?.block ?? null,
      revalidating: start !== null,
      onClose: () => setStartBlock(null),
      onRevalidate: checkAgain,
    },
  };
}

export type RoutineOpening = ReturnType<typeof useOpening>;

/**
 * Runs the cheap checks first, so the user isn't asked for a position when the start can't be
 * sent. A failure at any step is thrown to `startOnServer`, which chooses between dialog and
 * notice.
 */
async function requestStart(row: RoutineListRow, onProgress: (text: string) => void): Promise<void> {
  // Repeated here because a start resumed from the dialog doesn't pass through `act`.
  assertCanStartNewTask();
  if (isOfflineAuthorityConfigured() && offlineNetworkUnavailable()) {
    throw new Error('Prepare esta execução com internet antes de iniciá-la offline.');
  }
  const position = await buildStartGeolocationPayload(row, onProgress);
  await ApiClient.post(`/execucoes/${encodeURIComponent(row.id)}/iniciar`, position);
}

function useIsMounted(): () => boolean {
  // Starts as false and is set by the effect, so it also becomes true again when React's strict
  // mode runs the cleanup and the effect a second time.
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  // Returns a function rather than the value, because callers ask after an `await`, when a value
  // read during rendering would be out of date.
  return () => isMounted.current;
}
