/** Answers that were entered and are not stored yet: this device remembers them, and sends them once it can. */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import type { DraftFile } from '../../../form/filling/answerDraft';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { flushBarrier, withdrawUnmendable } from '../finishing/flushBarrier';
import { roadOf } from '../opened/openedExecution';
import type { RunnerHands } from '../opened/runnerHands';
import { outboxFor } from '../roads/throughOutbox';
import { saveProgress } from '../state/runnerFacts';
import { FINAL_OBSERVATION, questionsIn } from '../state/runnerState';
import type { RunnerEvent } from '../state/runnerStory';
import { isAnyUnsaved, unsavedQuestions } from '../state/unsavedDrafts';
import { unstoredWork } from '../state/unstoredWork';
import { needsVault } from './lockedVault';
import { isPassing } from './operationErrors';
import { storeSignatures, unsavedSignatures } from './rememberedSignatures';
import { repeatFailedSaves } from './repeating';
import { type RememberedWork, withoutKeys } from './WorkMemory';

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
  const { store, world, memory, media, observation } = hands;
  const { canRespond } = world.rights;
  const isOnline = roadOf(store.read().execution) === 'server';
  // what still can't be saved says so on the screen
  const send = () => void saveWaiting(hands, flushAll).catch(() => {});
  const repeat = () => void saveWaiting(hands, saveFailed).catch(() => {});

  /** Saved before a locked phone could be read: newer than what that has kept. */
  const savedSince = new Set<string>();

  function putBack(questionId: string, file: DraftFile) {
    const question = questionsIn(store.read().sections).find(({ id }) => id === questionId);
    if (!question) return;
    store.tell({ type: 'filesPicked', questionId, files: [file] });
    void media.keepFiles(question, [file]);
  }

  async function takeUp() {
    // the phone's queue of answers may know better what is stored
    const recalled = store.read().operationsLoaded && (await memory.recall());
    if (!recalled) return;
    const work = withoutKeys(recalled, savedSince);
    // the right to answer was taken away, but perhaps not the one to finish: what can't be sent must not seem to be
    const { [FINAL_OBSERVATION]: remark } = work.entries;
    const entries = canRespond ? work.entries : remark && { [FINAL_OBSERVATION]: remark };
    store.tell({ type: 'workRecalled', work: { ...work, entries: entries ?? {} } });
    if (!canRespond) return;
    storeSignatures(hands, work.signatures);
    memory.files.recall(work.files ?? {}, putBack).catch(() => {});
    if (remark) observation.save().catch(() => {});
    saveWaiting(hands, saveUnsaved).catch(() => {});
  }
  void takeUp();
  // the memory keeps what it has until the right comes back
  if (!canRespond) return store.subscribe(() => void takeUp());

  const keep = () => {
    void memory.keep(workToRemember(hands, keep)).then((isSafe) => {
      if (world.isInAndroidApp) store.tell({ type: 'workRemembered', isSafe });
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
    if (type === 'answerSaved') savedSince.add(event.questionId);
    if (type === 'mediaSaved') savedSince.add(event.key);
    void takeUp();
    // from here on, the answer may arrive at any time
    if (AT_ONCE.includes(type) || (isOnline && type === 'answerSent')) keep();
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
    if (!isOnline && saveProgress(state) === 'error') send();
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

type Save = (hands: RunnerHands) => Promise<unknown>;

/** This runs by itself, so it never brings up a screen lock that the worker has just refused. */
async function saveWaiting(hands: RunnerHands, save: Save): Promise<void> {
  const { store, world } = hands;
  const state = store.read();
  const isOnline = roadOf(state.execution) === 'server';
  const isWaiting = state.saves.failures.size > 0 || isAnyUnsaved(state);
  const queue = isOnline ? outboxFor(hands) : null;
  const needsLine = isOnline && !queue;
  if (!isWaiting || (needsLine && world.isOffline()) || hands.gate.isHeldBack) return;
  // fails while the vault is locked and the worker has refused to open it
  if (needsVault(hands)) await world.openVault('confirmed');
  await save(hands);
}

const flushAll: Save = (hands) => flushBarrier(hands, hands.store.read().sections);

/** Each for itself: half a number, which can't be saved, keeps no other answer waiting. */
const saveUnsaved: Save = ({ store, saving }) =>
  Promise.allSettled([...unsavedQuestions(store.read())].map((id) => saving.save(id)));

/** Only what was to be saved before: somebody may be in the middle of another answer. */
const saveFailed: Save = ({ store, saving, observation, signatures }) => {
  const { sections, saves } = store.read();
  const isWaiting = (key: string) => isPassing(saves.failures.get(key));
  const answers = questionsIn(sections).filter(({ id }) => isWaiting(id));
  return Promise.allSettled([
    ...answers.map(({ id }) => saving.save(id)),
    isWaiting(FINAL_OBSERVATION) && observation.save(),
    signatures.keepRemaining(),
  ]);
};
