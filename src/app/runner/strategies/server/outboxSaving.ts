/**
 * Saves answers in the phone's outbox. If the phone knows the revision that an answer is based on, the answer goes
 * through the outbox, even online, so that it isn't lost if the connection breaks.
 */
import { draftFromAnswer } from '../../../../form/filling/draftValues';
import { createLocalAnswerId } from '../../../../form/filling/localAnswerIds';
import { type OfflineProtocol, offlineProtocolFor } from '../../../../form/offlineEligibility';
import type { AnswerPayload } from '../../../../form/records/executionRecords';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { isAnswerMissingOnServer } from '../../../../offline/outbox/answerSending';
import type { OutboxPreparation } from '../../../../offline/outbox/outboxRecords';
import type { OfflineIdentity } from '../../../../offline/vault/offlineAvailability';
import { throwCoded } from '../../../../text/data/codedErrors';
import { startsWithFirstAnswer } from '../../opened/openedExecution';
import type { RunnerDeps } from '../../opened/runnerDeps';
import type { SavingContext } from '../../saving/answerSaving';
import { listUnconfirmedOperations } from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';
import { draftOf } from '../../state/unsavedDrafts';
import { formatDraft } from '../../state/unsavedEntries';
import type { AnswerToSave, SaveOutcome } from '../saveStrategy';
import { resolveAnswerPreparation } from './answerPreparation';

export interface OutboxAccess {
  identity: OfflineIdentity;
  protocol: OfflineProtocol;
}

/** Returns null if there is no outbox, as in a browser or for a form that it doesn't support. */
export function getOutboxIfSupported({ deps, store }: SavingContext): OutboxAccess | null {
  const state = store.getState();
  const protocol = deps.identity && offlineProtocolOf(state);
  return deps.identity && protocol ? { identity: deps.identity, protocol } : null;
}

function offlineProtocolOf({ execution, sections, status }: RunnerState): OfflineProtocol | null {
  // the phone also has a copy from the work package, whose answers would contradict those in the outbox
  if (execution._online_over_incomplete_local) return null;
  // with an offline start, answers go through the outbox even before the execution has started
  if (startsWithFirstAnswer(execution)) return 2;
  // the first answer may have just started the execution, so `execution.status` can be outdated
  return offlineProtocolFor({ execution: { ...execution, status }, sections: [...sections] });
}

/** Whether to fill the form without the server, as there is no connection or the phone's copy was opened. */
export const isWorkingOffline = ({ isOffline, prefersPhone }: RunnerDeps) => isOffline() || prefersPhone();

/** Rejects if there is neither a connection nor an outbox. Opens the vault if the answers are stored there. */
export async function ensureAnswersCanBeSaved(context: SavingContext): Promise<void> {
  const { deps, store } = context;
  const hasOutbox = getOutboxIfSupported(context) !== null;
  if (!hasOutbox && deps.isOffline()) throwCoded('NETWORK_UNAVAILABLE');
  const needsVault =
    store.getState().execution._online_over_incomplete_local || (hasOutbox && isWorkingOffline(deps));
  if (needsVault) await deps.openVault('confirmed');
}

export interface OutboxDecision extends OutboxAccess {
  /**
   * Revision that the answer is based on; null if the phone doesn't know it, so that the answer has to be sent
   * directly.
   */
  preparation: OutboxPreparation | null;
  /** The server no longer has the answer that an unsent one was to change, so the new answer is sent directly. */
  isAnswerLost?: true;
  /** Whether the revision belongs to another answer than the one that the form shows. */
  isOutdated?: boolean;
}

/**
 * Decides whether an answer goes through the outbox. If the vault stays closed, returns null when the answer can be
 * sent directly, and rejects when there is no connection or an older answer waits.
 */
export async function chooseOutboxOrServer(
  { deps, store }: SavingContext,
  form: OutboxAccess,
  question: FormQuestion,
): Promise<OutboxDecision | null> {
  const { id: questionId } = question;
  const { identity, protocol } = form;
  const { executionId, outbox } = deps;
  const isOffline = isWorkingOffline(deps);
  try {
    await deps.openVault(isOffline ? 'unlock' : 'confirmed');
  } catch (failure) {
    // sent directly, the answer would conflict with the older one in the outbox
    const isOlderWaiting = listUnconfirmedOperations(store.getState()).some(
      (each) => each.question_id === questionId,
    );
    if (isOffline || isOlderWaiting) throw failure;
    return null;
  }
  const operations = await outbox.getOperationsForExecution(identity, executionId);
  const waiting = operations.filter(
    (operation) => operation.question_id === questionId && operation.state !== 'CONFIRMED',
  );
  if (!isOffline && waiting.some(isAnswerMissingOnServer)) {
    return { ...form, preparation: null, isAnswerLost: true };
  }
  const prepared = await outbox.getPreparation(identity, executionId, questionId, protocol);
  const isOutdated =
    prepared !== null &&
    // with an offline start, only the outbox changes the answers
    !startsWithFirstAnswer(store.getState().execution) &&
    (deps.preparation.answersMissingOnPhone.has(questionId) ||
      // if an answer is already in the outbox, the new one is based on it
      (waiting.length === 0 && !isAnswerShownInForm(store.getState(), question, prepared.answer)));
  const { preparation } = await resolveAnswerPreparation(
    // an answer with an outdated revision would be refused as a conflict
    async () => (isOutdated ? null : prepared),
    identity,
    executionId,
    questionId,
    isOffline,
    waiting.length > 0,
    protocol,
  );
  return { ...form, preparation, isOutdated };
}

/**
 * Whether the form shows the same answer as the phone's copy, as either may be newer. A suggested date is no answer.
 */
function isAnswerShownInForm(
  state: RunnerState,
  question: FormQuestion,
  known: AnswerPayload | undefined,
): boolean {
  const { answers, savedDrafts: drafts } = state;
  const formatAnswer = (answer: AnswerPayload | undefined) =>
    answer ? formatDraft(question, draftFromAnswer(answer)) : '';
  const seen = formatAnswer(answers[question.id]) && formatDraft(question, draftOf({ drafts }, question));
  return seen === formatAnswer(known);
}

export async function saveAnswerInOutbox(
  { deps, store }: SavingContext,
  { question, draft, payload }: AnswerToSave,
  { identity, protocol: formProtocol }: OutboxAccess,
  { response_id: responseId }: OutboxPreparation,
): Promise<SaveOutcome> {
  const { executionId, outbox } = deps;
  const waiting = store
    .getState()
    .operations.find(({ question_id, state }) => question_id === question.id && state !== 'CONFIRMED');
  const protocol = waiting?.protocol ?? formProtocol;
  const operation = await outbox.saveAnswerOffline(identity, {
    executionId,
    questionId: question.id,
    responseId,
    method: responseId ? 'PUT' : 'POST',
    payload: protocol === 2 ? payload : { pergunta_id: question.id, valor_texto: draft.text },
  });
  deps.announceLocalProgress();
  // not awaited, as the next run sends the answer if this one fails
  if (!deps.isOffline()) outbox.sync(identity, { onlyNews: true }).catch(() => {});
  return {
    operation,
    answer: {
      ...operation.payload,
      ...operation.next_draft,
      id: operation.response_id ?? createLocalAnswerId(question.id),
      _outbox_state: operation.state,
      updated_at: new Date().toISOString(),
    },
  };
}

/**
 * Gets the revision of the answer that was just saved online, so that the next answer can be given without a
 * connection.
 */
export async function storeRevisionForNextAnswer(
  { deps }: SavingContext,
  { identity, protocol }: OutboxAccess,
  saved: AnswerPayload,
): Promise<void> {
  const { executionId, outbox, preparation, server } = deps;
  const { pergunta_id: questionId } = saved;
  // rejects if the phone doesn't have the form, as the outbox takes no answers then
  await outbox.readRunnerStructure(identity, executionId);
  const grant = (await outbox.getActiveGrant(identity)) ?? throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
  const offer = await preparation.limitRequests(() =>
    server.prepareAnswer(executionId, questionId, grant, { protocol }),
  );
  // if another answer was sent meanwhile, the next one has to be based on that answer
  const isLast = (preparation.answersMissingOnPhone.get(questionId) ?? saved) === saved;
  if (offer.base_revision && isLast) {
    // another user may have answered since, and the revision belongs to their answer
    if (offer.answer) await outbox.cacheRunnerAnswer(identity, executionId, offer.answer);
    await outbox.registerPreparation(identity, {
      executionId,
      questionId,
      protocol: offer.protocol,
      answerType: offer.answer_type,
      baseRevision: offer.base_revision,
      responseId: offer.answer?.id ?? null,
    });
    preparation.answersMissingOnPhone.delete(questionId);
  }
  await outbox.verifyRunnerOfflineReady(identity, executionId);
}
