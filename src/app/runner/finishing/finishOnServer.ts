/** Finishes an execution whose answers are on the server, once the last photo has arrived there. */
import { isCancel } from 'axios';
import type { EvidenceContext } from '../../../client/apiClient';
import { normaliseError } from '../../../client/errors';
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { draftFromAnswer } from '../../../form/filling/draftValues';
import type { ExecutionAnswer, ExecutionStructure, MediaItem } from '../../../form/records/executionRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import { isAnswerLost } from '../../../offline/outbox/answerSending';
import { isExecutionGone } from '../../../offline/refusals';
import { EnrollmentError } from '../../../offline/vault/authorization/enrollment';
import { copyGeolocationFields } from '../../core/location/captureRecords';
import { untilAborted } from '../../core/widgets/loading/untilAborted';
import { forgetPage } from '../leaving/rememberedPage';
import { type ResultRouteState, resultPath } from '../leaving/resultPath';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { RunnerServices } from '../opened/runnerServices';
import { failureSentence } from '../saving/failureSentence';
import {
  EXECUTION_GONE_TEXT,
  ExecutionOperationError,
  stageOperationMessage,
} from '../saving/operationErrors';
import { restoreEarlierEntries } from '../saving/restoreEarlierEntries';
import { saveFailureText } from '../saving/saveFailures';
import { groupMediaByQuestion } from '../state/questionMedia';
import { isWaitingForSync, requiresPosition, unconfirmedOperations } from '../state/runnerFacts';
import { answersByQuestion, fillingRoundOf, type RunnerState } from '../state/runnerState';
import { unsavedQuestionIds } from '../state/unsavedDrafts';
import { getVisibleForm, hiddenQuestions } from '../state/visibleForm';
import type { FinishOptions } from '../strategies/saveStrategy';
import { areComplete, storeEverything } from './findIssues';
import { finishObstacle } from './finishObstacle';
import { canCaptureFinish, captureFinish } from './requiredFinishPosition';

export async function finishOnServer(
  services: RunnerServices,
  { signal, schedules }: FinishOptions,
): Promise<void> {
  const { store, deps } = services;
  const context = deps.evidence.evidenceContext();
  if (!context) throw new Error('Sessão indisponível.');
  try {
    store.dispatch({ type: 'finishStep', text: 'Finalizando...', canContinue: true });
    const stored = await gather(services, signal);
    if (!stored) return;
    const [structure, answers, media] = stored;
    // by an earlier try whose response was lost, or by somebody else
    if (!isOpenExecutionStatus(structure.execution.status)) {
      return showResult(services, asWanted(services, structure), signal);
    }
    if (isSentBackSince(services, structure) || !isComplete(services, answers, media)) return;
    if (!schedules) {
      const proposals = await untilAborted(deps.server.proposals(deps.executionId), signal);
      if (!proposals || signal.aborted) return;
      if (proposals.length > 0) {
        store.dispatch({ type: 'schedulesProposed', proposals });
        return;
      }
    }
    store.dispatch({ type: 'finishStep', text: 'Finalizando...' });
    const finish = sendFinish(services, context, signal, schedules).catch(
      (failure: ExecutionOperationError) => {
        if (!signal.aborted) throw failure;
        // whoever has gone on meanwhile may take it for finished
        deps.stage.fail(stageOperationMessage(failure));
      },
    );
    await untilAborted(finish, signal);
  } finally {
    store.dispatch({ type: 'finishPaused' });
  }
}

type Stored = [ExecutionStructure, ExecutionAnswer[], MediaItem[]];

/**
 * What the server has once everything that was entered here is there. Null when that can't be, of which the worker has
 * been told, or when they would rather go on filling.
 */
async function gather(services: RunnerServices, signal: AbortSignal): Promise<Stored | null> {
  const { store, deps } = services;
  try {
    // whoever goes on filling is free at once, also on a line through which nothing comes
    const stored = await untilAborted(storeAndRead(services, signal), signal);
    if (!stored || signal.aborted) return null;
    const unsaved = unsavedQuestionIds(store.read()).size;
    // another device may have answered, too, and the rules go by all answers
    store.dispatch({ type: 'answersRead', answers: stored[1] });
    // one that was given up for lost has arrived after all, and undone a newer one
    if (unsavedQuestionIds(store.read()).size > unsaved) return gather(services, signal);
    assertNoObstacle(services);
    return stored;
  } catch (failure) {
    const sentence = isExecutionGone(failure)
      ? EXECUTION_GONE_TEXT
      : (saveFailureText(store.read(), failure) ?? failureSentence(failure));
    if (!signal.aborted && !isCancel(failure)) deps.stage.fail(sentence);
    return null;
  }
}

async function storeAndRead(services: RunnerServices, signal: AbortSignal): Promise<Stored> {
  const { executionId, server, evidence } = services.deps;
  const isAllBack = await restoreEarlierEntries(services);
  await storeEverything(services, getVisibleForm(services.store.read()).sections);
  await evidence.waitEvidence(executionId, signal, undefined, leftOutOf(services.store.read()));
  await sendQueuedAnswers(services, isAllBack);
  // the phone was locked, or hadn't told yet what its outbox holds: what was remembered there comes back only now
  if (!isAllBack && (await restoreEarlierEntries(services))) return storeAndRead(services, signal);
  return Promise.all([server.structure(executionId), server.answers(executionId), server.media(executionId)]);
}

/** What the reviewer has sent back since the worker opened the form must not be finished uncorrected. */
function isSentBackSince({ store, deps }: RunnerServices, { execution }: ExecutionStructure): boolean {
  if (fillingRoundOf(execution) === store.read().ending?.round) return false;
  deps.cache.endedElsewhere();
  deps.stage.fail(
    `O revisor pediu uma correção enquanto isso. Confira as respostas antes de finalizar ${deps.theExecution()}.`,
  );
  return true;
}

/** The server's answers and photos are looked at, not the screen's: they are what it finishes with. */
function isComplete(
  services: RunnerServices,
  answers: readonly ExecutionAnswer[],
  media: readonly MediaItem[],
): boolean {
  const state = services.store.read();
  const drafts = Object.fromEntries(answers.map((answer) => [answer.pergunta_id, draftFromAnswer(answer)]));
  const saved = groupMediaByQuestion({ ...state, answers: answersByQuestion(answers) }, media);
  return areComplete(services, getVisibleForm(state).sections, drafts, saved);
}

/** On the phone the last answer may have joined the outbox a moment ago: nothing is taken any more after the finish. */
async function sendQueuedAnswers({ store, deps, saving }: RunnerServices, isAllBack: boolean): Promise<void> {
  const { identity, executionId, outbox } = deps;
  // what an earlier visit has left can only be read once the vault is open
  if (!identity || (isAllBack && !isWaitingForSync(store.read()))) return;
  try {
    await deps.openVault('unlock');
  } catch (failure) {
    const isTrusted = !(failure instanceof EnrollmentError && failure.isRefusal);
    if (isTrusted || unconfirmedOperations(store.read()).length > 0) throw failure;
    // the form was opened past the vault of a phone that the server no longer trusts, and is finished past it, too
    return store.dispatch({ type: 'operationsSettled', operations: [] });
  }
  // whatever the server has refused hours ago may be welcome by now
  await outbox.askAgain(identity, [executionId]);
  await outbox.sync(identity);
  const readQueue = async () => {
    const operations = await outbox.getOperationsForExecution(identity, executionId);
    store.dispatch({ type: 'operationsSettled', operations });
    return operations;
  };
  const lost = (await readQueue()).filter(isAnswerLost);
  for (const { question_id } of lost) await saving.save(question_id);
  if (lost.length > 0) await readQueue();
  assertNoObstacle({ store, deps });
}

function assertNoObstacle({ store, deps }: Pick<RunnerServices, 'store' | 'deps'>): void {
  const obstacle = finishObstacle(store.read(), deps.theExecution(), { canSend: false });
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
async function dropHiddenWork({ store, deps }: Pick<RunnerServices, 'store' | 'deps'>): Promise<void> {
  const { identity, executionId, outbox, evidence } = deps;
  for (const { question_id } of unconfirmedOperations(store.read())) {
    if (identity) outbox.dropReplacedAnswers(identity, executionId, question_id).catch(() => {});
  }
  const files = await evidence.executionEvidence(executionId);
  for (const item of files.filter(leftOutOf(store.read()))) await evidence.removeEvidence(item);
}

/** Once begun, it goes on without the worker, too: `signal` says that they don't wait for it any more. */
async function sendFinish(
  services: RunnerServices,
  context: EvidenceContext,
  signal: AbortSignal,
  schedules: ChosenSchedule[] = [],
): Promise<void> {
  const { store, deps } = services;
  const { executionId, server, evidence } = deps;
  const observacao_final = normalizeFinalObservation(store.read().finalObservation);
  if (requiresPosition(store.read(), 'FINISH') && !(await canCaptureFinish(services))) return;
  const position = await captureFinish(services);
  if (position === false) return;
  const request = copyGeolocationFields(
    { observacao_final, ...(schedules.length > 0 && { programacoes_automaticas: schedules }) },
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
      // it may have arrived although its response was lost
      const mayBeOver = api.isNetworkError || api.code === 'EXECUTION_NOT_OPEN';
      const present = mayBeOver && (await server.structure(executionId).catch(() => null));
      if (!present || isOpenExecutionStatus(present.execution.status)) {
        throw new ExecutionOperationError('finish', api);
      }
      return asWanted(services, present);
    });
  showResult(services, finished, signal);
}

/** An execution that is over as this person wants it to be. If it isn't, the form stays, and what was entered can be read there. */
function asWanted({ store, deps }: RunnerServices, ended: ExecutionStructure): ExecutionStructure {
  const { status, observacao_final } = ended.execution;
  const isCancelled = status === 'CANCELADA';
  if (!isCancelled && isSameText(store.read().finalObservation, observacao_final)) return ended;
  deps.cache.endedElsewhere();
  throw new ExecutionOperationError('finish', isCancelled ? CANCELLED : FINISHED_WITHOUT_REMARK);
}

const CANCELLED = { status: 409, message: 'Ela foi cancelada enquanto isso.' };
const FINISHED_WITHOUT_REMARK = {
  status: 409,
  message: 'Ela já foi finalizada em outro lugar, sem a sua observação final.',
};

/** Nobody misses a remark that they haven't made. */
function isSameText(own: string, stored: string | null | undefined): boolean {
  const [written, kept] = [own, stored].map((text) => text?.split(/\s+/).join(' ').trim() ?? '');
  return written === '' || written === kept;
}

function showResult(
  { store, deps, recovery }: RunnerServices,
  finished: ExecutionStructure,
  signal: AbortSignal,
) {
  const { executionId, returnTo } = deps;
  dropHiddenWork({ store, deps }).catch(() => {});
  deps.cache.finished(finished);
  forgetPage(executionId);
  recovery.discardRecord();
  // whoever has gone on stays where they are; the form, if they are still in it, says how it has ended
  if (signal.aborted) return deps.cache.endedElsewhere();
  const state: ResultRouteState = {
    returnTo,
    finishedStructure: finished,
    finishedMedia: deps.cache.serverMedia(),
  };
  deps.stage.leaveTo(resultPath(executionId, returnTo), state);
}
