/** Answers that were entered and are not stored yet: this device remembers them, and sends them once it can. */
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

/** After the last key. On every one it would cost too much. */
const PAUSE = 800;
/** And after the first one, for those who write without a pause. */
const LONGEST_PAUSE = 1800;

const AT_ONCE: readonly RunnerEvent['type'][] = [
  'answerSaved',
  'fileChanged',
  'fileDropped',
  'endingWished',
  'rivalSettled',
];

/** Takes up what an earlier visit has left. Returns the function that ends it. */
export function rememberAnswers(services: RunnerServices): () => void {
  const { store, deps, recovery, strategy } = services;
  // what still can't be saved says so on the screen
  const send = () => void saveWaiting(services, flushAll).catch(() => {});
  const repeat = () => void saveWaiting(services, saveFailed).catch(() => {});

  const takeUp = () => takeUpEarlierWork(services);
  void takeUp();
  // the memory keeps what it has until the right comes back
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
    // from here on, the server may have it at any time
    if (AT_ONCE.includes(type) || (type === 'answerSent' && strategy().needsServer)) keep();
    // a running download tells the store of each of its steps: only the worker's next key starts the pause anew
    if (pause !== undefined && type !== 'draftEdited') return;
    if (pause === undefined) since = performance.now();
    clearTimeout(pause);
    pause = setTimeout(layDown, Math.min(PAUSE, since + LONGEST_PAUSE - performance.now()));
  };
  let { answers } = store.read();
  /** A save has worked, so those that failed while the vault was locked are tried again. */
  const onStored = () => {
    const state = store.read();
    if (state.answers === answers) return;
    answers = state.answers;
    if (!strategy().needsServer && saveProgress(state) === 'error') send();
  };
  // a phone may end the app as soon as it is out of sight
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
    // nobody can fill it any more
    if (isOpenExecutionStatus(store.read().status)) keep();
    else recovery.forget();
  };
}

/** To read an image takes a moment: `onRead` is called when there is more to remember. */
export const workToRemember = (services: RunnerServices, onRead: () => void): RememberedWork => ({
  ...unstoredWork(services.store.read()),
  signatures: unsavedSignatures(services, onRead),
  files: services.recovery.files.remember(services.media.waitingFiles(), onRead),
});

const flushAll = (services: RunnerServices) => flushBarrier(services, services.store.read().sections);
