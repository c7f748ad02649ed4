/*
 * Collects the visible form, answers, operations, queue and saved media from their hooks and hands
 * them to `computeRunnerProgress`. The result is memoised, so it stays the same object until one
 * of these inputs changes.
 */
import { useMemo } from 'react';
import { computeRunnerProgress, type RunnerProgress } from '../../../form/filling/runnerProgress';
import { mediaOfQuestion } from '../state/questionMedia';
import { getUnsavedQuestionIds } from '../state/unsavedDrafts';
import { useSavedMediaByQuestion } from './page/useSavedMediaByQuestion';
import { useRunnerState } from './runnerContext';
import { useVisibleForm } from './useVisibleForm';

/** Counts answered, saved and confirmed questions. In each field, only the first typed letter causes an update. */
export function useFormProgress(): RunnerProgress {
  const filling = useVisibleForm();
  const saved = useSavedMediaByQuestion();
  const answers = useRunnerState((state) => state.answers);
  const operations = useRunnerState((state) => state.operations);
  const verified = useRunnerState((state) => state.operationsLoaded);
  const queued = useRunnerState((state) => state.queued);
  // Joined into a string, as `useSyncExternalStore` compares by identity and a new Set at each
  // call would look like a change without end. The ids 'a' and 'b' become 'a,b', which is split
  // again below, so no id may contain a comma.
  const unsaved = useRunnerState((state) => [...getUnsavedQuestionIds(state)].join());
  return useMemo(
    () =>
      computeRunnerProgress(filling.sections, {
        answers,
        operations,
        unsaved: new Set(unsaved.split(',')),
        mediaOf: (questionId) => mediaOfQuestion(saved, questionId),
        queued: new Set(queued.map(({ question }) => question)),
        verified,
      }),
    [filling, answers, operations, unsaved, saved, queued, verified],
  );
}
