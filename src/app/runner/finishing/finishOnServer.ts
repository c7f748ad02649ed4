/** Finishes an execution whose answers are on the server, once the last photo has arrived there. */
import { isCancel } from 'axios';
import { type NormalisedApiError, normaliseError } from '../../../client/errors';
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { draftFromAnswer } from '../../../form/filling/draftValues';
import type { ExecutionStructure, GeolocationCapture } from '../../../form/records/executionRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import { isAnswerLost } from '../../../offline/outbox/answerSending';
import { saysExecutionGone } from '../../../offline/refusals';
import { copyGeolocationFields } from '../../core/location/captureRecords';
import { unlessStopped } from '../../core/unlessStopped';
import { forgetPage } from '../leaving/rememberedPage';
import { type ResultRouteState, resultPath } from '../leaving/resultPath';
import type { RunnerHands } from '../opened/runnerHands';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { FinishWish } from '../roads/road';
import { failureSentence } from '../saving/failureSentence';
import { ExecutionOperationError, TAKEN_FROM_PERSON } from '../saving/operationErrors';
import { saveFailureText } from '../saving/saveFailures';
import { fillingOf, hiddenQuestions } from '../state/filling';
import { mediaByQuestion } from '../state/questionMedia';
import { isWaitingForSync, requiresPosition, unconfirmedOperations } from '../state/runnerFacts';
import { answersByQuestion, type RunnerState, roundOf } from '../state/runnerState';
import { unsavedQuestions } from '../state/unsavedDrafts';
import { areComplete, storeEverything } from './findIssues';
import { finishObstacle } from './finishObstacle';
import { canCaptureFinish, captureFinish } from './requiredFinishPosition';

export async function finishOnServer(hands: RunnerHands, { signal, schedules }: FinishWish): Promise<void> {
  const { store, world } = hands;
  const context = world.evidence.evidenceContext();
  if (!context) throw new Error('Sessão indisponível.');
  try {
    if (!(await isEverythingThere(hands, signal))) return;
    if (!schedules) {
      const proposals = await unlessStopped(world.server.proposals(world.executionId), signal);
      if (!proposals || signal.aborted) return;
      if (proposals.length > 0) {
        store.tell({ type: 'schedulesProposed', proposals });
        return;
      }
    }
    store.tell({ type: 'finishStep', text: 'Finalizando...' });
    const needsPosition = requiresPosition(store.read(), 'FINISH');
    if (needsPosition && !(await canCaptureFinish(hands))) return;
    const position = await captureFinish(hands);
    if (position === false) return;
    await sendFinish(hands, context, position, schedules);
  } finally {
    store.tell({ type: 'finishPaused' });
  }
}

/**
 * An earlier try may have arrived although its answer was lost, or somebody has finished the execution in another tab
 * or on another device: what the reviewer has sent back since must not be finished uncorrected.
 */
async function isSentBackSince({ store, world }: RunnerHands): Promise<boolean> {
  const { execution } = await world.server.structure(world.executionId).catch((failure) => {
    throw saysExecutionGone(failure) ? new Error(TAKEN_FROM_PERSON) : failure;
  });
  const isSame = roundOf(execution) === store.read().ending?.round;
  if (isSame || !isOpenExecutionStatus(execution.status)) return false;
  world.cache.endedElsewhere();
  world.stage.fail(
    `O revisor pediu uma correção enquanto isso. Confira as respostas antes de finalizar ${world.theExecution()}.`,
  );
  return true;
}

/** The server's answers and photos are looked at, not the screen's: they are what it finishes with. */
async function isEverythingThere(hands: RunnerHands, signal: AbortSignal): Promise<boolean> {
  const { store, world } = hands;
  store.tell({ type: 'finishStep', text: 'Finalizando...', canContinue: true });
  try {
    // whoever goes on filling is free at once, also on a line through which nothing comes
    const stored = await unlessStopped(storeAndRead(hands, signal), signal);
    if (!stored || signal.aborted) return false;
    const [answers, media] = stored;
    const unsaved = unsavedQuestions(store.read()).size;
    // another device may have answered, too, and the rules go by all answers
    store.tell({ type: 'answersRead', answers });
    // one that was given up for lost has arrived after all, and undone a newer one
    if (unsavedQuestions(store.read()).size > unsaved) return isEverythingThere(hands, signal);
    assertNoObstacle(hands);
    const drafts = Object.fromEntries(answers.map((answer) => [answer.pergunta_id, draftFromAnswer(answer)]));
    const saved = mediaByQuestion({ ...store.read(), answers: answersByQuestion(answers) }, media);
    return areComplete(hands, fillingOf(store.read()).sections, drafts, saved);
  } catch (failure) {
    const sentence = saveFailureText(store.read(), failure) ?? failureSentence(failure);
    if (!signal.aborted && !isCancel(failure)) world.stage.fail(sentence);
    return false;
  }
}

async function storeAndRead(hands: RunnerHands, signal: AbortSignal) {
  const { executionId, server, evidence } = hands.world;
  if (await isSentBackSince(hands)) return null;
  await storeEverything(hands, fillingOf(hands.store.read()).sections);
  await evidence.waitEvidence(executionId, signal, undefined, leftOutOf(hands.store.read()));
  await sendQueuedAnswers(hands);
  return Promise.all([server.answers(executionId), server.media(executionId)]);
}

/** On the phone the last answer may have joined the queue a moment ago: nothing is taken any more after the finish. */
async function sendQueuedAnswers({ store, world, saving }: RunnerHands): Promise<void> {
  const { identity, executionId, outbox } = world;
  if (!identity || !isWaitingForSync(store.read())) return;
  await world.openVault('unlock');
  // whatever the server has refused hours ago may be welcome by now
  await outbox.askAgain(identity, [executionId]);
  await outbox.sync(identity);
  const readQueue = async () => {
    const operations = await outbox.getOperationsForExecution(identity, executionId);
    store.tell({ type: 'operationsSettled', operations });
    return operations;
  };
  const lost = (await readQueue()).filter(isAnswerLost);
  for (const { question_id } of lost) await saving.save(question_id);
  if (lost.length > 0) await readQueue();
  assertNoObstacle({ store, world });
}

function assertNoObstacle({ store, world }: Pick<RunnerHands, 'store' | 'world'>): void {
  const obstacle = finishObstacle(store.read(), world.theExecution(), { canSend: false });
  if (obstacle) throw new Error(obstacle);
}

/** Photos and files that the server refuses, of questions that a rule hides: nobody is asked for them any more. */
function leftOutOf(state: RunnerState): (item: EvidenceQueueItem) => boolean {
  const hidden = new Set(hiddenQuestions(state).map(({ id }) => id));
  return ({ question, refused }) => hidden.has(question) && Boolean(refused?.times);
}

/**
 * What belongs to questions that a rule hides: from now on the server refuses it, and nobody could mend it. The send
 * queue offers to discard what stays.
 */
async function dropHiddenWork({ store, world }: Pick<RunnerHands, 'store' | 'world'>): Promise<void> {
  const { identity, executionId, outbox, evidence } = world;
  for (const { question_id } of unconfirmedOperations(store.read())) {
    if (identity) outbox.dropReplacedAnswers(identity, executionId, question_id).catch(() => {});
  }
  const files = await evidence.executionEvidence(executionId);
  for (const item of files.filter(leftOutOf(store.read()))) await evidence.removeEvidence(item);
}

async function sendFinish(
  { store, world, memory }: RunnerHands,
  context: NonNullable<ReturnType<RunnerHands['world']['evidence']['evidenceContext']>>,
  position: GeolocationCapture | null,
  schedules: ChosenSchedule[] = [],
): Promise<void> {
  const { executionId, server, evidence, returnTo } = world;
  const request = copyGeolocationFields(
    {
      observacao_final: normalizeFinalObservation(store.read().finalObservation),
      ...(schedules.length > 0 && { programacoes_automaticas: schedules }),
    },
    position,
  );
  const finished = await evidence
    .finalizeWithEvidence(
      executionId,
      context,
      () => server.finish(executionId, request, context),
      leftOutOf(store.read()),
    )
    .catch(async (failure) => {
      const api = normaliseError(failure);
      const ended = await structureIfEnded(world, api);
      if (!ended) throw new ExecutionOperationError('finish', api);
      const isCancelled = ended.execution.status === 'CANCELADA';
      const isRemarkLost = !isSameText(request.observacao_final, ended.execution.observacao_final);
      if (!isCancelled && !isRemarkLost) return ended;
      // the form stays, and what was entered can be read there
      world.cache.endedElsewhere();
      throw new ExecutionOperationError('finish', isCancelled ? CANCELLED : FINISHED_WITHOUT_REMARK);
    });
  dropHiddenWork({ store, world }).catch(() => {});
  world.cache.finished(finished);
  forgetPage(executionId);
  memory.forget();
  const state: ResultRouteState = {
    returnTo,
    finishedStructure: finished,
    finishedMedia: world.cache.serverMedia(),
  };
  world.stage.leaveTo(resultPath(executionId, returnTo), state);
}

const CANCELLED = { status: 409, message: 'Ela foi cancelada enquanto isso.' };
const FINISHED_WITHOUT_REMARK = {
  status: 409,
  message: 'Ela já foi finalizada em outro lugar, sem a sua observação final.',
};

/** Nobody misses a remark that they haven't made. */
function isSameText(own: string | null, stored: string | null | undefined): boolean {
  const [written, kept] = [own, stored].map((text) => text?.split(/\s+/).join(' ').trim() ?? '');
  return written === '' || written === kept;
}

/**
 * The finish may have arrived although its answer was lost, or somebody has finished the execution on another device, or
 * cancelled it.
 */
async function structureIfEnded(
  { server, executionId }: RunnerHands['world'],
  { isNetworkError, code }: NormalisedApiError,
): Promise<ExecutionStructure | null> {
  if (!isNetworkError && code !== 'EXECUTION_NOT_OPEN') return null;
  const structure = await server.structure(executionId).catch(() => null);
  return structure && !isOpenExecutionStatus(structure.execution.status) ? structure : null;
}
