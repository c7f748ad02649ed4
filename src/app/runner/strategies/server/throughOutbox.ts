/**
 * On the phone a question can be prepared for answers without a connection. Once it is, its answers always go through
 * the outbox, also with a connection: a line that breaks in the middle then changes nothing.
 */
import { draftFromAnswer } from '../../../../form/filling/draftValues';
import { localAnswerId } from '../../../../form/filling/localAnswerIds';
import { type OfflineProtocol, offlineProtocolFor } from '../../../../form/offlineEligibility';
import type { AnswerPayload } from '../../../../form/records/executionRecords';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { isAnswerLost } from '../../../../offline/outbox/answerSending';
import type { OutboxPreparation } from '../../../../offline/outbox/outboxRecords';
import type { OfflineIdentity } from '../../../../offline/vault/offlineAvailability';
import { throwCoded } from '../../../../text/data/codedErrors';
import type { RunnerDeps } from '../../opened/runnerDeps';
import type { SavingContext } from '../../saving/answerSaving';
import { unconfirmedOperations } from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';
import { draftOf } from '../../state/unsavedDrafts';
import { draftInWords } from '../../state/unstoredWork';
import type { AnswerToSave, SaveOutcome } from '../saveStrategy';
import { resolveAnswerPreparation } from './answerPreparation';

/** How answers to this execution can be kept here without a connection. */
export interface FormOutbox {
  identity: OfflineIdentity;
  protocol: OfflineProtocol;
}

/** Null where there is none: in a browser, or for a form whose answers it doesn't know how to carry. */
export function outboxFor({ deps, store }: SavingContext): FormOutbox | null {
  const state = store.read();
  const protocol = deps.identity && protocolOf(state);
  return deps.identity && protocol ? { identity: deps.identity, protocol } : null;
}

function protocolOf({ execution, sections, status }: RunnerState): OfflineProtocol | null {
  // the phone's own copy lies underneath and would disagree
  if (execution._online_over_incomplete_local) return null;
  // its first answer may have started it a moment ago
  return offlineProtocolFor({ execution: { ...execution, status }, sections: [...sections] });
}

/** Opened from the phone's copy, an execution is filled as if there were no connection. */
export const isCutOff = ({ isOffline, prefersPhone }: RunnerDeps) => isOffline() || prefersPhone();

/** Where the outbox takes answers, it does so in place of the server, too; it needs the vault. */
export async function reachOutbox(context: SavingContext): Promise<void> {
  const { deps, store } = context;
  const hasOutbox = outboxFor(context) !== null;
  if (!hasOutbox && deps.isOffline()) throwCoded('NETWORK_UNAVAILABLE');
  const needsVault = store.read().execution._online_over_incomplete_local || (hasOutbox && isCutOff(deps));
  if (needsVault) await deps.openVault('confirmed');
}

export interface OutboxTurn extends FormOutbox {
  /** What the answer builds on in the outbox; null where the question wasn't prepared, and the server has to take it. */
  preparation: OutboxPreparation | null;
  /** The server has lost the answer that a waiting one was to change: the new one is created there, past the outbox. */
  isAnswerLost?: true;
  /** It was prepared, but for another answer than the worker has seen. */
  isOutdated?: boolean;
}

/**
 * Whether this answer has to go through the outbox. Fails when it must and can't. Null while the vault stays closed, for
 * which no answer waits that can go to the server.
 */
export async function takeOutboxTurn(
  { deps, store }: SavingContext,
  form: FormOutbox,
  question: FormQuestion,
): Promise<OutboxTurn | null> {
  const { id: questionId } = question;
  const { identity, protocol } = form;
  const { executionId, outbox } = deps;
  const isOffline = isCutOff(deps);
  try {
    await deps.openVault(isOffline ? 'unlock' : 'confirmed');
  } catch (failure) {
    // sent past it, the answer would meet the older one that waits there
    const isOlderWaiting = unconfirmedOperations(store.read()).some(
      (each) => each.question_id === questionId,
    );
    if (isOffline || isOlderWaiting) throw failure;
    return null;
  }
  const operations = await outbox.getOperationsForExecution(identity, executionId);
  const waiting = operations.filter(
    (operation) => operation.question_id === questionId && operation.state !== 'CONFIRMED',
  );
  if (!isOffline && waiting.some(isAnswerLost)) {
    return { ...form, preparation: null, isAnswerLost: true };
  }
  const prepared = await outbox.getPreparation(identity, executionId, questionId, protocol);
  const isOutdated =
    prepared !== null &&
    (deps.preparation.missed.has(questionId) ||
      // behind one that waits, it builds on that
      (waiting.length === 0 && !isAsSeen(store.read(), question, prepared.answer)));
  const { preparation } = await resolveAnswerPreparation(
    // the server would refuse it, as if somebody else had answered since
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
 * The phone may not have heard yet what the server has told the form, or have heard more. A date that the form suggests
 * is no answer, nor does a photo make it one.
 */
function isAsSeen(state: RunnerState, question: FormQuestion, known: AnswerPayload | undefined): boolean {
  const { answers, savedDrafts: drafts } = state;
  const inWords = (answer: AnswerPayload | undefined) =>
    answer ? draftInWords(question, draftFromAnswer(answer)) : '';
  const seen = inWords(answers[question.id]) && draftInWords(question, draftOf({ drafts }, question));
  return seen === inWords(known);
}

export async function putInOutbox(
  { deps, store }: SavingContext,
  { question, draft, payload }: AnswerToSave,
  { identity, protocol: formProtocol }: FormOutbox,
  { response_id: responseId }: OutboxPreparation,
): Promise<SaveOutcome> {
  const { executionId, outbox } = deps;
  const waiting = store
    .read()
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
  // the worker goes on meanwhile, and the next occasion repeats what fails now
  if (!deps.isOffline()) outbox.sync(identity, { onlyNews: true }).catch(() => {});
  return {
    operation,
    answer: {
      ...operation.payload,
      ...operation.next_draft,
      id: operation.response_id ?? localAnswerId(question.id),
      _outbox_state: operation.state,
      updated_at: new Date().toISOString(),
    },
  };
}

/** What was saved online is what the next answer without a connection builds on. */
export async function prepareNextAnswer(
  { deps }: SavingContext,
  { identity, protocol }: FormOutbox,
  saved: AnswerPayload,
): Promise<void> {
  const { executionId, outbox, preparation, server } = deps;
  const { pergunta_id: questionId } = saved;
  // fails while the phone doesn't hold the form, without which the outbox takes no answer
  await outbox.readRunnerStructure(identity, executionId);
  const grant = (await outbox.getActiveGrant(identity)) ?? throwCoded('OFFLINE_AUTHORIZATION_UNAVAILABLE');
  const offer = await preparation.inTurn(() =>
    server.prepareAnswer(executionId, questionId, grant, { protocol }),
  );
  // once another one has gone out, there is only that to build on
  const isLast = (preparation.missed.get(questionId) ?? saved) === saved;
  if (offer.base_revision && isLast) {
    // somebody else may have answered since: the revision is of that one
    if (offer.answer) await outbox.cacheRunnerAnswer(identity, executionId, offer.answer);
    await outbox.registerPreparation(identity, {
      executionId,
      questionId,
      protocol: offer.protocol,
      answerType: offer.answer_type,
      baseRevision: offer.base_revision,
      responseId: offer.answer?.id ?? null,
    });
    preparation.missed.delete(questionId);
  }
  await outbox.verifyRunnerOfflineReady(identity, executionId);
}
