/**
 * The closing remark. The phone stores it on every change. The server gets it with the finish: until then, that of an
 * execution which is filled online is remembered with all that isn't stored yet.
 */
import { KeyedTasks } from '../../../client/keyedTasks';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { FINAL_OBSERVATION } from '../state/runnerState';
import type { SavingContext } from './answerSaving';
import type { SaveManner } from './lockedVault';

export class FinalObservationSaving {
  private readonly turns = new KeyedTasks();

  constructor(private readonly context: SavingContext) {}

  /** What is being typed. Failures stand in the state, where the screen shows them. */
  type(text: string): void {
    this.context.store.tell({ type: 'finalObservationTyped', text });
    this.save({ isTyping: true }).catch(() => {});
  }

  async save(manner: SaveManner = {}): Promise<void> {
    const { store, runningSaves, road } = this.context;
    if (!road().saveObservation) return;
    store.tell({ type: 'saveStarted', key: FINAL_OBSERVATION });
    await runningSaves.track(this.turns.run(FINAL_OBSERVATION, () => this.saveInTurn(manner)));
  }

  private async saveInTurn({ isTyping }: SaveManner): Promise<void> {
    const { store, world, road } = this.context;
    try {
      const text = normalizeFinalObservation(store.read().finalObservation);
      if (isTyping) await world.openVault('local');
      const isSaved = await road().saveObservation?.(this.context, text);
      if (isSaved) store.tell({ type: 'finalObservationSaved', text });
      else store.tell({ type: 'saveHeldBack', key: FINAL_OBSERVATION });
    } catch (failure) {
      store.tell({ type: 'saveFailed', key: FINAL_OBSERVATION, failure });
      throw failure;
    }
  }
}
