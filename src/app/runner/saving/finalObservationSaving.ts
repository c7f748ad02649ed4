/**
 * The closing remark. The phone stores it once its field is left. The server gets it with the finish: until then, that of
 * an execution which is filled online is remembered with all that isn't stored yet.
 */
import { KeyedQueue } from '../../../client/keyedQueue';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { FINAL_OBSERVATION } from '../state/runnerState';
import type { SavingContext } from './answerSaving';

export class FinalObservationSaving {
  private readonly queue = new KeyedQueue();

  constructor(private readonly context: SavingContext) {}

  /** Failures also stand in the state, where the screen shows them. */
  async save(): Promise<void> {
    const { runningSaves, strategy } = this.context;
    if (!strategy().saveObservation) return;
    await runningSaves.track(FINAL_OBSERVATION, () =>
      this.queue.run(FINAL_OBSERVATION, () => this.saveInTurn()),
    );
  }

  private async saveInTurn(): Promise<void> {
    const { store, strategy } = this.context;
    try {
      const text = normalizeFinalObservation(store.read().finalObservation);
      const isSaved = await strategy().saveObservation?.(this.context, text);
      if (isSaved) store.dispatch({ type: 'finalObservationSaved', text });
      else store.dispatch({ type: 'saveHeldBack', key: FINAL_OBSERVATION });
    } catch (failure) {
      store.dispatch({ type: 'saveFailed', key: FINAL_OBSERVATION, failure });
      throw failure;
    }
  }
}
