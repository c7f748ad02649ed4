/*
 * Connects the update gate, the native plugin and the update procedure to the state of the prompt.
 * A request is only recorded as `requested`; an effect starts the run as soon as the page allows
 * it. From then on, stages, download progress and the outcome reach the state as dispatched
 * actions.
 */
import { useEffect, useEffectEvent, useReducer } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { downloadAppUpdate, TovalinUpdate } from '../../../native/applicationUpdates';
import { useProtectedExitCoordinator } from '../exit/ProtectedExit';
import { isExecutionRunnerRoute } from '../layout/useProtectedNavigation';
import { readUpdateReadiness, syncBeforeUpdate } from './phoneReadiness';
import { subscribeUpdateBlocked } from './updateGate';
import { runAppUpdate } from './updateProcedure';
import { appUpdateReducer, INITIAL_UPDATE_STATE } from './updateState';

/** No update may start in the runner, where an execution is being filled. */
const isAppUpdateAllowedOnPage = (path: string) => !isExecutionRunnerRoute(path);

export function useAppUpdate() {
  const [state, dispatch] = useReducer(appUpdateReducer, INITIAL_UPDATE_STATE);
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const { requestProtectedExit } = useProtectedExitCoordinator();
  const canUpdateHere = isAppUpdateAllowedOnPage(pathname);

  useEffect(() => {
    const unsubscribe = subscribeUpdateBlocked(() => dispatch({ type: 'taskRefused' }));
    const progress = TovalinUpdate.addListener('progress', ({ percent }) =>
      dispatch({ type: 'packageProgressed', percent }),
    );
    // `addListener` returns a promise, so the progress listener can be removed only once that has
    // resolved, even if the component is gone by then.
    return () => {
      unsubscribe();
      void progress.then((listener) => listener.remove());
    };
  }, []);

  const update = useEffectEvent(async () => {
    // Must come first: it moves `run` on from `requested`, so the effect below doesn't start a
    // second update when it runs again.
    dispatch({ type: 'runStarted' });
    try {
      await runAppUpdate({
        stage: (stage) => dispatch({ type: 'stageReached', stage }),
        read: readUpdateReadiness,
        sync: syncBeforeUpdate,
        download: downloadAppUpdate,
        async install() {
          // Dispatched within the install step, so a rejected installation skips it and ends as
          // `runFailed` at the stage `installing`.
          const { permissionRequired } = await TovalinUpdate.install();
          dispatch({ type: 'installerOpened', permissionRequired });
        },
      });
    } catch (failure) {
      // the user reads a message about the stage; the exact error is only logged
      console.warn(failure);
      dispatch({ type: 'runFailed' });
    }
  });
  // Waits for both conditions, as the request may be recorded before the new path has been
  // rendered. `update` is an effect event and therefore isn't a dependency.
  useEffect(() => {
    if (state.run === 'requested' && canUpdateHere) void update();
  }, [state.run, canUpdateHere]);

  // Leaves the runner before it records the request. Nothing is dispatched until the exit
  // coordinator calls the function it is given.
  function requestUpdate() {
    requestProtectedExit(async () => {
      if (!canUpdateHere) await navigate('/minha-rotina');
      dispatch({ type: 'updateRequested' });
    });
  }

  return { state, dispatch, isPlace: canUpdateHere, requestUpdate };
}
