/** Lays over the answers what the outbox knows better. */
import { draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import { localAnswerId } from '../../../form/filling/localAnswerIds';
import { latestQuestionOperation } from '../../../form/filling/questionOperations';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { RunnerAnswer } from '../opened/openedExecution';
import { questionsIn, type RunnerState } from './runnerState';
import { isUnsaved } from './unsavedDrafts';
import { draftInWords } from './unstoredWork';

/** When the execution is opened: what still waits to be sent is what the worker last entered. */
export function withPendingOperations(
  state: RunnerState,
  operations: readonly OfflineAnswerOperation[],
): RunnerState {
  const answers = { ...state.answers };
  const drafts = { ...state.drafts };
  const savedDrafts = { ...state.savedDrafts };
  const rivals = { ...state.rivals };
  for (const operation of operations) {
    const { question_id: id, state: stage, updated_at } = operation;
    // the server may have been asked for the execution a moment before this one arrived there
    const isKnown = stage === 'CONFIRMED' && !(state.askedAt && updated_at > state.askedAt);
    if (isKnown || !drafts[id]) continue;
    if (isOverruled(operation) && state.askedAt && state.answers[id]) {
      rivals[id] = { ...emptyAnswerDraft(), ...draftFromAnswer(operation.next_draft ?? operation.payload) };
      continue;
    }
    const answer: RunnerAnswer = {
      ...answers[id],
      ...(operation.next_draft ?? operation.payload),
      ...takenAt(operation),
      id: operation.response_id ?? localAnswerId(id),
      pergunta_id: id,
      _outbox_state: stage,
    };
    answers[id] = answer;
    // what was typed while the outbox was read is newer than what it holds
    if (!isUnsaved(state, id)) drafts[id] = { ...draftFromAnswer(answer), files: drafts[id].files };
    savedDrafts[id] = { ...emptyAnswerDraft(), ...draftFromAnswer(answer), files: [] };
  }
  return { ...state, answers, drafts, savedDrafts, rivals };
}

/** While the screen is open: the server has confirmed answers. What stands in the fields stays as it is. */
export function withConfirmedOperations(
  state: RunnerState,
  operations: readonly OfflineAnswerOperation[],
): RunnerState {
  const answers = { ...state.answers };
  for (const id of new Set(operations.map(({ question_id }) => question_id))) {
    const operation = latestQuestionOperation(operations, id);
    const receipt = operation?.offline_receipt;
    if (operation?.state !== 'CONFIRMED' || !receipt) continue;
    answers[id] = {
      ...answers[id],
      id: receipt.response_id,
      ...operation.payload,
      ...takenAt(operation),
      pergunta_id: id,
      _outbox_state: operation.state,
    };
  }
  return { ...state, answers };
}

/** The phone's clock may be wrong: by it, what somebody else answers next could seem to be older. */
const takenAt = ({ taken_at }: OfflineAnswerOperation) => taken_at && { updated_at: taken_at };

/** Somebody else has answered since, which a form that was just read from the server shows. */
export const isOverruled = ({ state, last_error_code }: OfflineAnswerOperation) =>
  state === 'CONFLICT' && last_error_code === 'OFFLINE_REVISION_CONFLICT';

/** The server has refused it and holds the same: it was sent before, and the response got lost. Nobody has to choose. */
export function isHeldThere(state: RunnerState, operation: OfflineAnswerOperation): boolean {
  const { question_id, payload, next_draft } = operation;
  const question = questionsIn(state.sections).find(({ id }) => id === question_id);
  const answer = state.answers[question_id];
  // a save that is under way brings a newer one
  if (!question || !answer || !state.askedAt || state.saves.running[question_id]) return false;
  const inWords = (each: AnswerPayload) => draftInWords(question, draftFromAnswer(each));
  return isOverruled(operation) && inWords(next_draft ?? payload) === inWords(answer);
}
