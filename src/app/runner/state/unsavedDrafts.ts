/** Finds the drafts that differ from what is stored. */
import type { AnswerDraft, DraftFile } from '../../../form/filling/answerDraft';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/records/formRecords';
import { questionsIn, type RunnerState } from './runnerState';
import { listHiddenQuestions } from './visibleForm';

type Comparison<Value> = (one: Value, other: Value) => boolean;

const isEqual: Comparison<string> = (one, other) => one === other;

/** Typed so that a new field of `AnswerDraft` doesn't compile without a comparison. */
const FIELD_COMPARISONS: { [Field in keyof AnswerDraft]: Comparison<AnswerDraft[Field]> } = {
  text: isEqual,
  number: isEqual,
  boolean: isEqual,
  optionId: isEqual,
  optionIds: (ids, others) => ids.length === others.length && ids.every((id, place) => id === others[place]),
  date: isEqual,
  time: isEqual,
  observation: isEqual,
  files: (files, others) => files.filter(isUnsavedFile).length === others.filter(isUnsavedFile).length,
};

const FIELDS = Object.keys(FIELD_COMPARISONS) as (keyof AnswerDraft)[];

/** Shared empty draft, as hundreds of questions are compared with it on each keystroke. */
const EMPTY_DRAFT = emptyAnswerDraft();

/** Whether neither the upload queue nor the phone's store has the file yet. */
export const isUnsavedFile = (file: DraftFile) => file.localKey === undefined;

/** Unless `isLeaving`, ignores hidden questions, as the worker can't see their files to remove them. */
export function listUnsavedFiles(
  state: Pick<RunnerState, 'sections' | 'drafts'>,
  { isLeaving }: { isLeaving: boolean } = { isLeaving: true },
): (DraftFile & { questionId: string })[] {
  const hidden = listHiddenQuestions(state);
  const asked = questionsIn(state.sections).filter((question) => !hidden.includes(question));
  const ids = isLeaving ? Object.keys(state.drafts) : asked.map(({ id }) => id);
  return ids.flatMap((questionId) =>
    (state.drafts[questionId]?.files ?? []).filter(isUnsavedFile).map((file) => ({ ...file, questionId })),
  );
}

export function draftsEqual(draft: AnswerDraft, other: AnswerDraft): boolean {
  const isFieldSame = <Field extends keyof AnswerDraft>(field: Field) =>
    draft[field] === other[field] || FIELD_COMPARISONS[field](draft[field], other[field]);
  return draft === other || FIELDS.every(isFieldSame);
}

/** Whether nothing was entered; spaces don't count. */
export function isEmptyDraft(draft: AnswerDraft): boolean {
  const values: AnswerDraft[keyof AnswerDraft][] = Object.values(draft);
  return values.every((value) => (typeof value === 'string' ? value.trim() : value).length === 0);
}

export function draftOf({ drafts }: Pick<RunnerState, 'drafts'>, question: FormQuestion): AnswerDraft {
  return drafts[question.id] ?? emptyAnswerDraft(question);
}

export function isDraftUnsaved(
  { drafts, savedDrafts }: Pick<RunnerState, 'drafts' | 'savedDrafts'>,
  questionId: string,
): boolean {
  const draft = drafts[questionId];
  if (!draft) return false;
  return !draftsEqual(draft, savedDrafts[questionId] ?? EMPTY_DRAFT);
}

/** Whether text or choices are unsaved. Photos and files don't count, as they are saved separately. */
export function hasUnsavedInput(
  { drafts, savedDrafts }: Pick<RunnerState, 'drafts' | 'savedDrafts'>,
  questionId: string,
): boolean {
  const draft = drafts[questionId];
  if (!draft) return false;
  return isDraftUnsaved({ drafts: { [questionId]: { ...draft, files: [] } }, savedDrafts }, questionId);
}

export const hasUnsavedDrafts = (state: Pick<RunnerState, 'drafts' | 'savedDrafts'>) =>
  Object.keys(state.drafts).some((id) => isDraftUnsaved(state, id));

export function getUnsavedQuestionIds(state: Pick<RunnerState, 'drafts' | 'savedDrafts'>): Set<string> {
  return new Set(Object.keys(state.drafts).filter((id) => isDraftUnsaved(state, id)));
}

/** Clears dates that the form only suggests, as they aren't answers until they are saved. */
export function draftsWithoutSuggestedDates(
  state: Pick<RunnerState, 'drafts' | 'savedDrafts' | 'answers'>,
): RunnerState['drafts'] {
  const entered = Object.entries(state.drafts).map(([id, draft]) => {
    const isSuggested = draft.date && !state.answers[id]?.valor_data && !hasUnsavedInput(state, id);
    return [id, isSuggested ? { ...draft, date: '' } : draft];
  });
  return Object.fromEntries(entered);
}
