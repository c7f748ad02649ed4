/** Merges the answers in the outbox into the runner's state. */
import { draftFromAnswer, emptyAnswerDraft } from '../../../form/filling/draftValues';
import { createLocalAnswerId } from '../../../form/filling/localAnswerIds';
import { latestQuestionOperation } from '../../../form/filling/questionOperations';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { RunnerAnswer } from '../opened/openedExecution';
import { questionsIn, type RunnerState } from './runnerState';
import { isDraftUnsaved } from './unsavedDrafts';
import { formatDraft } from './unsavedEntries';

/** Shows the unsent answers when an execution is opened, as they are the latest that the worker entered. */
export function withUnsentAnswers(
  state: RunnerState,
  operations: readonly OfflineAnswerOperation[],
): RunnerState {
  const answers = { ...state.answers };
  const drafts = { ...state.drafts };
  const savedDrafts = { ...state.savedDrafts };
  const conflictingDrafts = { ...state.conflictingDrafts };
  for (const operation of operations) {
    const { question_id: id, state: stage, updated_at } = operation;
    // the loaded execution contains confirmed answers, except those that were sent after it was requested
    const isKnown = stage === 'CONFIRMED' && !(state.askedAt && updated_at > state.askedAt);
    if (isKnown || !drafts[id]) continue;
    if (isRevisionConflict(operation) && state.askedAt && state.answers[id]) {
      conflictingDrafts[id] = {
        ...emptyAnswerDraft(),
        ...draftFromAnswer(operation.next_draft ?? operation.payload),
      };
      continue;
    }
    const answer: RunnerAnswer = {
      ...answers[id],
      ...(operation.next_draft ?? operation.payload),
      ...serverTimestamp(operation),
      id: operation.response_id ?? createLocalAnswerId(id),
      pergunta_id: id,
      _outbox_state: stage,
    };
    answers[id] = answer;
    // keeps text that was typed while the outbox was read
    if (!isDraftUnsaved(state, id)) drafts[id] = { ...draftFromAnswer(answer), files: drafts[id].files };
    savedDrafts[id] = { ...emptyAnswerDraft(), ...draftFromAnswer(answer), files: [] };
  }
  return { ...state, answers, drafts, savedDrafts, conflictingDrafts };
}

/** Updates the stored answers after the server has confirmed them. What the fields show doesn't change. */
export function withConfirmedAnswers(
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
      ...serverTimestamp(operation),
      pergunta_id: id,
      _outbox_state: operation.state,
    };
  }
  return { ...state, answers };
}

/** Uses the server's time, as newer answers from other devices would seem older if the phone's clock is fast. */
const serverTimestamp = ({ taken_at }: OfflineAnswerOperation) => taken_at && { updated_at: taken_at };

/** Whether the server refused the answer because another user has answered since. */
export const isRevisionConflict = ({ state, last_error_code }: OfflineAnswerOperation) =>
  state === 'CONFLICT' && last_error_code === 'OFFLINE_REVISION_CONFLICT';

/**
 * Whether the server refused an answer that it already has, as its first response was lost. The worker then needn't
 * choose between two answers.
 */
export function isAnswerAlreadyOnServer(state: RunnerState, operation: OfflineAnswerOperation): boolean {
  const { question_id, payload, next_draft } = operation;
  const question = questionsIn(state.sections).find(({ id }) => id === question_id);
  const answer = state.answers[question_id];
  // a running save will replace this answer
  if (!question || !answer || !state.askedAt || state.saves.running[question_id]) return false;
  const formatAnswer = (each: AnswerPayload) => formatDraft(question, draftFromAnswer(each));
  return isRevisionConflict(operation) && formatAnswer(next_draft ?? payload) === formatAnswer(answer);
}
