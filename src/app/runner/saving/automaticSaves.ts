/** Saves that the program starts by itself, for example when the vault is opened or the connection returns. */
import type { RunnerServices } from '../opened/runnerServices';
import { FINAL_OBSERVATION, questionsIn } from '../state/runnerState';
import { hasUnsavedDrafts, hasUnsavedInput } from '../state/unsavedDrafts';
import { isTransientFailure } from './operationErrors';

type SaveAction = (services: RunnerServices) => Promise<unknown>;

/** Rejects if nothing can be saved yet. Callers may ignore that, as the screen shows it. */
export async function runAutomaticSave(services: RunnerServices, save: SaveAction): Promise<void> {
  const { store, gate, strategy } = services;
  const state = store.getState();
  const isWaiting = state.saves.failures.size > 0 || hasUnsavedDrafts(state);
  if (!isWaiting || gate.isSavingBlocked) return;
  await strategy().prepareAutomaticSave(services);
  await save(services);
}

/**
 * Saves each answer separately, so that an incomplete number doesn't block the others. `MediaSaving` saves the files.
 */
export const saveTypedAnswers: SaveAction = ({ store, saving }) => {
  const state = store.getState();
  const typed = questionsIn(state.sections).filter(({ id }) => hasUnsavedInput(state, id));
  return Promise.allSettled(typed.map(({ id }) => saving.saveAnswer(id)));
};

/** Retries only saves that have failed, as the worker may still be typing another answer. */
export const retryTransientFailures: SaveAction = ({ store, saving, observation, signatures }) => {
  const { sections, saves } = store.getState();
  const isWaiting = (key: string) => isTransientFailure(saves.failures.get(key));
  const answers = questionsIn(sections).filter(({ id }) => isWaiting(id));
  return Promise.allSettled([
    ...answers.map(({ id }) => saving.saveAnswer(id)),
    isWaiting(FINAL_OBSERVATION) && observation.saveFinalObservation(),
    signatures.retryUnsavedSignatures(),
  ]);
};
