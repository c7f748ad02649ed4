import { isHttpClientError, normaliseError } from '../../../../client/errors';
import { draftFromAnswer } from '../../../../form/filling/draftValues';
import { isLocalAnswerId } from '../../../../form/filling/localAnswerIds';
import type { ExecutionAnswer } from '../../../../form/records/executionRecords';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { deferVaultUpdate } from '../../../../offline/outbox/deferredVaultUpdates';
import { offlineUnavailableReason } from '../../../../offline/runnerReadiness/unavailableReason';
import { throwCoded } from '../../../../text/data/codedErrors';
import { finishExecutionOnServer } from '../../finishing/finishExecutionOnServer';
import type { SavingContext } from '../../saving/answerSaving';
import { ExecutionOperationError, isTransientFailure } from '../../saving/operationErrors';
import { listUnconfirmedOperations } from '../../state/runnerFacts';
import { formatDraft, listStoredAndSentAnswerTexts } from '../../state/unsavedEntries';
import { uploadQueueMethods } from '../queuedFiles';
import type { AnswerToSave, SaveOutcome, SaveStrategy } from '../saveStrategy';
import {
  chooseOutboxOrServer,
  ensureAnswersCanBeSaved,
  getOutboxIfSupported,
  isWorkingOffline,
  type OutboxAccess,
  type OutboxDecision,
  saveAnswerInOutbox,
  storeRevisionForNextAnswer,
} from './outboxSaving';
import { queueFileForServer, saveSignatureOnServer } from './serverFiles';

/** For executions on the server: each answer is sent by itself, directly or through the outbox. */
export const serverStrategy: SaveStrategy = {
  ...uploadQueueMethods,
  needsServer: true,
  prepareAutomaticSave: ensureAnswersCanBeSaved,
  saveAnswer: saveAnswerOnServer,
  saveFile: queueFileForServer,
  saveSignature: saveSignatureOnServer,
  finish: finishExecutionOnServer,
};

async function saveAnswerOnServer(context: SavingContext, answer: AnswerToSave): Promise<SaveOutcome | null> {
  const { deps, store, gate } = context;
  await removeConflictingOutboxAnswer(context, answer.question.id);
  const outbox = getOutboxIfSupported(context);
  // an answer without values, for example to a signature, can't go through the outbox
  const isEmpty = Object.keys(answer.payload).length === 1;
  if ((!outbox || isEmpty) && isWorkingOffline(deps)) {
    throw new Error('Esta operação não está disponível offline. Conecte-se para continuar.');
  }
  const decision =
    outbox && !isEmpty ? await chooseOutboxOrServer(context, outbox, answer.question) : undefined;
  // the server itself checks answers from the outbox for conflicts
  if (decision?.preparation) return saveAnswerInOutbox(context, answer, decision, decision.preparation);
  if (!isWorkingOffline(deps) && (await detectAnswerConflict(context, answer.question, decision)))
    return null;
  if (decision) {
    store.dispatch({
      type: 'availabilityChanged',
      availability: {
        state: 'unavailable',
        reason:
          'Esta pergunta não foi preparada neste aparelho; com internet, o salvamento será feito no servidor.',
      },
    });
  }

  if (!(await gate.canSaveAnswersOnServer())) return null;
  const wasPlanned = store.getState().status === 'PENDENTE';
  // recorded before the request, as the server may get the answer although the response is lost
  if (outbox) deps.preparation.answersMissingOnPhone.set(answer.question.id, answer.payload);
  try {
    const stored = await sendAnswer(context, answer);
    if (wasPlanned) deps.cache.executionChanged();
    if (outbox && decision === null) {
      const news = { execution: deps.executionId, answers: [stored] };
      // errors are ignored, as the server has the answer
      await deferVaultUpdate(outbox.identity, news).catch(() => {});
    } else {
      // in all other cases, the outbox has no older answer to this question
      if (!isEmpty && (!outbox || decision?.isAnswerLost)) await removeReplacedOutboxAnswers(context, answer);
      updatePhoneForOfflineAnswers(context, outbox, answer, stored, wasPlanned);
    }
    return { answer: stored };
  } catch (failure) {
    throw isHttpClientError(failure)
      ? new ExecutionOperationError('answer', normaliseError(failure))
      : failure;
  }
}

/**
 * Checks whether another user has answered since, as the server doesn't check answers that are retried or bypass the
 * outbox. If so, the worker chooses between the answers.
 */
async function detectAnswerConflict(
  { store, serverAnswers }: SavingContext,
  question: FormQuestion,
  decision: OutboxDecision | null | undefined,
): Promise<boolean> {
  const { id } = question;
  const bypassesOutbox = decision === null || decision?.isOutdated;
  if (!store.getState().saves.failures.has(id) && !bypassesOutbox) return false;
  const present = await serverAnswers.findAnswer(id).catch((failure) => {
    // the unchecked answer could overwrite another user's, so the save fails, and is retried soon
    if (isTransientFailure(failure)) throw new ExecutionOperationError('answer', normaliseError(failure));
    return null;
  });
  const words = present && formatDraft(question, draftFromAnswer(present));
  if (!words || listStoredAndSentAnswerTexts(store.getState(), question).includes(words)) return false;
  store.dispatch({ type: 'rivalMet', answer: present });
  return true;
}

async function sendAnswer(
  { deps, store, serverAnswers }: SavingContext,
  { question, payload }: AnswerToSave,
): Promise<ExecutionAnswer> {
  const { identity, executionId, localFirst } = deps;
  const state = store.getState();
  if (state.execution._online_over_incomplete_local && identity) {
    await deps.openVault('unlock');
    const isGivenUp = await localFirst.preparation.retirePristine(identity, executionId);
    if (!isGivenUp) throwCoded('LOCALFIRST_ONLINE_WRITER_DENIED');
  }
  const shown = state.answers[question.id]?.id;
  // an answer that the server refused has only a local id
  const known = shown && !isLocalAnswerId(shown) ? shown : (await serverAnswers.findAnswer(question.id))?.id;
  return known ? serverAnswers.changeAnswer(known, payload) : serverAnswers.addAnswer(payload);
}

/** Removes older answers from the outbox, as they would overwrite the new one or, if refused, block the finish. */
async function removeReplacedOutboxAnswers(
  { deps, store }: SavingContext,
  { question }: AnswerToSave,
): Promise<void> {
  const { identity, executionId, outbox } = deps;
  const state = store.getState();
  const isHeld = listUnconfirmedOperations(state).some(({ question_id }) => question_id === question.id);
  // if the outbox wasn't read yet, it may hold an older answer
  if (!identity || (state.operationsLoaded && !isHeld)) return;
  // errors are ignored, as the server has the answer
  await outbox.dropReplacedAnswers(identity, executionId, question.id).catch(() => {});
  deps.announceLocalProgress();
}

/**
 * Removes a refused answer from the outbox once the worker has resolved its conflict, as it would block later answers
 * and the finish.
 */
export async function removeConflictingOutboxAnswer(
  { deps, store }: SavingContext,
  questionId: string,
): Promise<void> {
  const { identity, executionId, outbox } = deps;
  const { operations, answers } = store.getState();
  const answer = answers[questionId];
  const hasConflict = operations.some((each) => each.question_id === questionId && each.state === 'CONFLICT');
  if (!identity || !hasConflict || !answer || answer._outbox_state) return;
  await deps.openVault('unlock');
  // later answers are based on the one that the server has
  await outbox.cacheRunnerAnswer(identity, executionId, answer as ExecutionAnswer);
  await outbox.dropReplacedAnswers(identity, executionId, questionId);
  const others = store.getState().operations.filter(({ question_id }) => question_id !== questionId);
  store.dispatch({ type: 'operationsSettled', operations: others });
  deps.announceLocalProgress();
}

/** Prepares the phone for answers without a connection, in the background. Errors don't affect the save. */
function updatePhoneForOfflineAnswers(
  context: SavingContext,
  outbox: OutboxAccess | null,
  { payload }: AnswerToSave,
  stored: ExecutionAnswer,
  wasPlanned: boolean,
): void {
  const { deps, store } = context;
  if (deps.identity && wasPlanned) {
    // errors are ignored, as the phone's copy is updated again later
    deps.bringUpToDate().catch(() => {});
    return;
  }
  if (!outbox) return;
  store.dispatch({ type: 'availabilityChanged', availability: { state: 'preparing' } });
  const prepare = async () => {
    // a running preparation would replace this answer with the previous one
    await deps.preparation.waitForPreparation();
    await deps.outbox.cacheRunnerAnswer(outbox.identity, deps.executionId, stored);
    await storeRevisionForNextAnswer(context, outbox, payload);
  };
  prepare().then(
    () => store.dispatch({ type: 'availabilityChanged', availability: { state: 'ready' } }),
    (failure) =>
      store.dispatch({ type: 'availabilityChanged', availability: offlineUnavailableReason(failure) }),
  );
}
