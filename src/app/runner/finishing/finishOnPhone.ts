/** Finishes what is kept on this phone. It goes to the server by itself, now or with the next connection. */
import { draftsFromSavedAnswers } from '../../../form/filling/draftValues';
import { isBlockingGeolocationFailure } from '../../../form/positions/geolocation';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { throwCoded } from '../../../text/data/codedErrors';
import { forgetPage } from '../leaving/rememberedPage';
import { nativeRoutineReturnPath } from '../leaving/returnPaths';
import { requireIdentity } from '../saving/requireIdentity';
import { fillingOf } from '../session/filling';
import { mediaByQuestion } from '../session/questionMedia';
import { isOnPhone, requiresPosition } from '../session/runnerFacts';
import type { RunnerHands } from '../session/runnerHands';
import { areComplete } from './findIssues';
import { finishTrace } from './finishTrace';
import { flushBarrier } from './flushBarrier';
import { canCaptureFinish, captureFinish } from './requiredFinishPosition';

/**
 * Saves first, then checks what was saved, then settles the positions, and only then finalises. An
 * incomplete form or a missing position ends it without an error, while failures are traced and
 * thrown on to the caller.
 */
export async function finishOnPhone(hands: RunnerHands): Promise<void> {
  const { store, world } = hands;
  const trace = finishTrace();
  trace('BUTTON');
  store.tell({ type: 'finishStep', text: 'Finalizando...' });
  try {
    await saveEverything(hands);
    trace('SAVE_SECTIONS_DONE');
    if (!isComplete(hands)) return;
    trace('VALIDATION_DONE');

    const needsFinish = requiresPosition(store.read(), 'FINISH');
    // Asked before the start position is settled and before the location text appears, so a finish
    // that can't get its position stops early.
    if (needsFinish && !(await canCaptureFinish(hands))) return;
    if (!(await hasStartPosition(hands))) return;
    if (needsFinish) store.tell({ type: 'finishStep', text: 'Obtendo localização...' });
    const position = await captureFinish(hands);
    // Only `false` stops the finish. Any other result, even an empty one, is passed on as the
    // position.
    if (position === false) return;

    store.tell({ type: 'finishStep', text: 'Finalizando...' });
    const identity = requireIdentity(world);
    if (isOnPhone(store.read())) {
      await world.phone.finalizeLocalFirstExecution(identity, world.executionId, trace, position);
    } else {
      // An execution that isn't kept in the phone's own store is finalised here, and its sending
      // starts at once without being awaited, so the worker needn't wait for the connection.
      await world.created.finalizeExecutionOffline(identity, world.executionId, position);
      sendCreated(world.created, identity);
    }
    store.tell({ type: 'finishedOnDevice' });
    forgetPage(world.executionId);
    trace('UI_UPDATED');
    world.stage.succeed(
      isOnPhone(store.read())
        ? 'Finalizada no aparelho. A confirmação oficial depende da sincronização.'
        : 'Finalizada no aparelho. Será sincronizada automaticamente ao reconectar.',
    );
    world.announceLocalProgress();
    world.stage.leaveTo(nativeRoutineReturnPath(world.returnTo));
  } catch (failure) {
    trace('ERROR');
    throw failure;
  } finally {
    // Also runs after the early returns above, so the progress text doesn't stay when the worker
    // has to correct something.
    store.tell({ type: 'finishPaused' });
    trace('BUTTON_SETTLED');
  }
}

/** Nobody waits for it, and what fails is sent with the next occasion. A run under way may have passed it by already. */
function sendCreated(created: RunnerHands['world']['created'], identity: OfflineIdentity): void {
  const send = () => created.syncPendingOfflineExecutions(identity);
  // Read before `send()` is called, since afterwards it could report the run that this call has
  // just started. If a run was already under way, a second one follows once the first has
  // succeeded.
  const isRunning = created.hasActiveSync();
  send()
    .then((result) => (isRunning ? send() : result))
    .catch(() => {});
}

async function saveEverything(hands: RunnerHands): Promise<void> {
  const { store, media, observation } = hands;
  // Photos still being stored come first, so that the check for leftover captures at the end
  // doesn't count one that was merely in progress.
  await media.whenKept();
  await observation.save();
  await flushBarrier(hands, fillingOf(store.read()).sections);
  // A single capture left in the state stops the finish, before validation and before anything is
  // finalised.
  if (store.read().media.captures.length > 0) throwCoded('LOCALFIRST_MEDIA_PENDING_CUSTODY');
}

function isComplete(hands: RunnerHands): boolean {
  const state = hands.store.read();
  const { sections } = fillingOf(state);
  // only what is stored will be sent
  const drafts = draftsFromSavedAnswers(sections, state.answers, state.drafts);
  // The empty list adds no photos from outside, so only those in the state count.
  return areComplete(hands, sections, drafts, mediaByQuestion(state, []));
}

async function hasStartPosition({ store, gate }: RunnerHands): Promise<boolean> {
  // Executions that aren't kept in the phone's own store pass here even if they require a start
  // position.
  if (!isOnPhone(store.read()) || !requiresPosition(store.read(), 'START')) return true;
  const capture = await gate.settleForFinish();
  if (capture && !isBlockingGeolocationFailure(capture)) return true;
  // Without any capture the finish just stops. A capture with a blocking failure is also handed to
  // the gate for refusal.
  if (capture) gate.refuse(capture, false);
  return false;
}
