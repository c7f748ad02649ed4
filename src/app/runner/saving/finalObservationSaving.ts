/**
 * The closing remark. The phone stores it on every change. The server gets it with the finish, so until then this tab
 * remembers what was typed for an execution that is filled online.
 */
import { KeyedTasks } from '../../../client/keyedTasks';
import { normalizeFinalObservation } from '../../../form/answerChecks';
import { roadOf } from '../session/openedExecution';
import { FINAL_OBSERVATION } from '../session/runnerState';
import type { SavingContext } from './answerSaving';
import { requireIdentity } from './requireIdentity';

export class FinalObservationSaving {
  private readonly turns = new KeyedTasks();

  constructor(private readonly context: SavingContext) {}

  /** What is being typed. Failures stand in the state, where the screen shows them. */
  type(text: string): void {
    this.context.store.tell({ type: 'finalObservationTyped', text });
    this.save().catch(() => {});
  }

  async save(): Promise<void> {
    const { store, pending } = this.context;
    if (roadOf(store.read().execution) === 'server') return;
    store.tell({ type: 'saveStarted', key: FINAL_OBSERVATION });
    await pending.track(this.turns.run(FINAL_OBSERVATION, () => this.saveInTurn()));
  }

  private async saveInTurn(): Promise<void> {
    const { store, world, gate } = this.context;
    const { execution, finalObservation } = store.read();
    try {
      const text = normalizeFinalObservation(finalObservation);
      const identity = requireIdentity(world);
      if (roadOf(execution) === 'created') {
        await world.created.saveFinalObservationOffline(identity, world.executionId, text);
      } else {
        if (text !== null && !(await gate.allowsLocalWork())) {
          store.tell({ type: 'saveHeldBack', key: FINAL_OBSERVATION });
          return;
        }
        await world.phone.saveLocalFirstFinalObservation(identity, world.executionId, text);
        if (text !== null) gate.workStored();
      }
      store.tell({ type: 'finalObservationSaved', text });
    } catch (failure) {
      store.tell({ type: 'saveFailed', key: FINAL_OBSERVATION, failure });
      throw failure;
    }
  }
}
