/**
 * Saves the final observation on the phone when its field is left. In executions that are filled online, it is sent
 * only with the finish, and stored for recovery until then.
 */
import { KeyedQueue } from '../../../client/keyedQueue';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { FINAL_OBSERVATION } from '../state/runnerState';
import type { SavingContext } from './answerSaving';

export class FinalObservationSaving {
  private readonly queue = new KeyedQueue();

  constructor(private readonly context: SavingContext) {}

  /** Errors are also stored in the runner's state, for the screen. */
  async saveFinalObservation(): Promise<void> {
    const { runningSaves, strategy } = this.context;
    if (!strategy().saveObservation) return;
    await runningSaves.trackSave(FINAL_OBSERVATION, () =>
      this.queue.runAfterPreviousTasks(FINAL_OBSERVATION, () => this.saveCurrentObservation()),
    );
  }

  private async saveCurrentObservation(): Promise<void> {
    const { store, strategy } = this.context;
    try {
      const text = normalizeFinalObservation(store.getState().finalObservation);
      const isSaved = await strategy().saveObservation?.(this.context, text);
      if (isSaved) store.dispatch({ type: 'finalObservationSaved', text });
      else store.dispatch({ type: 'saveHeldBack', key: FINAL_OBSERVATION });
    } catch (failure) {
      store.dispatch({ type: 'saveFailed', key: FINAL_OBSERVATION, failure });
      throw failure;
    }
  }
}
