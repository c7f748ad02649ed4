/**
 * Keeps unsaved answers on this device, restores them when the form is opened again, and saves them once that is
 * possible.
 */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { flushBarrier, withdrawUnmendable } from '../finishing/flushBarrier';
import type { RunnerServices } from '../opened/runnerServices';
import { saveProgress } from '../state/runnerFacts';
import type { RunnerEvent } from '../state/runnerReducer';
import { FINAL_OBSERVATION } from '../state/runnerState';
import { unstoredWork } from '../state/unstoredWork';
import type { RememberedWork } from './DraftRecovery';
import { takeUpEarlierWork } from './earlierWork';
import { unsavedSignatures } from './rememberedSignatures';
import { repeatFailedSaves } from './repeating';
import { saveFailed, saveWaiting } from './waitingSaves';

/** Debounce in milliseconds after the last keystroke: a write on each one would cost too much. */
const PAUSE = 800;
/** Longest delay in milliseconds after the first keystroke, for workers who type without a pause. */
const LONGEST_PAUSE = 1800;

const AT_ONCE: readonly RunnerEvent['type'][] = [
  'answerSaved',
  'fileChanged',
  'fileDropped',
  'endingWished',
  'rivalSettled',
];

/** Restores the stored entries, then keeps new ones. Returns the function that stops it. */
export function rememberAnswers(services: RunnerServices): () => void {
  const { store, deps, recovery, strategy } = services;
  // the screen already shows what still can't be saved
  const send = () => void saveWaiting(services, flushAll).catch(() => {});
  const repeat = () => void saveWaiting(services, saveFailed).catch(() => {});

  const takeUp = () => takeUpEarlierWork(services);
  void takeUp();
  // without the right to answer, the stored entries are kept until it is granted again
  if (!deps.rights.canRespond) return store.subscribe(() => void takeUp());

  const keep = () => {
    void recovery.keep(workToRemember(services, keep)).then((isSafe) => {
      const isAllSafe = isSafe && !recovery.files.hasFailed;
      if (deps.isInAndroidApp) store.dispatch({ type: 'workRemembered', isSafe: isAllSafe });
    });
  };
  let pause: ReturnType<typeof setTimeout> | undefined;
  let since = 0;
  const layDown = () => {
    pause = undefined;
    withdrawUnmendable(services);
    keep();
  };
  const keepSoon = (event: RunnerEvent) => {
    const { type } = event;
    if (type === 'answerSaved') recovery.enteredSince.add(event.questionId);
    if (type === 'mediaSaved') recovery.enteredSince.add(event.key);
    if (type === 'finalObservationTyped') recovery.enteredSince.add(FINAL_OBSERVATION);
    void takeUp();
    // stored before the request, as the server may have the answer from then on
    if (AT_ONCE.includes(type) || (type === 'answerSent' && strategy().needsServer)) keep();
    // only keystrokes restart the debounce: a running download dispatches an event for each of its steps
    if (pause !== undefined && type !== 'draftEdited') return;
    if (pause === undefined) since = performance.now();
    clearTimeout(pause);
    pause = setTimeout(layDown, Math.min(PAUSE, since + LONGEST_PAUSE - performance.now()));
  };
  let { answers } = store.read();
  /** If a save has worked, the vault is open: retries saves that failed while it was closed. */
  const onStored = () => {
    const state = store.read();
    if (state.answers === answers) return;
    answers = state.answers;
    if (!strategy().needsServer && saveProgress(state) === 'error') send();
  };
  // a phone may end the app as soon as it is hidden
  const onVisibility = () => {
    if (!document.hidden) return;
    keep();
    send();
  };
  const onUnlocked = () => {
    void takeUp().then(keep);
    send();
  };
  const ends = [
    store.subscribe(keepSoon),
    store.subscribe(onStored),
    repeatFailedSaves(store, repeat),
    deps.onConnectionChange(send),
  ];
  window.addEventListener(VAULT_UNLOCKED_EVENT, onUnlocked);
  window.addEventListener('pagehide', keep);
  document.addEventListener('visibilitychange', onVisibility);
  return () => {
    for (const end of ends) end();
    window.removeEventListener(VAULT_UNLOCKED_EVENT, onUnlocked);
    window.removeEventListener('pagehide', keep);
    document.removeEventListener('visibilitychange', onVisibility);
    clearTimeout(pause);
    // nobody can fill a closed execution, so its entries are discarded
    if (isOpenExecutionStatus(store.read().status)) keep();
    else recovery.forget();
  };
}

/** Images are read asynchronously: `onRead` is called after each, and the next call includes it. */
export const workToRemember = (services: RunnerServices, onRead: () => void): RememberedWork => ({
  ...unstoredWork(services.store.read()),
  signatures: unsavedSignatures(services, onRead),
  files: services.recovery.files.remember(services.media.waitingFiles(), onRead),
});

const flushAll = (services: RunnerServices) => flushBarrier(services, services.store.read().sections);
