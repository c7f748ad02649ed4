/** Finishes an execution whose answers are on the server, once the last photo has arrived there. */
import { isCancel } from 'axios';
import { type NormalisedApiError, normaliseError } from '../../../client/errors';
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { draftFromAnswer } from '../../../form/filling/draftValues';
import type { ExecutionStructure, GeolocationCapture } from '../../../form/records/executionRecords';
import { copyGeolocationFields } from '../../core/location/captureRecords';
import { unlessStopped } from '../../core/unlessStopped';
import { forgetPage } from '../leaving/rememberedPage';
import { type ResultRouteState, resultPath } from '../leaving/resultPath';
import type { RunnerHands } from '../opened/runnerHands';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { FinishWish } from '../roads/road';
import { failureSentence } from '../saving/failureSentence';
import { ExecutionOperationError } from '../saving/operationErrors';
import { saveFailureText } from '../saving/saveFailures';
import { fillingOf } from '../state/filling';
import { mediaByQuestion } from '../state/questionMedia';
import { isWaitingForSync, requiresPosition } from '../state/runnerFacts';
import { answersByQuestion } from '../state/runnerState';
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
  await storeEverything(hands, fillingOf(hands.store.read()).sections);
  await evidence.waitEvidence(executionId, signal);
  await sendQueuedAnswers(hands);
  return Promise.all([server.answers(executionId), server.media(executionId)]);
}

/** On the phone the last answer may have joined the queue a moment ago: nothing is taken any more after the finish. */
async function sendQueuedAnswers({ store, world }: RunnerHands): Promise<void> {
  const { identity, executionId, outbox } = world;
  if (!identity || !isWaitingForSync(store.read())) return;
  await world.openVault('unlock');
  await outbox.sync(identity);
  const operations = await outbox.getOperationsForExecution(identity, executionId);
  store.tell({ type: 'operationsSettled', operations });
  const obstacle = finishObstacle(store.read(), world.theExecution(), { canSend: false });
  if (obstacle) throw new Error(obstacle);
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
    .finalizeWithEvidence(executionId, context, () => server.finish(executionId, request, context))
    .catch(async (failure) => {
      const api = normaliseError(failure);
      const done = await structureIfDone(world, api);
      if (done) return done;
      throw new ExecutionOperationError('finish', api);
    });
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

/** The finish may have arrived although its answer was lost, or somebody has finished it on another device. */
async function structureIfDone(
  { server, executionId }: RunnerHands['world'],
  { isNetworkError, code }: NormalisedApiError,
): Promise<ExecutionStructure | null> {
  if (!isNetworkError && code !== 'EXECUTION_NOT_OPEN') return null;
  const structure = await server.structure(executionId).catch(() => null);
  return structure && !isOpenExecutionStatus(structure.execution.status) ? structure : null;
}
