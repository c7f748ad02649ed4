/*
 * Adds up what blocks the finish from two sources: the issues that validation finds in the visible
 * sections, and the questions with conflicting answers. Validation is the costly part, so it is
 * memoised and takes deferred drafts.
 */
import { useDeferredValue, useMemo } from 'react';
import { validateRunnerAnswers } from '../../../../form/filling/answerIssues';
import { listQuestionsWithConflictingAnswers } from '../../finishing/getFinishBlockedReason';
import { mediaOfQuestion } from '../../state/questionMedia';
import { draftsWithoutSuggestedDates } from '../../state/unsavedDrafts';
import { useSavedMediaByQuestion } from '../page/useSavedMediaByQuestion';
import { useRunnerState } from '../runnerContext';
import { useVisibleForm } from '../useVisibleForm';

/**
 * Number of mistakes, missing answers and undecided conflicts that block the finish. Deferred, so that it doesn't slow
 * down typing.
 */
export function useValidationIssueCount(): number {
  const { sections, rules } = useVisibleForm();
  const saved = useSavedMediaByQuestion();
  // While typing, React can first render with the old drafts, for which the memo below returns its
  // last count, and validate the new ones in a later render.
  const drafts = useDeferredValue(useRunnerState((state) => state.drafts));
  const answers = useRunnerState((state) => state.answers);
  const savedDrafts = useRunnerState((state) => state.savedDrafts);
  // Selects the length, as a list built anew at each call would count as a change every time.
  const conflictCount = useRunnerState((state) => listQuestionsWithConflictingAnswers(state).length);
  const issueCount = useMemo(() => {
    const entered = draftsWithoutSuggestedDates({ drafts, answers, savedDrafts });
    const issues = validateRunnerAnswers(sections, {
      rules,
      drafts: entered,
      mediaOf: (questionId) => mediaOfQuestion(saved, questionId),
    });
    return issues.length;
  }, [sections, rules, drafts, answers, savedDrafts, saved]);
  // A question found by both is counted twice.
  return issueCount + conflictCount;
}
