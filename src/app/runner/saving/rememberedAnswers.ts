/** Answers that were entered and are not with the server yet: this tab keeps them, and sends them once it can. */
import { answerKindOf } from '../../../form/questionTypes';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { flushBarrier, withdrawUnmendable } from '../finishing/flushBarrier';
import { roadOf } from '../opened/openedExecution';
import type { RunnerHands } from '../opened/runnerHands';
import { answerQueueFor } from '../roads/answerQueue';
import { isEditable, isStartSuspended, saveProgress } from '../state/runnerFacts';
import { questionsIn, type RunnerState } from '../state/runnerState';
import type { RunnerEvent } from '../state/runnerStory';
import { isAnyUnsaved, isUnsaved, unsavedQuestions } from '../state/unsavedDrafts';
import { isPassing } from './operationErrors';
import { keepSignatures, storeKeptSignatures } from './rememberedSignatures';
import { repeatFailedSaves } from './repeating';
import type { RememberedAnswers } from './TabMemory';

/** After the last key. On every one it would cost too much. */
const PAUSE = 1000;

/** What this tab still knows from before a reload, or before the person had to sign in again. */
export function recallAnswers({ store, world, memory }: RunnerHands): void {
  const { observation, drafts } = memory.recall();
  if (observation !== null) store.tell({ type: 'finalObservationTyped', text: observation });
  // the right to answer was taken away, but perhaps not the one to finish: what can't be sent must not seem to be
  if (!world.rights.canRespond) return;
  for (const [questionId, { files: _, ...changes }] of Object.entries(drafts)) {
    if (store.read().drafts[questionId]) store.tell({ type: 'draftEdited', questionId, changes });
  }
}

/** Answers the function that ends it. */
export function rememberAnswers(hands: RunnerHands): () => void {
  const { store, world, memory } = hands;
  // the tab keeps what it has until the right comes back
  if (!world.rights.canRespond) return () => {};
  const isOnline = roadOf(store.read().execution) === 'server';
  const keep = () => {
    withdrawUnmendable(hands);
    void keepSignatures(hands);
    if (isOnline) memory.keep(answersToRemember(store.read()));
    else saveTexts(hands);
  };
  const keepAtEnd = () => {
    keep();
    // the phone's store is closed to somebody whose session has just ended
    if (!isOnline) memory.keep(answersToRemember(store.read()));
  };
  let pause: ReturnType<typeof setTimeout> | undefined;
  const keepSoon = ({ type }: RunnerEvent) => {
    // a download, which tells of each step, must not put it off
    if (pause !== undefined && type !== 'draftEdited') return;
    clearTimeout(pause);
    pause = setTimeout(() => {
      pause = undefined;
      keep();
    }, PAUSE);
  };
  // what still can't be saved says so on the screen
  const send = () => void saveWaiting(hands, flushAll).catch(() => {});
  const repeat = () => void saveWaiting(hands, saveFailed).catch(() => {});
  let { answers } = store.read();
  /** One that could be stored: so may those from before, for which the phone was locked. */
  const onStored = () => {
    const state = store.read();
    if (state.answers === answers) return;
    answers = state.answers;
    if (!isOnline && saveProgress(state) === 'error') send();
  };
  // a phone may end the app as soon as it is out of sight
  const onVisibility = () => document.hidden && send();
  storeKeptSignatures(hands);
  send();
  const ends = [
    store.subscribe(keepSoon),
    store.subscribe(onStored),
    tellOfLoss(hands),
    repeatFailedSaves(store, repeat),
    world.onConnectionChange(send),
  ];
  window.addEventListener(VAULT_UNLOCKED_EVENT, send);
  window.addEventListener('pagehide', keepAtEnd);
  document.addEventListener('visibilitychange', onVisibility);
  return () => {
    for (const end of ends) end();
    window.removeEventListener(VAULT_UNLOCKED_EVENT, send);
    window.removeEventListener('pagehide', keepAtEnd);
    document.removeEventListener('visibilitychange', onVisibility);
    clearTimeout(pause);
    keepAtEnd();
  };
}

/** The execution is taken away while somebody writes: the reason stands at the head of the page, perhaps out of sight. */
function tellOfLoss({ store, world }: RunnerHands): () => void {
  let isTold = false;
  return store.subscribe(({ type }) => {
    if (isTold || (type !== 'executionRead' && type !== 'localViewRead')) return;
    const state = store.read();
    // a vault that is only locked takes nothing away
    const isTaken = !isEditable({ ...state, availability: null }, world.rights);
    // an answer that was refused tells it already
    if (!isTaken || state.saves.failures.size > 0 || !isAnyUnsaved(state)) return;
    isTold = true;
    world.stage.fail(
      `Não é mais possível preencher ${world.theExecution()}. O que você digitou por último não foi guardado.`,
    );
  });
}

type Save = (hands: RunnerHands) => Promise<unknown>;

/** Nobody has asked for it: nor is anybody asked for anything that they have just refused. */
async function saveWaiting(hands: RunnerHands, save: Save): Promise<void> {
  const { store, world } = hands;
  const state = store.read();
  const isOnline = roadOf(state.execution) === 'server';
  const isWaiting = state.saves.failures.size > 0 || isAnyUnsaved(state);
  const queue = isOnline ? answerQueueFor(hands) : null;
  const needsLine = isOnline && !queue;
  if (!isWaiting || (needsLine && world.isOffline()) || isStartSuspended(state, world.rights)) return;
  const usesVault = !needsLine || state.execution._online_over_incomplete_local;
  // fails after a refused screen lock, which the worker's next answer brings up again
  if (usesVault) await world.openVault('confirmed');
  await save(hands);
}

const flushAll: Save = (hands) => flushBarrier(hands, hands.store.read().sections);

/** Only what was to be saved before: somebody may be in the middle of another answer. */
const saveFailed: Save = ({ store, saving, signatures }) => {
  const { sections, saves } = store.read();
  const answers = questionsIn(sections).filter(({ id }) => isPassing(saves.failures.get(id)));
  return Promise.allSettled([...answers.map(({ id }) => saving.save(id)), signatures.keepRemaining()]);
};

/** Somebody may write a long text without leaving its field. A number that is half typed is no number yet. */
function saveTexts({ store, world, saving }: RunnerHands): void {
  const state = store.read();
  // nothing can be stored until the worker has changed something: each try would only open the dialog again
  if (isStartSuspended(state, world.rights)) return;
  for (const question of questionsIn(state.sections)) {
    const isText = answerKindOf(question) === 'text';
    const isSettled = state.saves.running[question.id] || state.saves.failures.has(question.id);
    if (isText && !isSettled && isUnsaved(state, question.id)) saving.save(question.id).catch(() => {});
  }
}

function answersToRemember(state: RunnerState): RememberedAnswers {
  const { drafts, finalObservation, execution } = state;
  const unsaved = unsavedQuestions(state);
  // the phone's store gets the remark on every key
  const isKnown = roadOf(execution) !== 'server' || finalObservation === (execution.observacao_final ?? '');
  return {
    observation: isKnown ? null : finalObservation,
    drafts: Object.fromEntries(Object.entries(drafts).filter(([id]) => unsaved.has(id))),
  };
}
