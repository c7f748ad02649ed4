/** Which drafts differ from what is safely stored. */
import type { AnswerDraft, DraftFile } from '../../../form/filling/answerDraft';
import { emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { RunnerState } from './runnerState';

const TYPED = ['text', 'number', 'boolean', 'optionId', 'date', 'time', 'observation'] as const;

/** One empty draft for all: hundreds of questions are compared with it at every key. */
const NOTHING = emptyAnswerDraft();

/** Whether only this screen holds the file: neither the upload queue nor the phone's store has it yet. */
export const isUnkept = (file: DraftFile) => file.localKey === undefined;

export function draftsEqual(draft: AnswerDraft, other: AnswerDraft): boolean {
  return (
    draft === other ||
    (TYPED.every((field) => draft[field] === other[field]) &&
      draft.optionIds.length === other.optionIds.length &&
      draft.optionIds.every((id, place) => id === other.optionIds[place]) &&
      draft.files.filter(isUnkept).length === other.files.filter(isUnkept).length)
  );
}

export function draftOf({ drafts }: Pick<RunnerState, 'drafts'>, question: FormQuestion): AnswerDraft {
  return drafts[question.id] ?? emptyAnswerDraft(question);
}

export function isUnsaved(
  { drafts, savedDrafts }: Pick<RunnerState, 'drafts' | 'savedDrafts'>,
  questionId: string,
): boolean {
  const draft = drafts[questionId];
  if (!draft) return false;
  return !draftsEqual(draft, savedDrafts[questionId] ?? NOTHING);
}

/** Leaves out photos and files, which are kept on a road of their own. */
export function isTypedUnsaved(
  { drafts, savedDrafts }: Pick<RunnerState, 'drafts' | 'savedDrafts'>,
  questionId: string,
): boolean {
  const draft = drafts[questionId];
  if (!draft) return false;
  return isUnsaved({ drafts: { [questionId]: { ...draft, files: [] } }, savedDrafts }, questionId);
}

export const isAnyUnsaved = (state: Pick<RunnerState, 'drafts' | 'savedDrafts'>) =>
  Object.keys(state.drafts).some((id) => isUnsaved(state, id));

export function unsavedQuestions(state: Pick<RunnerState, 'drafts' | 'savedDrafts'>): Set<string> {
  return new Set(Object.keys(state.drafts).filter((id) => isUnsaved(state, id)));
}

/** What somebody has entered. A date that a form suggests only becomes an answer when it is saved. */
export function enteredDrafts(
  state: Pick<RunnerState, 'drafts' | 'savedDrafts' | 'answers'>,
): RunnerState['drafts'] {
  const entered = Object.entries(state.drafts).map(([id, draft]) => {
    const isEntered = state.answers[id] !== undefined || isUnsaved(state, id);
    return [id, isEntered ? draft : { ...emptyAnswerDraft(), files: draft.files }];
  });
  return Object.fromEntries(entered);
}
