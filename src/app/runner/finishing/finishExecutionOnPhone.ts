/** Finishes an execution that is stored on this phone. It is uploaded afterwards, as soon as there is a connection. */
import { MISSING_ANSWER_TEXT } from '../../../form/filling/answerIssues';
import { draftsFromSavedAnswers } from '../../../form/filling/draftValues';
import { describePhotoCountIssues } from '../../../form/photoRequirements';
import { isBlockingGeolocationFailure } from '../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import type { PendingCapture } from '../../../offline/localFirst/records/media';
import type { OnFinishStage, UnfinishedError } from '../../../offline/localFirst/store/finishing';
import { throwCoded } from '../../../text/data/codedErrors';
import { isRecord } from '../../../text/data/records';
import { forgetLastPage } from '../leaving/rememberedPage';
import { nativeRoutineReturnPath } from '../leaving/returnPaths';
import type { OpenForm } from '../opened/openForm';
import type { RunnerServices } from '../opened/runnerServices';
import { groupMediaByQuestion } from '../state/questionMedia';
import { hasFillingEnded, isLocalFirst, requiresGeolocation } from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';
import { getVisibleForm, listHiddenQuestions } from '../state/visibleForm';
import { createFinishStepLogger } from './createFinishStepLogger';
import { canCaptureFinishPosition, captureFinishPosition } from './requiredFinishPosition';
import { saveSectionsAndShowRefusals, showValidationIssues, validateSections } from './showValidationIssues';

/** Stores the execution as finished, and returns the success message for the worker. */
type StoreFinish = (position: GeolocationCapture | null, trace: OnFinishStage) => Promise<string>;

/**
 * Does nothing if filling has already ended, so a repeated call can't store the finish twice. A
 * failure first marks the questions it names and is then thrown again, so that the caller can
 * still handle it.
 */
export async function finishExecutionOnPhone(
  services: RunnerServices,
  storeFinish: StoreFinish,
): Promise<void> {
  if (hasFillingEnded(services.store.getState())) return;
  await saveAndFinishExecution(services, storeFinish).catch((failure) => {
    showMissingAnswers(services, failure);
    throw failure;
  });
}

/** Marks questions whose answer or photos are missing in the phone's storage, even if the form shows them. */
function showMissingAnswers(form: OpenForm, failure: unknown): void {
  // Any error can arrive here. One without `questionIds` gives an empty list, so the issues
  // already shown stay untouched.
  const { questionIds = [], violations = [] } = (
    isRecord(failure) ? failure : {}
  ) as Partial<UnfinishedError>;
  // For `questionIds` of `a` and `b` with a violation only for `b`, `a` gets the text for a
  // missing answer and `b` the description of its photo counts.
  const issues = questionIds.map((questionId) => {
    const photos = violations.find(({ pergunta_id }) => pergunta_id === questionId);
    return photos
      ? { questionId, label: describePhotoCountIssues(photos).join(' ') }
      : { questionId, label: MISSING_ANSWER_TEXT, labelIfOptional: '' };
  });
  if (issues.length > 0) showValidationIssues(form, issues);
}

/**
 * The order matters: save, validate, settle the positions, and only then discard photos and store
 * the finish. Each early return leaves the execution open, and the `finally` block ends the
 * progress display.
 */
async function saveAndFinishExecution(services: RunnerServices, storeFinish: StoreFinish): Promise<void> {
  const { store, deps } = services;
  const trace = createFinishStepLogger();
  trace('BUTTON');
  store.dispatch({ type: 'finishStep', text: 'Finalizando...' });
  try {
    await saveAnswersBeforeFinish(services);
    trace('SAVE_SECTIONS_DONE');
    if (!validateSavedAnswers(services)) return;
    trace('VALIDATION_DONE');

    const needsFinish = requiresGeolocation(store.getState(), 'FINISH');
    // Asked before waiting for the start position, so that a finish that can't get its own
    // position stops early.
    if (needsFinish && !(await canCaptureFinishPosition(services))) return;
    if (!(await ensureStartPositionCaptured(services))) return;
    if (needsFinish && isLocalFirst(store.getState())) {
      store.dispatch({ type: 'finishStep', text: 'Obtendo localização...' });
    }
    const position = await captureFinishPosition(services);
    // Only `false` stops the finish. Null goes on, and the execution is stored without a finish
    // position.
    if (position === false) return;

    store.dispatch({ type: 'finishStep', text: 'Finalizando...' });
    // Left until all checks have passed. If the finish had stopped earlier, the worker could still
    // change an answer and show the question with its photos again.
    await discardPhotosOfHiddenQuestions(services);
    const outcome = await storeFinish(position, trace);
    // From here on the execution is stored as finished. The recovery record is discarded only now,
    // because after a failed store the worker may still need it.
    store.dispatch({ type: 'finishedOnDevice' });
    forgetLastPage(deps.executionId);
    services.recovery.discardRecoveryRecord();
    trace('UI_UPDATED');
    deps.stage.succeed(outcome);
    deps.announceLocalProgress();
    deps.stage.leaveTo(nativeRoutineReturnPath(deps.returnTo), { finishedId: deps.executionId });
  } catch (failure) {
    trace('ERROR');
    throw failure;
  } finally {
    // Also runs after success and after early returns, so the text of the last step can't remain
    // on the screen.
    store.dispatch({ type: 'finishPaused' });
    trace('BUTTON_SETTLED');
  }
}

/**
 * Files and the final observation are saved before the sections, and the media are loaded before
 * the photo check, which would otherwise judge an incomplete list.
 */
async function saveAnswersBeforeFinish(services: RunnerServices): Promise<void> {
  const { store, media, phoneMedia, observation } = services;
  await media.waitForFileSaves();
  await observation.saveFinalObservation();
  await saveSectionsAndShowRefusals(services, getVisibleForm(store.getState()).sections);
  await phoneMedia.loadMediaIfMissing();
  if (groupUnstoredPhotosByVisibility(store.getState()).visible.length > 0)
    throwCoded('LOCALFIRST_MEDIA_PENDING_CUSTODY');
}

/** Groups the camera photos that aren't in the vault yet. Only those of visible questions block the finish. */
export function groupUnstoredPhotosByVisibility(state: RunnerState) {
  // If `stall` is hidden and there are captures for `stall` and `door`, `door` lands in `visible`
  // and `stall` in `hidden`.
  const hidden = listHiddenQuestions(state).map(({ id }) => id);
  const isHidden = ({ question_id }: PendingCapture) => hidden.includes(question_id);
  const { captures } = state.media;
  return { visible: captures.filter((each) => !isHidden(each)), hidden: captures.filter(isHidden) };
}

/** Discards camera photos of hidden questions, which the worker can't see to remove them. */
async function discardPhotosOfHiddenQuestions({ store, phoneMedia }: RunnerServices): Promise<void> {
  // The list is made once before the loop, so discarding a photo doesn't disturb the iteration.
  // The photos are discarded one after another, and a failure stops the finish before it is
  // stored.
  for (const capture of groupUnstoredPhotosByVisibility(store.getState()).hidden)
    await phoneMedia.discardCameraPhoto(capture);
}

function validateSavedAnswers(form: OpenForm): boolean {
  // Read again here, as saving has changed the state.
  const state = form.store.getState();
  const { sections } = getVisibleForm(state);
  // validates the saved answers, as only these will be sent
  const drafts = draftsFromSavedAnswers(sections, state.answers, state.drafts);
  return validateSections(form, sections, drafts, groupMediaByQuestion(state, []));
}

/**
 * Waits for a start position capture that may still be running. Only a blocking failure stops the
 * finish and is reported; no capture at all, or a failure that doesn't block, lets it continue.
 */
async function ensureStartPositionCaptured({ gate }: RunnerServices): Promise<boolean> {
  const capture = await gate.finishStartPositionCapture();
  if (!capture || !isBlockingGeolocationFailure(capture)) return true;
  gate.reportMissingStartPosition(capture, false);
  return false;
}
