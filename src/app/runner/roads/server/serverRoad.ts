import { isHttpClientError, normaliseError } from '../../../../client/errors';
import { draftFromAnswer } from '../../../../form/filling/draftValues';
import { isLocalAnswerId } from '../../../../form/filling/localAnswerIds';
import type { AnswerPayload, ExecutionAnswer } from '../../../../form/records/executionRecords';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { saysExecutionGone } from '../../../../offline/refusals';
import { offlineUnavailableReason } from '../../../../offline/runnerReadiness/unavailableReason';
import { throwCoded } from '../../../../text/data/codedErrors';
import { finishOnServer } from '../../finishing/finishOnServer';
import type { RunnerWorld } from '../../opened/runnerWorld';
import type { SavingContext } from '../../saving/answerSaving';
import { ExecutionOperationError } from '../../saving/operationErrors';
import { unconfirmedOperations } from '../../state/runnerFacts';
import { draftInWords, ownWords } from '../../state/unstoredWork';
import { withQueue } from '../queuedFiles';
import type { AnswerToSave, Road, SaveOutcome } from '../road';
import { keepFileForServer, keepSignatureOnServer } from './serverFiles';
import {
  type FormOutbox,
  isCutOff,
  outboxFor,
  prepareNextAnswer,
  putInOutbox,
  reachOutbox,
  takeOutboxTurn,
} from './throughOutbox';

/** An execution that the server has: each answer goes there by itself, at once or through the outbox. */
export const serverRoad: Road = {
  ...withQueue,
  needsServer: true,
  reach: reachOutbox,
  save: saveOnServer,
  keepFile: keepFileForServer,
  keepSignature: keepSignatureOnServer,
  finish: finishOnServer,
};

async function saveOnServer(context: SavingContext, answer: AnswerToSave): Promise<SaveOutcome | null> {
  const { world, store, gate } = context;
  await dropOverruled(context, answer.question.id);
  if (!isCutOff(world) && (await meetsRival(context, answer.question))) return null;
  const outbox = outboxFor(context);
  // a signature without a remark leaves nothing that the outbox could carry
  const isEmpty = Object.keys(answer.payload).length === 1;
  if ((!outbox || isEmpty) && isCutOff(world)) {
    throw new Error('Esta operação não está disponível offline. Conecte-se para continuar.');
  }
  const turn = outbox && !isEmpty ? await takeOutboxTurn(context, outbox, answer.question.id) : undefined;
  if (turn?.preparation) return putInOutbox(context, answer, turn);
  if (turn) {
    store.tell({
      type: 'availabilityChanged',
      availability: {
        state: 'unavailable',
        reason:
          'Esta pergunta não foi preparada neste aparelho; com internet, o salvamento será feito no servidor.',
      },
    });
  }

  if (!(await gate.allowsOnlineWork())) return null;
  const wasPlanned = store.read().status === 'PENDENTE';
  try {
    const stored = await sendAnswer(context, answer);
    if (wasPlanned) world.cache.executionChanged();
    if (turn === null) {
      world.preparation.missed.add(answer.question.id);
    } else {
      // while the outbox takes answers, none goes past one that waits there
      if (!isEmpty && (!outbox || turn?.isAnswerLost)) await dropReplaced(context, answer);
      keepReady(context, outbox, answer, stored, wasPlanned);
    }
    return { answer: stored };
  } catch (failure) {
    const isLineCut = world.isOffline() || (isHttpClientError(failure) && !failure.response);
    if (isLineCut && turn) return putInOutbox(context, answer, turn);
    throw isHttpClientError(failure)
      ? new ExecutionOperationError('answer', normaliseError(failure))
      : failure;
  }
}

/**
 * Nobody knows whether an answer has arrived whose response was lost. Before it is sent again, it is looked whether
 * somebody else has answered since: then the worker chooses.
 */
async function meetsRival({ world, store }: SavingContext, question: FormQuestion): Promise<boolean> {
  const { id } = question;
  const state = store.read();
  if (!state.saves.failures.has(id) || !state.saves.unanswered[id]) return false;
  // without a response to this, the answer won't get there either
  const present = await findAnswer(world, id).catch(() => null);
  const words = present && draftInWords(question, draftFromAnswer(present));
  if (!words || ownWords(state, question).includes(words)) return false;
  store.tell({ type: 'rivalMet', answer: present });
  return true;
}

async function sendAnswer(
  { world, store }: SavingContext,
  { question, payload }: AnswerToSave,
): Promise<ExecutionAnswer> {
  const { identity, executionId, server, localFirst } = world;
  const state = store.read();
  if (state.execution._online_over_incomplete_local && identity) {
    await world.openVault('unlock');
    const isGivenUp = await localFirst.preparation.retirePristine(identity, executionId);
    if (!isGivenUp) throwCoded('LOCALFIRST_ONLINE_WRITER_DENIED');
  }
  const shown = state.answers[question.id]?.id;
  // an answer that the server has refused to the phone never got an id there
  const known = shown && !isLocalAnswerId(shown) ? shown : (await findAnswer(world, question.id))?.id;
  if (!known) return addAnswer(world, payload);
  return server.changeAnswer(executionId, known, payload).catch((failure) => {
    const isLostThere = normaliseError(failure).status === 404 && !saysExecutionGone(failure);
    if (!isLostThere) throw failure;
    return addAnswer(world, payload);
  });
}

/** Sent later, what still waits on the phone would undo the new answer; what was refused would bar the finish. */
async function dropReplaced({ world, store }: SavingContext, { question }: AnswerToSave): Promise<void> {
  const { identity, executionId, outbox } = world;
  const state = store.read();
  const isHeld = unconfirmedOperations(state).some(({ question_id }) => question_id === question.id);
  // what an earlier visit had typed may be sent before it is known what the phone holds
  if (!identity || (state.operationsLoaded && !isHeld)) return;
  // the server has the answer, whatever becomes of this
  await outbox.dropReplacedAnswers(identity, executionId, question.id).catch(() => {});
  world.announceLocalProgress();
}

/**
 * The server has refused an answer because of another one, which the form shows: the worker has chosen between them. In
 * the outbox it would hold up whatever follows, and the finish.
 */
export async function dropOverruled({ world, store }: SavingContext, questionId: string): Promise<void> {
  const { identity, executionId, outbox } = world;
  const { operations, answers } = store.read();
  const answer = answers[questionId];
  const isOverruled = operations.some((each) => each.question_id === questionId && each.state === 'CONFLICT');
  if (!identity || !isOverruled || !answer || answer._outbox_state) return;
  await world.openVault('unlock');
  // what comes next builds on the other answer
  await outbox.cacheRunnerAnswer(identity, executionId, answer as ExecutionAnswer);
  await outbox.dropReplacedAnswers(identity, executionId, questionId);
  const others = store.read().operations.filter(({ question_id }) => question_id !== questionId);
  store.tell({ type: 'operationsSettled', operations: others });
  world.announceLocalProgress();
}

async function findAnswer({ server, executionId }: RunnerWorld, questionId: string) {
  const answers = await server.answers(executionId);
  return answers.find(({ pergunta_id }) => pergunta_id === questionId);
}

/** Another device may answer the question in the same moment: there is one answer, and the last one counts. */
async function addAnswer(world: RunnerWorld, payload: AnswerPayload): Promise<ExecutionAnswer> {
  try {
    return await world.server.addAnswer(world.executionId, payload);
  } catch (failure) {
    const isTaken = normaliseError(failure).code === 'ANSWER_EXISTS';
    const other = isTaken ? await findAnswer(world, payload.pergunta_id) : undefined;
    if (!other) throw failure;
    return world.server.changeAnswer(world.executionId, other.id, payload);
  }
}

/** Gets the phone ready for the moment when the connection goes. Nobody waits for it, and it can fail no save. */
function keepReady(
  context: SavingContext,
  outbox: FormOutbox | null,
  { question }: AnswerToSave,
  stored: ExecutionAnswer,
  wasPlanned: boolean,
): void {
  const { world, store } = context;
  if (world.identity && wasPlanned) {
    // the next occasion asks again
    world.bringUpToDate().catch(() => {});
    return;
  }
  if (!outbox) return;
  store.tell({ type: 'availabilityChanged', availability: { state: 'preparing' } });
  const prepare = async () => {
    // or the phone would take the answer from before for the newer one
    await world.preparation.whenOver();
    await world.outbox.cacheRunnerAnswer(outbox.identity, world.executionId, stored);
    await prepareNextAnswer(context, outbox, question.id);
  };
  prepare().then(
    () => store.tell({ type: 'availabilityChanged', availability: { state: 'ready' } }),
    (failure) => store.tell({ type: 'availabilityChanged', availability: offlineUnavailableReason(failure) }),
  );
}
