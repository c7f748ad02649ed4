/**
 * The closing remark. The phone stores it once its field is left. The server gets it with the finish: until then, that of
 * an execution which is filled online is remembered with all that isn't stored yet.
 */
import { KeyedTasks } from '../../../client/keyedTasks';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { FINAL_OBSERVATION } from '../state/runnerState';
import type { SavingContext } from './answerSaving';

export class FinalObservationSaving {
  private readonly turns = new KeyedTasks();

  constructor(private readonly context: SavingContext) {}

  /** Failures also stand in the state, where the screen shows them. */
  async save(): Promise<void> {
    const { runningSaves, road } = this.context;
    if (!road().saveObservation) return;
    await runningSaves.track(FINAL_OBSERVATION, () =>
      this.turns.run(FINAL_OBSERVATION, () => this.saveInTurn()),
    );
  }

  private async saveInTurn(): Promise<void> {
    const { store, road } = this.context;
    try {
      const text = normalizeFinalObservation(store.read().finalObservation);
      const isSaved = await road().saveObservation?.(this.context, text);
      if (isSaved) store.tell({ type: 'finalObservationSaved', text });
      else store.tell({ type: 'saveHeldBack', key: FINAL_OBSERVATION });
    } catch (failure) {
      store.tell({ type: 'saveFailed', key: FINAL_OBSERVATION, failure });
      throw failure;
    }
  }
}
