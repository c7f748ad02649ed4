/*
 * Feeds the runner's state and the saved media to `computeRunnerProgress` and keeps the result
 * until one of its inputs changes. Each part of the state is selected on its own, so a change to
 * another part doesn't cause a new count.
 */
import { useDeferredValue, useMemo } from 'react';
import { computeRunnerProgress, type RunnerProgress } from '../../../form/filling/runnerProgress';
import { mediaOf } from '../session/questionMedia';
import { unsavedQuestions } from '../session/unsavedDrafts';
import { useRunnerState } from './runnerContext';
import { useFilling } from './useFilling';
import { useSavedMedia } from './useSavedMedia';

/** How far the form is filled; a moment behind what is typed. */
export function useRunnerProgress(): RunnerProgress {
  const filling = useFilling();
  const saved = useSavedMedia();
  const answers = useRunnerState((state) => state.answers);
  const operations = useRunnerState((state) => state.operations);
  const verified = useRunnerState((state) => state.operationsLoaded);
  const queued = useRunnerState((state) => state.queued);
  const savedDrafts = useRunnerState((state) => state.savedDrafts);
  // A key press first renders with the old drafts, for which the memo below still holds; the count
  // follows in a later render that React can interrupt.
  const drafts = useDeferredValue(useRunnerState((state) => state.drafts));
  return useMemo(
    () =>
      computeRunnerProgress(filling.sections, {
        hiddenQuestions: filling.rules.hiddenQuestions,
        answers,
        operations,
        unsaved: unsavedQuestions({ drafts, savedDrafts }),
        mediaOf: (questionId) => mediaOf(saved, questionId),
        queued: new Set(queued.map(({ question }) => question)),
        verified,
      }),
    [filling, answers, operations, drafts, savedDrafts, saved, queued, verified],
  );
}
