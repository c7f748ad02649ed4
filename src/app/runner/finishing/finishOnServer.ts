/** Finishes an execution whose answers are on the server, once the last photo has arrived there. */
import { isCancel } from 'axios';
import { type NormalisedApiError, normaliseError } from '../../../client/errors';
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { draftFromAnswer } from '../../../form/filling/draftValues';
import type { ExecutionStructure, GeolocationCapture } from '../../../form/records/executionRecords';
import { copyGeolocationFields } from '../../core/location/captureRecords';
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
      const proposals = await world.server.proposals(world.executionId);
      if (proposals.length > 0) {
        store.tell({ type: 'schedulesProposed', proposals });
        return;
      }
    }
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
  const { executionId, server, evidence } = world;
  store.tell({ type: 'finishStep', text: 'Finalizando...', canContinue: true });
  try {
    await storeEverything(hands, fillingOf(store.read()).sections);
    await evidence.waitEvidence(executionId, signal);
    await sendQueuedAnswers(hands, signal);
    const [answers, media] = await Promise.all([server.answers(executionId), server.media(executionId)]);
    if (signal.aborted) return false;
    store.tell({ type: 'finishStep', text: 'Finalizando...' });
    const unsaved = unsavedQuestions(store.read()).size;
    // another device may have answered, too, and the rules go by all answers
    store.tell({ type: 'answersRead', answers });
    // one that was given up for lost has arrived after all, and undone a newer one
    if (unsavedQuestions(store.read()).size > unsaved) return isEverythingThere(hands, signal);
    const stored = answersByQuestion(answers);
    const drafts = Object.fromEntries(answers.map((answer) => [answer.pergunta_id, draftFromAnswer(answer)]));
    const saved = mediaByQuestion({ ...store.read(), answers: stored }, media);
    return areComplete(hands, fillingOf(store.read()).sections, drafts, saved);
  } catch (failure) {
    const sentence = saveFailureText(store.read(), failure) ?? failureSentence(failure);
    if (!signal.aborted && !isCancel(failure)) world.stage.fail(sentence);
    return false;
  }
}

/** On the phone the last answer may have joined the queue a moment ago: nothing is taken any more after the finish. */
async function sendQueuedAnswers({ store, world }: RunnerHands, signal: AbortSignal): Promise<void> {
  const { identity, executionId, phone } = world;
  if (!identity || !isWaitingForSync(store.read())) return;
  const goesOnFilling = new Promise((resolve) => signal.addEventListener('abort', resolve, { once: true }));
  await world.openVault('unlock');
  await Promise.race([phone.sync(identity), goesOnFilling]);
  const operations = await phone.getOperationsForExecution(identity, executionId);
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
