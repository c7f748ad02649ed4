/** Finishes an execution on the server, once all its answers and photos have arrived there. */
import { isCancel } from 'axios';
import type { EvidenceContext } from '../../../client/apiClient';
import { normaliseError } from '../../../client/errors';
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { draftFromAnswer } from '../../../form/filling/draftValues';
import type { ExecutionAnswer, ExecutionStructure, MediaItem } from '../../../form/records/executionRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import { isAnswerMissingOnServer } from '../../../offline/outbox/answerSending';
import { isExecutionNotFoundError } from '../../../offline/refusals';
import { EnrollmentError } from '../../../offline/vault/authorization/offlineGrantManager';
import { copyGeolocationFields } from '../../core/location/captureRecords';
import { waitForResultOrAbort } from '../../core/widgets/loading/waitForResultOrAbort';
import { executionResultPath, type ResultRouteState } from '../leaving/executionResultPath';
import { forgetLastPage } from '../leaving/rememberedPage';
import type { OpenForm } from '../opened/openForm';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { RunnerServices } from '../opened/runnerServices';
import { formatFailure } from '../saving/formatFailure';
import {
  EXECUTION_GONE_TEXT,
  ExecutionOperationError,
  stageOperationMessage,
} from '../saving/operationErrors';
import { restoreUnsavedEntries } from '../saving/restoreUnsavedEntries';
import { saveFailureText } from '../saving/saveFailures';
import { groupMediaByQuestion } from '../state/questionMedia';
import { isWaitingForSync, listUnconfirmedOperations, requiresGeolocation } from '../state/runnerFacts';
import { answersByQuestion, correctionRoundIdOf, type RunnerState } from '../state/runnerState';
import { getUnsavedQuestionIds } from '../state/unsavedDrafts';
import { getVisibleForm, listHiddenQuestions } from '../state/visibleForm';
import type { FinishOptions } from '../strategies/saveStrategy';
import { getFinishBlockedReason } from './getFinishBlockedReason';
import { canCaptureFinishPosition, captureFinishPosition } from './requiredFinishPosition';
import { saveSectionsAndShowRefusals, validateSections } from './showValidationIssues';

export async function finishExecutionOnServer(
  services: RunnerServices,
  { signal, schedules }: FinishOptions,
): Promise<void> {
  const { store, deps } = services;
  const context = deps.evidence.evidenceContext();
  if (!context) throw new Error('Sessão indisponível.');
  try {
    store.dispatch({ type: 'finishStep', text: 'Finalizando...', canContinue: true });
    const stored = await syncWithServerBeforeFinish(services, signal);
    if (!stored) return;
    const [structure, answers, media] = stored;
    // the execution has already ended, by a request whose response was lost or by another user
    if (!isOpenExecutionStatus(structure.execution.status)) {
      return showFinishedExecution(services, assertFinishedWithFinalObservation(services, structure), signal);
    }
    if (hasNewCorrectionRequest(services, structure) || !validateServerAnswers(services, answers, media))
      return;
    if (!schedules) {
      const proposals = await waitForResultOrAbort(deps.server.proposals(deps.executionId), signal);
      if (!proposals || signal.aborted) return;
      if (proposals.length > 0) {
        store.dispatch({ type: 'schedulesProposed', proposals });
        return;
      }
    }
    store.dispatch({ type: 'finishStep', text: 'Finalizando...' });
    const finish = sendFinishRequest(services, context, signal, schedules).catch(
      (failure: ExecutionOperationError) => {
        if (!signal.aborted) throw failure;
        // a worker who went on filling has to know that the finish failed
        deps.stage.fail(stageOperationMessage(failure));
      },
    );
    await waitForResultOrAbort(finish, signal);
  } finally {
    store.dispatch({ type: 'finishPaused' });
  }
}

type ServerData = [ExecutionStructure, ExecutionAnswer[], MediaItem[]];

/**
 * Sends all unsent answers and photos, then reads the execution from the server. Returns null if that fails, after
 * showing the error, or if the worker continues filling.
 */
async function syncWithServerBeforeFinish(
  services: RunnerServices,
  signal: AbortSignal,
): Promise<ServerData | null> {
  const { store, deps } = services;
  try {
    // lets the worker go on filling at once, even while requests hang
    const stored = await waitForResultOrAbort(uploadAnswersAndFetchExecution(services, signal), signal);
    if (!stored || signal.aborted) return null;
    const unsaved = getUnsavedQuestionIds(store.getState()).size;
    // rules depend on all answers, and another device may have added some
    store.dispatch({ type: 'answersRead', answers: stored[1] });
    // saves newer answers again that a delayed request has overwritten on the server
    if (getUnsavedQuestionIds(store.getState()).size > unsaved)
      return syncWithServerBeforeFinish(services, signal);
    assertCanFinishExecution(services);
    return stored;
  } catch (failure) {
    const sentence = isExecutionNotFoundError(failure)
      ? EXECUTION_GONE_TEXT
      : (saveFailureText(store.getState(), failure) ?? formatFailure(failure));
    if (!signal.aborted && !isCancel(failure)) deps.stage.fail(sentence);
    return null;
  }
}

async function uploadAnswersAndFetchExecution(
  services: RunnerServices,
  signal: AbortSignal,
): Promise<ServerData> {
  const { executionId, server, evidence } = services.deps;
  const isAllRestored = await restoreUnsavedEntries(services);
  await saveSectionsAndShowRefusals(services, getVisibleForm(services.store.getState()).sections);
  await evidence.waitEvidence(
    executionId,
    signal,
    undefined,
    createDiscardableEvidenceFilter(services.store.getState()),
  );
  await sendQueuedAnswers(services, isAllRestored);
  // repeats the upload if some unsent entries could only be restored now, as the vault was locked before
  if (!isAllRestored && (await restoreUnsavedEntries(services)))
    return uploadAnswersAndFetchExecution(services, signal);
  return Promise.all([server.structure(executionId), server.answers(executionId), server.media(executionId)]);
}

/** Whether a reviewer has requested a correction since the form was loaded. The finish would ignore that request. */
function hasNewCorrectionRequest({ store, deps }: OpenForm, { execution }: ExecutionStructure): boolean {
  if (correctionRoundIdOf(execution) === store.getState().ending?.round) return false;
  deps.cache.endedElsewhere();
  deps.stage.fail(
    `O revisor pediu uma correção enquanto isso. Confira as respostas antes de finalizar ${deps.theExecution()}.`,
  );
  return true;
}

/** Validates the answers and photos on the server, as the server finishes with these, not with those on the screen. */
function validateServerAnswers(
  form: OpenForm,
  answers: readonly ExecutionAnswer[],
  media: readonly MediaItem[],
): boolean {
  const state = form.store.getState();
  const drafts = Object.fromEntries(answers.map((answer) => [answer.pergunta_id, draftFromAnswer(answer)]));
  const saved = groupMediaByQuestion({ ...state, answers: answersByQuestion(answers) }, media);
  return validateSections(form, getVisibleForm(state).sections, drafts, saved);
}

/** Sends the answers that still wait in the phone's outbox, as the server accepts none after the finish. */
async function sendQueuedAnswers(
  { store, deps, saving }: RunnerServices,
  isAllRestored: boolean,
): Promise<void> {
  const { identity, executionId, outbox } = deps;
  // opens the vault only if answers wait in the outbox or earlier entries aren't restored yet
  if (!identity || (isAllRestored && !isWaitingForSync(store.getState()))) return;
  try {
    await deps.openVault('unlock');
  } catch (failure) {
    const isTrusted = !(failure instanceof EnrollmentError && failure.isRefusal);
    if (isTrusted || listUnconfirmedOperations(store.getState()).length > 0) throw failure;
    // if the server no longer trusts this phone, the form was opened without the vault, and is finished without it
    return store.dispatch({ type: 'operationsSettled', operations: [] });
  }
  // also retries refused answers, which the server may accept by now
  await outbox.resetBackoff(identity, [executionId]);
  await outbox.sync(identity);
  const readQueue = async () => {
    const operations = await outbox.getOperationsForExecution(identity, executionId);
    store.dispatch({ type: 'operationsSettled', operations });
    return operations;
  };
  const lost = (await readQueue()).filter(isAnswerMissingOnServer);
  for (const { question_id } of lost) await saving.saveAnswer(question_id);
  if (lost.length > 0) await readQueue();
  assertCanFinishExecution({ store, deps });
}

function assertCanFinishExecution({ store, deps }: OpenForm): void {
  const obstacle = getFinishBlockedReason(store.getState(), deps.theExecution(), { canSend: false });
  if (obstacle) throw new Error(obstacle);
}

/** Returns a filter for refused evidence whose question is hidden by a rule, which the finish ignores. */
function createDiscardableEvidenceFilter(state: RunnerState): (item: EvidenceQueueItem) => boolean {
  const hidden = new Set(listHiddenQuestions(state).map(({ id }) => id));
  return ({ question, refused }) => hidden.has(question) && Boolean(refused?.times);
}

/**
 * Discards unsent answers and refused evidence of hidden questions, which the server won't accept after the finish.
 * What can't be discarded stays in the send queue.
 */
async function discardEntriesOfHiddenQuestions({ store, deps }: OpenForm): Promise<void> {
  const { identity, executionId, outbox, evidence } = deps;
  for (const { question_id } of listUnconfirmedOperations(store.getState())) {
    if (identity) outbox.dropReplacedAnswers(identity, executionId, question_id).catch(() => {});
  }
  const files = await evidence.executionEvidence(executionId);
  for (const item of files.filter(createDiscardableEvidenceFilter(store.getState())))
    await evidence.removeEvidence(item);
}

/**
 * Sends the finish request. If the worker stops waiting, `signal` doesn't abort the request, but the result won't open.
 */
async function sendFinishRequest(
  services: RunnerServices,
  context: EvidenceContext,
  signal: AbortSignal,
  schedules: ChosenSchedule[] = [],
): Promise<void> {
  const { store, deps } = services;
  const { executionId, server, evidence } = deps;
  const observacao_final = normalizeFinalObservation(store.getState().finalObservation);
  if (requiresGeolocation(store.getState(), 'FINISH') && !(await canCaptureFinishPosition(services))) return;
  const position = await captureFinishPosition(services);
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
      createDiscardableEvidenceFilter(store.getState()),
    )
    .catch(async (failure) => {
      const api = normaliseError(failure);
      // the finish may have succeeded although its response was lost
      const mayBeOver = api.isNetworkError || api.code === 'EXECUTION_NOT_OPEN';
      const present = mayBeOver && (await server.structure(executionId).catch(() => null));
      if (!present || isOpenExecutionStatus(present.execution.status)) {
        throw new ExecutionOperationError('finish', api);
      }
      return assertFinishedWithFinalObservation(services, present);
    });
  showFinishedExecution(services, finished, signal);
}

/**
 * Throws if the execution was cancelled, or finished without the worker's final observation. The form then stays open,
 * and keeps the observation.
 */
function assertFinishedWithFinalObservation(
  { store, deps }: OpenForm,
  ended: ExecutionStructure,
): ExecutionStructure {
  const { status, observacao_final } = ended.execution;
  const isCancelled = status === 'CANCELADA';
  if (!isCancelled && isFinalObservationStored(store.getState().finalObservation, observacao_final))
    return ended;
  deps.cache.endedElsewhere();
  throw new ExecutionOperationError('finish', isCancelled ? CANCELLED : FINISHED_WITHOUT_OBSERVATION);
}

const CANCELLED = { status: 409, message: 'Ela foi cancelada enquanto isso.' };
const FINISHED_WITHOUT_OBSERVATION = {
  status: 409,
  message: 'Ela já foi finalizada em outro lugar, sem a sua observação final.',
};

/** Whether the server has the worker's final observation, or the worker has written none. */
function isFinalObservationStored(own: string, stored: string | null | undefined): boolean {
  const [written, kept] = [own, stored].map((text) => text?.split(/\s+/).join(' ').trim() ?? '');
  return written === '' || written === kept;
}

function showFinishedExecution(
  { store, deps, recovery }: RunnerServices,
  finished: ExecutionStructure,
  signal: AbortSignal,
) {
  const { executionId, returnTo } = deps;
  discardEntriesOfHiddenQuestions({ store, deps }).catch(() => {});
  deps.cache.finished(finished);
  forgetLastPage(executionId);
  recovery.discardRecoveryRecord();
  // if the worker went on filling, the result doesn't open: the form is read again and says that it is finished
  if (signal.aborted) return deps.cache.endedElsewhere();
  const state: ResultRouteState = {
    returnTo,
    finishedStructure: finished,
    finishedMedia: deps.cache.serverMedia(),
  };
  deps.stage.leaveTo(executionResultPath(executionId, returnTo), state);
}
