/*
 * Describes the state of an open execution with the function that also describes routine rows.
 * Progress comes from the local view if it has any, otherwise from a minimal record built for a
 * local-first execution.
 */
import { describeRoutineRowState } from '../../../offline/routine/rowState';
import { getPhoneCopySyncState, isLocalFirst } from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';

/** Describes the execution's status or, for the phone's copy, how far it has been sent. */
export function describeExecutionStatus(state: RunnerState) {
  const { execution, localView, status } = state;
  const localFirstState = getPhoneCopySyncState(state);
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
  // Without progress, null is passed and only the status counts. The spread comes first, so
  // localFirstState replaces a field of that name in the progress.
  return describeRoutineRowState(status, null, progress && { ...progress, localFirstState });
}
