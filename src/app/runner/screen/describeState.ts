/*
 * Puts the runner's state into the form that describeRoutineRowState expects, so that the form and
 * a routine row are described by the same rules.
 */
import { describeRoutineRowState } from '../../../offline/routine/rowState';
import { isLocalFirst, localFirstStateOf } from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';

/** Where the phone's own copy stands, in words; any other execution by its status. */
export function describeState(state: RunnerState) {
  const { execution, localView, status } = state;
  // Also decides on the fallback below: without a value here, a local-first execution that has no
  // progress in its local view is described by its status alone.
  const localFirstState = localFirstStateOf(state);
  const progress =
    localView?.progress ??
    (isLocalFirst(state) && localFirstState
      ? {
          started: execution._localfirst_started === true,
          confirmedStart: false,
          pendingAnswers: false,
          conflict: false,
        }
      : null);
  return describeRoutineRowState(status, null, progress && { ...progress, localFirstState });
}
