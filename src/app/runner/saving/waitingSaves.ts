/** What waits to be saved, and is saved without anybody asking for it. */
import type { RunnerServices } from '../opened/runnerServices';
import { FINAL_OBSERVATION, questionsIn } from '../state/runnerState';
import { isAnyUnsaved, isTypedUnsaved } from '../state/unsavedDrafts';
import { isTransientFailure } from './operationErrors';

type Save = (services: RunnerServices) => Promise<unknown>;

/** Fails where that can't succeed yet, which the screen tells already. */
export async function saveWaiting(services: RunnerServices, save: Save): Promise<void> {
  const { store, gate, strategy } = services;
  const state = store.read();
  const isWaiting = state.saves.failures.size > 0 || isAnyUnsaved(state);
  if (!isWaiting || gate.isHeldBack) return;
  await strategy().reach(services);
  await save(services);
}

/** Each for itself: half a number, which can't be saved, keeps no other answer waiting. Files are kept by themselves. */
export const saveUnsaved: Save = ({ store, saving }) => {
  const state = store.read();
  const typed = questionsIn(state.sections).filter(({ id }) => isTypedUnsaved(state, id));
  return Promise.allSettled(typed.map(({ id }) => saving.save(id)));
};

/** Only what was to be saved before: somebody may be in the middle of another answer. */
export const saveFailed: Save = ({ store, saving, observation, signatures }) => {
  const { sections, saves } = store.read();
  const isWaiting = (key: string) => isTransientFailure(saves.failures.get(key));
  const answers = questionsIn(sections).filter(({ id }) => isWaiting(id));
  return Promise.allSettled([
    ...answers.map(({ id }) => saving.save(id)),
    isWaiting(FINAL_OBSERVATION) && observation.save(),
    signatures.keepRemaining(),
  ]);
};
