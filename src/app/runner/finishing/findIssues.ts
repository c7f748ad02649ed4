/*
 * Validates drafts against the form's rules, hands the issues to the store and takes the worker to
 * the first one. `showIssue` also works alone, for a question that is already known.
 */
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import { validateRunnerAnswers } from '../../../form/filling/answerIssues';
import type { FormSection } from '../../../form/formRecords';
import { fillingOf } from '../session/filling';
import { type MediaByQuestion, mediaOf } from '../session/questionMedia';
import type { RunnerHands } from '../session/runnerHands';
import { questionsIn } from '../session/runnerState';

/** Shows what is still missing in these sections, and leads to the first of it. Answers whether nothing is. */
export function areComplete(
  { store, world }: Pick<RunnerHands, 'store' | 'world'>,
  sections: readonly FormSection[],
  drafts: Readonly<Record<string, AnswerDraft>>,
  saved: MediaByQuestion,
): boolean {
  const { rules } = fillingOf(store.read());
  const issues = validateRunnerAnswers(sections, { rules, drafts, mediaOf: (id) => mediaOf(saved, id) });
  // Sent even if the list is empty, so that the store also learns that nothing is missing.
  store.tell({ type: 'issuesFound', issues });
  if (issues[0]) showIssue({ store, world }, issues[0].questionId);
  return issues.length === 0;
}

/** Also when it stands on another page. */
export function showIssue({ store, world }: Pick<RunnerHands, 'store' | 'world'>, questionId: string): void {
  const { pages } = fillingOf(store.read());
  // The index is -1 if no page contains the question. The open page then stays, as page -1 doesn't
  // exist. Otherwise the page opens before the question is shown.
  const index = pages.findIndex((sections) => questionsIn(sections).some(({ id }) => id === questionId));
  if (index >= 0) store.tell({ type: 'pageOpened', index });
  world.stage.showQuestion(questionId);
}
