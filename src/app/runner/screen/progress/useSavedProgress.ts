import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { isSavedOnPhone } from '../../state/runnerFacts';
import { useRunnerState } from '../runnerContext';

/** How much of the form is saved: on this phone if it stores the execution, otherwise on the server. */
export function useSavedProgress({ byQuestion, total, confirmed, percent }: RunnerProgress) {
  const isKeptHere = useRunnerState(isSavedOnPhone);
  const stored = Object.values(byQuestion).filter((question) => question.stored && !question.unsaved).length;
  if (!isKeptHere) return { count: confirmed, total, percent };
  return { count: stored, total, percent: total === 0 ? 0 : Math.round((stored / total) * 100) };
}
