import { useMemo } from 'react';
import { validateRunnerAnswers } from '../../../../form/filling/answerIssues';
import { mediaOf } from '../../session/questionMedia';
import { useFilling } from '../useFilling';
import { useSavedMedia } from '../useSavedMedia';
import { useSettledDrafts } from '../useSettledDrafts';

/** How many questions would still keep the execution from being finished; a moment behind what is typed. */
export function useIssueCount(): number {
  const { sections, rules } = useFilling();
  const saved = useSavedMedia();
  const drafts = useSettledDrafts();
  return useMemo(
    () =>
      validateRunnerAnswers(sections, { rules, drafts, mediaOf: (questionId) => mediaOf(saved, questionId) })
        .length,
    [sections, rules, drafts, saved],
  );
}
