/**
 * Collects unsaved entries for recovery, and restores them when the form is opened again. If another user has answered
 * meanwhile, their answer stays, and the worker sees both.
 */
import { formatAnswer } from '../../../form/answerTexts';
import { type AnswerDraft, INCOMPLETE } from '../../../form/filling/answerDraft';
import { buildAnswerPayload, draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { RunnerAnswer } from '../opened/openedExecution';
import { isSavedOnPhone } from './runnerFacts';
import {
  correctionRoundIdOf,
  FINAL_OBSERVATION,
  type PendingEndRequest,
  questionsIn,
  type RunnerState,
} from './runnerState';
import { draftOf, draftsEqual, hasUnsavedInput, isUnsavedFile } from './unsavedDrafts';

interface UnsavedEntry {
  typed: AnswerDraft;
  /** Texts of the answers that this entry replaces: see `listStoredAndSentAnswerTexts`. */
  builtOn: string[];
}

export interface UnsavedEntries {
  /** By question id; the final observation is under `FINAL_OBSERVATION`. */
  entries: Record<string, UnsavedEntry>;
  ending: PendingEndRequest | null;
}

/** Formats a draft for display and comparison, as the server and the form write the same answer differently. */
export function formatDraft(question: FormQuestion, draft: AnswerDraft): string {
  const value = formatAnswer(question, buildAnswerPayload(question, draft)) ?? draft.number.trim();
  const remark = draft.observation.trim();
  return [value, remark && `Observação: ${remark}`].filter(Boolean).join('\n');
}

/**
 * Returns the texts of the stored answer, and of drafts that this device may have sent since. Includes the empty text,
 * as uploading a photo may create an empty answer on the server.
 */
export function listStoredAndSentAnswerTexts(
  { savedDrafts, saves }: RunnerState,
  question: FormQuestion,
): string[] {
  const sent = [saves.sending[question.id] ?? [], saves.sentWithoutResponse[question.id] ?? []].flat();
  const stored = draftOf({ drafts: savedDrafts }, question);
  return ['', ...[stored, ...sent].map((draft) => formatDraft(question, draft))];
}

const createFinalObservationDraft = (text: string): AnswerDraft => ({ ...emptyAnswerDraft(), text });

/** Ignores spaces around the text. */
export const isFinalObservationUnsaved = ({ execution, finalObservation }: RunnerState): boolean =>
  finalObservation.trim() !== (execution.observacao_final ?? '').trim();

export function collectUnsavedEntries(state: RunnerState): UnsavedEntries {
  const { sections, conflictingDrafts, execution, finalObservation, ending } = state;
  const entries: UnsavedEntries['entries'] = {};
  // with an empty `builtOn`, the worker is asked again which answer to keep, whatever the server has by then
  for (const [key, typed] of Object.entries(conflictingDrafts)) entries[key] = { typed, builtOn: [] };
  for (const question of questionsIn(sections)) {
    const { id } = question;
    if (!hasUnsavedInput(state, id)) continue;
    entries[id] = {
      typed: { ...draftOf(state, question), files: [] },
      builtOn: listStoredAndSentAnswerTexts(state, question),
    };
  }
  if (isFinalObservationUnsaved(state)) {
    const builtOn = [execution.observacao_final ?? ''];
    entries[FINAL_OBSERVATION] = { typed: createFinalObservationDraft(finalObservation), builtOn };
  }
  return { entries, ending };
}

/**
 * Returns the keys of entries that would be lost if the app ended now. For an unsaved photo, this is its question's id.
 */
export function listEntriesLostIfAppEnds(state: RunnerState): string[] {
  if (state.canRecover) return [];
  const files = Object.keys(state.drafts).filter((id) => state.drafts[id]?.files.some(isUnsavedFile));
  return [
    ...new Set([
      ...Object.keys(collectUnsavedEntries(state).entries),
      ...state.saves.failures.keys(),
      ...files,
    ]),
  ];
}

/** Half a date or time can't be restored: the field would look empty, and save that when it is left. */
const replaceIncompleteInput = (typed: AnswerDraft, { date, time }: AnswerDraft): AnswerDraft =>
  [typed.date, typed.time].includes(INCOMPLETE) ? { ...typed, date, time } : typed;

export function withRestoredEntries(state: RunnerState, { entries, ending }: UnsavedEntries): RunnerState {
  const drafts = { ...state.drafts };
  const conflictingDrafts = { ...state.conflictingDrafts };
  for (const question of questionsIn(state.sections)) {
    const { id } = question;
    const entry = entries[id];
    // keeps text that was typed while the stored entries were read
    if (!entry || hasUnsavedInput(state, id)) continue;
    const present = draftOf(state, question);
    const typed = replaceIncompleteInput(entry.typed, present);
    if (draftsEqual(typed, { ...present, files: [] })) continue;
    const words = formatDraft(question, present);
    if (entry.builtOn.includes(words)) drafts[id] = { ...typed, files: present.files };
    else if (formatDraft(question, typed) !== words) conflictingDrafts[id] = typed;
  }
  const remark = state.execution.observacao_final ?? '';
  const { typed, builtOn = [] } = entries[FINAL_OBSERVATION] ?? {};
  const isTaken = typed !== undefined && state.finalObservation === remark;
  // on the phone, the stored text is always the worker's own, perhaps an older version
  const isOwn = isSavedOnPhone(state) || builtOn.includes(remark);
  if (isTaken && !isOwn && typed.text !== remark) conflictingDrafts[FINAL_OBSERVATION] = typed;
  const isOfThisRound = ending && (ending.round ?? null) === correctionRoundIdOf(state.execution);
  return {
    ...state,
    drafts,
    conflictingDrafts,
    finalObservation: isTaken && isOwn ? typed.text : state.finalObservation,
    ending: state.ending ?? (isOfThisRound ? { ...ending, isOffered: true } : null),
  };
}

export function withAnswerConflict(state: RunnerState, answer: RunnerAnswer): RunnerState {
  const { pergunta_id: id } = answer;
  const { files, ...typed } = state.drafts[id] ?? emptyAnswerDraft();
  const draft = draftFromAnswer(answer);
  return {
    ...state,
    answers: { ...state.answers, [id]: answer },
    savedDrafts: { ...state.savedDrafts, [id]: draft },
    drafts: { ...state.drafts, [id]: { ...draft, files } },
    conflictingDrafts: { ...state.conflictingDrafts, [id]: { ...typed, files: [] } },
  };
}

/** Resolves a conflict, with `isTaken` by the worker's own entry, otherwise by the other user's answer. */
export function withResolvedConflict(state: RunnerState, key: string, isTaken: boolean): RunnerState {
  const { [key]: typed, ...conflictingDrafts } = state.conflictingDrafts;
  if (!typed || !isTaken) return { ...state, conflictingDrafts };
  if (key === FINAL_OBSERVATION) return { ...state, conflictingDrafts, finalObservation: typed.text };
  const drafts = { ...state.drafts, [key]: { ...typed, files: state.drafts[key]?.files ?? [] } };
  return { ...state, conflictingDrafts, drafts };
}
