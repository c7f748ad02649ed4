/** State of the form preview. Each answer counts as saved at once, but is neither sent nor stored. */
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import { type RunnerValidationIssue, validateRunnerAnswers } from '../../../form/filling/answerIssues';
import { draftFilesOf, draftScore, isDraftAnswered } from '../../../form/filling/draftContent';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import { weightOrDefault } from '../../../form/scores/scoring';
import type { VisibleForm } from '../../runner/state/visibleForm';

export interface PreviewState {
  /** Answers by question id. A suggested answer is included only once the user has accepted it. */
  drafts: Readonly<Record<string, AnswerDraft>>;
  /**
   * By question id, apart from the drafts. A cleared signature has no key here.
   */
  signatures: Readonly<Record<string, File>>;
  /**
   * Found by the last check that failed, less those of questions changed since. Turning the page
   * empties the list.
   */
  issues: readonly RunnerValidationIssue[];
  /**
   * May lie beyond the last page once answers hide some pages, so readers should use the clamped
   * index from the hook.
   */
  pageIndex: number;
}

/**
 * `changes` is a function so that it works on the draft as it is when the event is reduced. Two
 * additions of files in quick succession thus both survive.
 */
export type PreviewEvent =
  | { type: 'entered'; question: FormQuestion; changes: (draft: AnswerDraft) => Partial<AnswerDraft> }
  | { type: 'signed'; question: FormQuestion; image: File | null }
  | { type: 'checked'; issues: readonly RunnerValidationIssue[]; pageIndex: number }
  | { type: 'pageTurned'; pageIndex: number };

export const INITIAL_PREVIEW_STATE: PreviewState = { drafts: {}, signatures: {}, issues: [], pageIndex: 0 };

export function previewReducer(state: PreviewState, event: PreviewEvent): PreviewState {
  switch (event.type) {
    case 'entered': {
      const { id } = event.question;
      // The first entry starts from the question's empty draft, which includes a suggested answer.
      // Even empty changes therefore store that suggestion.
      const draft = state.drafts[id] ?? emptyAnswerDraft(event.question);
      const drafts = { ...state.drafts, [id]: { ...draft, ...event.changes(draft) } };
      return { ...state, drafts, issues: getIssuesOfOtherQuestions(state, id) };
    }
    case 'signed': {
      // Copies the signatures without this question's, so a null image needs no further step and
      // the old state isn't mutated.
      const { [event.question.id]: _, ...others } = state.signatures;
      const signatures = event.image ? { ...others, [event.question.id]: event.image } : others;
      return { ...state, signatures, issues: getIssuesOfOtherQuestions(state, event.question.id) };
    }
    case 'checked':
      return { ...state, issues: event.issues, pageIndex: event.pageIndex };
    case 'pageTurned':
      return { ...state, issues: [], pageIndex: event.pageIndex };
  }
}

/**
 * An issue disappears as soon as its question is changed, and isn't looked for again until the
 * next check.
 */
const getIssuesOfOtherQuestions = ({ issues }: PreviewState, questionId: string) =>
  issues.filter((issue) => issue.questionId !== questionId);

/**
 * Checks just the sections passed in, which lets the caller check one page or the whole form with
 * the same rules.
 */
export function findPreviewIssues(
  sections: readonly FormSection[],
  { rules }: VisibleForm,
  { drafts, signatures }: PreviewState,
): RunnerValidationIssue[] {
  // Sent photos and files don't exist here; the ones added are found in the drafts.
  const mediaOf = (id: string) => ({ photos: [], files: [], signature: signatures[id] });
  return validateRunnerAnswers(sections, { rules, drafts, mediaOf });
}

export function previewProgress({ sections }: VisibleForm, { drafts, signatures }: PreviewState) {
  const questions = sections.flatMap((section) => section.questions);
  const answered = questions.filter((question) => {
    // Created without the question on purpose: passing it would fill in a default value, and an
    // untouched question would count as answered.
    const draft = drafts[question.id] ?? emptyAnswerDraft();
    // Photos are counted from the files in the draft, as the media passed to the general check has
    // none.
    return question.tipo_pergunta_codigo === 'FOTO'
      ? draftFilesOf(draft, 'FOTO').length > 0
      : isDraftAnswered(question, draft, { files: [], signature: signatures[question.id] });
  });
  return { answered: answered.length, total: questions.length };
}

/** Only an estimate: includes answers to questions that a rule has hidden since, unless it has hidden their section. */
export function estimateFormScore(
  allSections: readonly FormSection[],
  { rules }: VisibleForm,
  { drafts }: PreviewState,
): number {
  let points = 0;
  for (const section of allSections) {
    if (rules.hiddenSections.has(section.id)) continue;
    for (const question of section.questions) {
      const draft = drafts[question.id];
      // Null stands for no score and adds nothing to the sum.
      const earned = draft ? draftScore(question, draft) : null;
      // 2.5 points with weights 2 and 3 add 15. A weight of 0 counts as 1, so it doesn't cancel
      // the points.
      points += (earned ?? 0) * weightOrDefault(question.peso) * weightOrDefault(section.peso);
    }
  }
  return points;
}
