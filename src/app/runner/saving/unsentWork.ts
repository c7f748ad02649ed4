/** Answers that were entered and are not with the server yet: this tab keeps them, and sends them once it can. */
import { flushBarrier } from '../finishing/flushBarrier';
import { roadOf } from '../session/openedExecution';
import type { RunnerHands } from '../session/runnerHands';
import type { RunnerState } from '../session/runnerState';
import { unsavedQuestions } from '../session/unsavedDrafts';
import type { UnsentWork } from './TabMemory';

/** On every key it would cost too much. */
const PAUSE = 300;

/** What this tab still knows from before a reload, or before the person had to sign in again. */
export function recallUnsentWork({ store, memory }: RunnerHands): void {
  const { observation, drafts } = memory.recall();
  if (observation !== null) store.tell({ type: 'finalObservationTyped', text: observation });
  for (const [questionId, { files: _, ...changes }] of Object.entries(drafts)) {
    if (store.read().drafts[questionId]) store.tell({ type: 'draftEdited', questionId, changes });
  }
}

/** Answers the function that ends it. */
export function followUnsentWork(hands: RunnerHands): () => void {
  const { store, world, memory } = hands;
  if (roadOf(store.read().execution) !== 'server') return () => {};
  let pause: ReturnType<typeof setTimeout> | undefined;
  const keep = () => memory.keep(unsentOf(store.read()));
  const keepSoon = () => {
    clearTimeout(pause);
    pause = setTimeout(keep, PAUSE);
  };
  const send = () => {
    const { saves } = store.read();
    const isWaiting = saves.failures.size > 0 || unsavedQuestions(store.read()).size > 0;
    if (!isWaiting || world.isOffline()) return;
    // what still can't be saved says so on the screen
    flushBarrier(hands, store.read().sections).catch(() => {});
  };
  send();
  const ends = [store.subscribe(keepSoon), world.onConnectionChange(send)];
  window.addEventListener('pagehide', keep);
  return () => {
    for (const end of ends) end();
    window.removeEventListener('pagehide', keep);
    clearTimeout(pause);
    keep();
  };
}

function unsentOf(state: RunnerState): UnsentWork {
  const { drafts, finalObservation, execution } = state;
  const unsaved = unsavedQuestions(state);
  const isKnown = finalObservation === (execution.observacao_final ?? '');
  return {
    observation: isKnown ? null : finalObservation,
    drafts: Object.fromEntries(Object.entries(drafts).filter(([id]) => unsaved.has(id))),
  };
}
