/** The execution was read anew while somebody fills it. What they have typed and not saved yet always stays. */
import { draftFromAnswer } from '../../../form/filling/draftValues';
import { type OpenedExecution, type RunnerAnswer, saveStrategyOf } from '../opened/openedExecution';
import { pageAfterAnswer } from './filling';
import { isFrozen, isLocal } from './runnerFacts';
import { answersByQuestion, type RunnerState, roundOf } from './runnerState';
import { draftsEqual, isEmptyDraft, isUnsaved } from './unsavedDrafts';

export function withRefreshedExecution(
  state: RunnerState,
  { execution, sections, askedAt }: OpenedExecution,
): RunnerState {
  const { execution: known, positions, finalObservation, ending } = state;
  if (execution === known && sections === state.sections) {
    return askedAt === state.askedAt ? state : { ...state, askedAt };
  }
  const isRemarkTyped = finalObservation !== (known.observacao_final ?? '');
  // the phone's own copy changes here alone: a read that took a moment knows an older one
  const isRemarkOwn = isRemarkTyped || (isLocal(state) && !isFrozen(state));
  const next: RunnerState = {
    ...state,
    execution,
    sections,
    askedAt,
    status: execution.status === known.status ? state.status : execution.status,
    ending: ending?.round === roundOf(execution) ? ending : null,
    finalObservation: isRemarkOwn ? finalObservation : (execution.observacao_final ?? ''),
    positions: {
      ...positions,
      start: positions.start ?? execution.geolocalizacao_inicio,
      startFailure: execution.geolocalizacao_inicio ? null : positions.startFailure,
      finish: execution.geolocalizacao_fim ?? positions.finish,
    },
  };
  // the phone's own copy changes through this screen alone
  return saveStrategyOf(execution) === 'server' ? withForeignAnswers(next, execution.respostas) : next;
}

/** Answers that somebody else has changed appear, except where this person is just writing. */
export function withForeignAnswers(state: RunnerState, read: readonly RunnerAnswer[]): RunnerState {
  const answers = { ...state.answers };
  const drafts = { ...state.drafts };
  const savedDrafts = { ...state.savedDrafts };
  for (const [id, answer] of Object.entries(answersByQuestion(read))) {
    const known = answers[id];
    if (!isNewer(answer, known) || state.saves.running[id]) continue;
    answers[id] = answer;
    // one that only photos hang on leaves a date that the form suggests
    if (isUnsaved(state, id) || (saysNothing(answer) && saysNothing(known))) continue;
    const draft = draftFromAnswer(answer);
    savedDrafts[id] = draft;
    // an answer of this screen that was given up for lost: what was entered after it counts, and is saved again
    if (state.saves.unheard[id]?.some((sent) => draftsEqual(sent, draft))) continue;
    drafts[id] = { ...draft, files: drafts[id]?.files ?? [] };
  }
  return { ...state, answers, drafts, savedDrafts, pageIndex: pageAfterAnswer(state, drafts) };
}

const saysNothing = (answer: RunnerAnswer | undefined) => !answer || isEmptyDraft(draftFromAnswer(answer));

/** A request that was under way while an answer was saved brings the one from before. */
function isNewer(read: RunnerAnswer, known: RunnerAnswer | undefined): boolean {
  if (!known) return true;
  const isWaiting = known._outbox_state !== undefined && known._outbox_state !== 'CONFIRMED';
  return !isWaiting && (read.updated_at ?? '') > (known.updated_at ?? '');
}
