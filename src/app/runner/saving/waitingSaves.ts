/** Saves that the program starts by itself, as when the vault is opened or the connection returns. */
import type { RunnerServices } from '../opened/runnerServices';
import { FINAL_OBSERVATION, questionsIn } from '../state/runnerState';
import { isAnyUnsaved, isTypedUnsaved } from '../state/unsavedDrafts';
import { isTransientFailure } from './operationErrors';

type Save = (services: RunnerServices) => Promise<unknown>;

/** Rejects if nothing can be saved yet, which the screen already shows. */
export async function saveWaiting(services: RunnerServices, save: Save): Promise<void> {
  const { store, gate, strategy } = services;
  const state = store.read();
  const isWaiting = state.saves.failures.size > 0 || isAnyUnsaved(state);
  if (!isWaiting || gate.isHeldBack) return;
  await strategy().reach(services);
  await save(services);
}

/**
 * Saves each answer separately, so that an incomplete number doesn't block the others. `MediaSaving` saves the files.
 */
export const saveUnsaved: Save = ({ store, saving }) => {
  const state = store.read();
  const typed = questionsIn(state.sections).filter(({ id }) => isTypedUnsaved(state, id));
  return Promise.allSettled(typed.map(({ id }) => saving.save(id)));
};

/** Retries only saves that have failed, as the worker may still be typing another answer. */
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
