import type { AnswerDraft } from '../../../form/filling/answerDraft';
import { type RunnerValidationIssue, validateRunnerAnswers } from '../../../form/filling/answerIssues';
import type { FormSection } from '../../../form/records/formRecords';
import type { OpenForm } from '../opened/openForm';
import type { RunnerServices } from '../opened/runnerServices';
import { listRefusedAnswers } from '../saving/saveFailures';
import { type MediaByQuestion, mediaOfQuestion } from '../state/questionMedia';
import { questionsIn } from '../state/runnerState';
import { getVisibleForm } from '../state/visibleForm';
import { saveAllUnsavedEntries } from './saveAllUnsavedEntries';

/** Marks missing and invalid answers in these sections, and scrolls to the first. Returns true if there are none. */
export function validateSections(
  { store, deps }: OpenForm,
  sections: readonly FormSection[],
  drafts: Readonly<Record<string, AnswerDraft>>,
  saved: MediaByQuestion,
): boolean {
  const { rules } = getVisibleForm(store.getState());
  const issues = validateRunnerAnswers(sections, {
    rules,
    drafts,
    mediaOf: (id) => mediaOfQuestion(saved, id),
  });
  showValidationIssues({ store, deps }, issues);
  return issues.length === 0;
}

/** Saves the answers in these sections. Refused answers are marked like missing ones. */
export async function saveSectionsAndShowRefusals(
  services: RunnerServices,
  sections: readonly FormSection[],
): Promise<void> {
  await saveAllUnsavedEntries(services, sections).catch((failure) => {
    showValidationIssues(services, listRefusedAnswers(services.store.getState()));
    throw failure;
  });
}

/** Marks these issues in the form, and scrolls to the first, even on another page. */
export function showValidationIssues(
  { store, deps }: OpenForm,
  issues: readonly RunnerValidationIssue[],
): void {
  store.dispatch({ type: 'issuesFound', issues });
  if (!issues[0]) return;
  const { questionId } = issues[0];
  const { pages } = getVisibleForm(store.getState());
  const index = pages.findIndex((sections) => questionsIn(sections).some(({ id }) => id === questionId));
  if (index >= 0) store.dispatch({ type: 'pageOpened', index });
  deps.stage.showQuestion(questionId);
}
