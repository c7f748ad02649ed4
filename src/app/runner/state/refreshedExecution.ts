/** Merges a reloaded execution into the state. Unsaved entries always stay. */
import { draftFromAnswer } from '../../../form/filling/draftValues';
import { type OpenedExecution, type RunnerAnswer, saveStrategyOf } from '../opened/openedExecution';
import { hasFillingEnded, isSavedOnPhone } from './runnerFacts';
import { answersByQuestion, correctionRoundIdOf, type RunnerState } from './runnerState';
import { draftsEqual, isDraftUnsaved, isEmptyDraft } from './unsavedDrafts';
import { pageIndexAfterAnswer } from './visibleForm';

export function withRefreshedExecution(
  state: RunnerState,
  { execution, sections, askedAt }: OpenedExecution,
): RunnerState {
  const { execution: known, positions, finalObservation, ending } = state;
  if (execution === known && sections === state.sections) {
    return askedAt === state.askedAt ? state : { ...state, askedAt };
  }
  const isRemarkTyped = finalObservation !== (known.observacao_final ?? '');
  // the phone's copy is changed only by this form, so its final observation is never newer than the one in the form
  const isRemarkOwn = isRemarkTyped || (isSavedOnPhone(state) && !hasFillingEnded(state));
  const next: RunnerState = {
    ...state,
    execution,
    sections,
    askedAt,
    status: execution.status === known.status ? state.status : execution.status,
    ending: ending?.round === correctionRoundIdOf(execution) ? ending : null,
    finalObservation: isRemarkOwn ? finalObservation : (execution.observacao_final ?? ''),
    positions: {
      ...positions,
      start: positions.start ?? execution.geolocalizacao_inicio,
      startFailure: execution.geolocalizacao_inicio ? null : positions.startFailure,
      finish: execution.geolocalizacao_fim ?? positions.finish,
    },
  };
  // only this form changes answers on the phone, so the loaded ones are never newer
  return saveStrategyOf(execution) === 'server' ? withNewerAnswers(next, execution.respostas) : next;
}

/** Takes over answers that were changed elsewhere, except where the worker has unsaved input. */
export function withNewerAnswers(state: RunnerState, read: readonly RunnerAnswer[]): RunnerState {
  const answers = { ...state.answers };
  const drafts = { ...state.drafts };
  const savedDrafts = { ...state.savedDrafts };
  for (const [id, answer] of Object.entries(answersByQuestion(read))) {
    const known = answers[id];
    if (!isNewerAnswer(answer, known) || state.saves.running[id]) continue;
    answers[id] = answer;
    // an answer that only has photos must not clear the date that the form suggests
    if (isDraftUnsaved(state, id) || (isEmptyAnswer(answer) && isEmptyAnswer(known))) continue;
    const draft = draftFromAnswer(answer);
    savedDrafts[id] = draft;
    // the server has an earlier draft, whose response was lost: the newer draft stays, and is saved again
    if (state.saves.sentWithoutResponse[id]?.some((sent) => draftsEqual(sent, draft))) continue;
    drafts[id] = { ...draft, files: drafts[id]?.files ?? [] };
  }
  return { ...state, answers, drafts, savedDrafts, pageIndex: pageIndexAfterAnswer(state, drafts) };
}

const isEmptyAnswer = (answer: RunnerAnswer | undefined) => !answer || isEmptyDraft(draftFromAnswer(answer));

/**
 * Whether a loaded answer is newer than the known one. A request that started before a save may return an older answer.
 */
function isNewerAnswer(read: RunnerAnswer, known: RunnerAnswer | undefined): boolean {
  if (!known) return true;
  const isWaiting = known._outbox_state !== undefined && known._outbox_state !== 'CONFIRMED';
  return !isWaiting && (read.updated_at ?? '') > (known.updated_at ?? '');
}
