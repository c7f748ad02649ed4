/**
 * Collects unsaved entries for recovery, and restores them when the form is opened again. If another user has answered
 * meanwhile, their answer stays, and the worker sees both.
 */
import { formatAnswer } from '../../../form/answerTexts';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import { buildAnswerPayload, draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { RunnerAnswer } from '../opened/openedExecution';
import { isLocal } from './runnerFacts';
import { FINAL_OBSERVATION, questionsIn, type RunnerState, roundOf, type WishedEnding } from './runnerState';
import { draftOf, draftsEqual, isTypedUnsaved, isUnkept } from './unsavedDrafts';

interface Entry {
  typed: AnswerDraft;
  /** Texts of the answers that this entry replaces: see `listOwnAnswerTexts`. */
  builtOn: string[];
}

export interface UnstoredWork {
  /** By question id; the final observation is under `FINAL_OBSERVATION`. */
  entries: Record<string, Entry>;
  ending: WishedEnding | null;
}

/** Formats a draft for display and comparison, as the server and the form write the same answer differently. */
export function draftInWords(question: FormQuestion, draft: AnswerDraft): string {
  const value = formatAnswer(question, buildAnswerPayload(question, draft)) ?? draft.number.trim();
  const remark = draft.observation.trim();
  return [value, remark && `Observação: ${remark}`].filter(Boolean).join('\n');
}

/**
 * Texts of the stored answer, and of drafts that this device may have sent since. The empty text is included: if a
 * photo was uploaded for a question with a suggested date, the server has an empty answer.
 */
export function ownWords({ savedDrafts, saves }: RunnerState, question: FormQuestion): string[] {
  const sent = [saves.sending[question.id] ?? [], saves.unheard[question.id] ?? []].flat();
  const stored = draftOf({ drafts: savedDrafts }, question);
  return ['', ...[stored, ...sent].map((draft) => draftInWords(question, draft))];
}

const remarkDraft = (text: string): AnswerDraft => ({ ...emptyAnswerDraft(), text });

/** Blanks around the text don't count. */
export const isRemarkUnstored = ({ execution, finalObservation }: RunnerState): boolean =>
  finalObservation.trim() !== (execution.observacao_final ?? '').trim();

export function unstoredWork(state: RunnerState): UnstoredWork {
  const { sections, rivals, execution, finalObservation, ending } = state;
  const entries: UnstoredWork['entries'] = {};
  // without `builtOn`, the worker is asked to choose again, whichever answer the server has by then
  for (const [key, typed] of Object.entries(rivals)) entries[key] = { typed, builtOn: [] };
  for (const question of questionsIn(sections)) {
    const { id } = question;
    if (!isTypedUnsaved(state, id)) continue;
    entries[id] = { typed: { ...draftOf(state, question), files: [] }, builtOn: ownWords(state, question) };
  }
  if (isRemarkUnstored(state)) {
    const builtOn = [execution.observacao_final ?? ''];
    entries[FINAL_OBSERVATION] = { typed: remarkDraft(finalObservation), builtOn };
  }
  return { entries, ending };
}

/** Returns the keys of saves that would be lost if the app ended now. A photo counts for its question. */
export function entriesAtRisk(state: RunnerState): string[] {
  if (state.canRemember) return [];
  const files = Object.keys(state.drafts).filter((id) => state.drafts[id]?.files.some(isUnkept));
  return [
    ...new Set([...Object.keys(unstoredWork(state).entries), ...state.saves.failures.keys(), ...files]),
  ];
}

export function withUnstoredWork(state: RunnerState, { entries, ending }: UnstoredWork): RunnerState {
  const drafts = { ...state.drafts };
  const rivals = { ...state.rivals };
  for (const question of questionsIn(state.sections)) {
    const { id } = question;
    const entry = entries[id];
    const present = draftOf(state, question);
    // text that was typed during the read is newer
    if (!entry || isTypedUnsaved(state, id) || draftsEqual(entry.typed, { ...present, files: [] })) continue;
    const words = draftInWords(question, present);
    if (entry.builtOn.includes(words)) drafts[id] = { ...entry.typed, files: present.files };
    else if (draftInWords(question, entry.typed) !== words) rivals[id] = entry.typed;
  }
  const remark = state.execution.observacao_final ?? '';
  const { typed, builtOn = [] } = entries[FINAL_OBSERVATION] ?? {};
  const isTaken = typed !== undefined && state.finalObservation === remark;
  // the phone may have stored only the beginning of the text
  const isOwn = isLocal(state) || builtOn.includes(remark);
  if (isTaken && !isOwn && typed.text !== remark) rivals[FINAL_OBSERVATION] = typed;
  const isOfThisRound = ending && (ending.round ?? null) === roundOf(state.execution);
  return {
    ...state,
    drafts,
    rivals,
    finalObservation: isTaken && isOwn ? typed.text : state.finalObservation,
    ending: state.ending ?? (isOfThisRound ? { ...ending, isOffered: true } : null),
  };
}

export function withRival(state: RunnerState, answer: RunnerAnswer): RunnerState {
  const { pergunta_id: id } = answer;
  const { files, ...typed } = state.drafts[id] ?? emptyAnswerDraft();
  const draft = draftFromAnswer(answer);
  return {
    ...state,
    answers: { ...state.answers, [id]: answer },
    savedDrafts: { ...state.savedDrafts, [id]: draft },
    drafts: { ...state.drafts, [id]: { ...draft, files } },
    rivals: { ...state.rivals, [id]: { ...typed, files: [] } },
  };
}

/** Resolves a conflict: with `isTaken` by the worker's own entry, otherwise by the other answer. */
export function withRivalSettled(state: RunnerState, key: string, isTaken: boolean): RunnerState {
  const { [key]: typed, ...rivals } = state.rivals;
  if (!typed || !isTaken) return { ...state, rivals };
  if (key === FINAL_OBSERVATION) return { ...state, rivals, finalObservation: typed.text };
  const drafts = { ...state.drafts, [key]: { ...typed, files: state.drafts[key]?.files ?? [] } };
  return { ...state, rivals, drafts };
}
