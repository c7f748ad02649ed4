/** Lays over the answers what the phone's queue of answers knows better. */
import { draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import { localAnswerId } from '../../../form/filling/localAnswerIds';
import { latestQuestionOperation } from '../../../form/filling/questionOperations';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { RunnerAnswer } from '../opened/openedExecution';
import type { RunnerState } from './runnerState';
import { isUnsaved } from './unsavedDrafts';

/** When the execution is opened: what still waits to be sent is what the worker last entered. */
export function withPendingOperations(
  state: RunnerState,
  operations: readonly OfflineAnswerOperation[],
): RunnerState {
  const answers = { ...state.answers };
  const drafts = { ...state.drafts };
  const savedDrafts = { ...state.savedDrafts };
  for (const operation of operations) {
    const { question_id: id, state: stage } = operation;
    if (stage === 'CONFIRMED' || !drafts[id]) continue;
    const answer: RunnerAnswer = {
      ...answers[id],
      ...(operation.next_draft ?? operation.payload),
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
      pergunta_id: id,
      _outbox_state: operation.state,
    };
  }
  return { ...state, answers };
}
