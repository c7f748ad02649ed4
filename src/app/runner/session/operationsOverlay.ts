/** Lays over the answers what the phone's queue of answers knows better. */
import { draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import { localAnswerId } from '../../../form/filling/localAnswerIds';
import { latestQuestionOperation } from '../../../form/filling/questionOperations';
import type { RunnerAnswer } from './openedExecution';
import type { RunnerOperation, RunnerState } from './runnerState';
import { isUnsaved } from './unsavedDrafts';

const laterDraft = (operation: RunnerOperation) =>
  'next_draft' in operation ? operation.next_draft : undefined;

const receiptOf = (operation: RunnerOperation) =>
  'offline_receipt' in operation ? operation.offline_receipt : undefined;

/** When the execution is opened: what still waits to be sent is what the worker last entered. */
export function withPendingOperations(
  state: RunnerState,
  operations: readonly RunnerOperation[],
): RunnerState {
  const answers = { ...state.answers };
  const drafts = { ...state.drafts };
  const savedDrafts = { ...state.savedDrafts };
  for (const operation of operations) {
    const { question_id: id, state: stage } = operation;
    if (stage === 'CONFIRMED' || !drafts[id]) continue;
    const answer: RunnerAnswer = {
      ...answers[id],
      ...(laterDraft(operation) ?? operation.payload),
      id: operation.response_id ?? localAnswerId(id),
      pergunta_id: id,
      _outbox_state: stage,
    };
    answers[id] = answer;
    // what was typed while the queue was read is newer than what it holds
    if (!isUnsaved(state, id)) drafts[id] = { ...draftFromAnswer(answer), files: drafts[id].files };
    savedDrafts[id] = { ...emptyAnswerDraft(), ...draftFromAnswer(answer), files: [] };
  }
  return { ...state, answers, drafts, savedDrafts };
}

/** While the screen is open: the server has confirmed answers. What stands in the fields stays as it is. */
export function withConfirmedOperations(
  state: RunnerState,
  operations: readonly RunnerOperation[],
): RunnerState {
  const answers = { ...state.answers };
  for (const id of new Set(operations.map(({ question_id }) => question_id))) {
    const operation = latestQuestionOperation(operations, id);
    const receipt = operation && receiptOf(operation);
    if (operation?.state !== 'CONFIRMED' || !receipt) continue;
    answers[id] = {
      ...answers[id],
      id: receipt.response_id,
      ...operation.payload,
      pergunta_id: id,
      _outbox_state: operation.state,
    };
  }
  return { ...state, answers };
}
