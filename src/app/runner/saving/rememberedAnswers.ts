/** Answers that were entered and are not stored yet: this device remembers them, and sends them once it can. */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { flushBarrier, withdrawUnmendable } from '../finishing/flushBarrier';
import type { RunnerHands } from '../opened/runnerHands';
import { saveProgress } from '../state/runnerFacts';
import { FINAL_OBSERVATION } from '../state/runnerState';
import type { RunnerEvent } from '../state/runnerStory';
import { unstoredWork } from '../state/unstoredWork';
import { takeUpEarlierWork } from './earlierWork';
import { unsavedSignatures } from './rememberedSignatures';
import { repeatFailedSaves } from './repeating';
import type { RememberedWork } from './WorkMemory';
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
export function rememberAnswers(hands: RunnerHands): () => void {
  const { store, world, memory, road } = hands;
  // what still can't be saved says so on the screen
  const send = () => void saveWaiting(hands, flushAll).catch(() => {});
  const repeat = () => void saveWaiting(hands, saveFailed).catch(() => {});

  const takeUp = () => takeUpEarlierWork(hands);
  void takeUp();
  // the memory keeps what it has until the right comes back
  if (!world.rights.canRespond) return store.subscribe(() => void takeUp());

  const keep = () => {
    void memory.keep(workToRemember(hands, keep)).then((isSafe) => {
      const isAllSafe = isSafe && !memory.files.hasFailed;
      if (world.isInAndroidApp) store.tell({ type: 'workRemembered', isSafe: isAllSafe });
    });
  };
  let pause: ReturnType<typeof setTimeout> | undefined;
  let since = 0;
  const layDown = () => {
    pause = undefined;
    withdrawUnmendable(hands);
    keep();
  };
  const keepSoon = (event: RunnerEvent) => {
    const { type } = event;
    if (type === 'answerSaved') memory.enteredSince.add(event.questionId);
    if (type === 'mediaSaved') memory.enteredSince.add(event.key);
    if (type === 'finalObservationTyped') memory.enteredSince.add(FINAL_OBSERVATION);
    void takeUp();
    // from here on, the server may have it at any time
    if (AT_ONCE.includes(type) || (type === 'answerSent' && road().needsServer)) keep();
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
    if (!road().needsServer && saveProgress(state) === 'error') send();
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
    world.onConnectionChange(send),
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
    else memory.forget();
  };
}

/** To read an image takes a moment: `onRead` is called when there is more to remember. */
export const workToRemember = (hands: RunnerHands, onRead: () => void): RememberedWork => ({
  ...unstoredWork(hands.store.read()),
  signatures: unsavedSignatures(hands, onRead),
  files: hands.memory.files.remember(hands.media.waitingFiles(), onRead),
});

const flushAll = (hands: RunnerHands) => flushBarrier(hands, hands.store.read().sections);
