import { localAnswerId } from '../../../form/filling/localAnswerIds';
import { finishOnPhone } from '../finishing/finishOnPhone';
import type { SavingContext } from '../saving/answerSaving';
import { requireIdentity } from '../saving/requireIdentity';
import type { Road } from './road';

/** An execution that is filled on the phone: it goes to the server as a whole, after the finish. */
export const phoneRoad: Road = {
  needsServer: false,

  async save(context, { question, payload }) {
    const { world, gate } = context;
    const identity = requireIdentity(world);
    if (!(await gate.allowsLocalWork())) return null;
    const stored = await world.localFirst.filling.save(identity, world.executionId, payload);
    announce(context);
    gate.workStored();
    const id = localAnswerId(question.id);
    return {
      answer: { ...stored, id, _outbox_state: 'PENDING', updated_at: new Date().toISOString() },
    };
  },

  async saveObservation(context, text) {
    const { world, gate } = context;
    const identity = requireIdentity(world);
    if (text !== null && !(await gate.allowsLocalWork())) return false;
    await world.localFirst.filling.saveFinalObservation(identity, world.executionId, text);
    announce(context);
    if (text !== null) gate.workStored();
    return true;
  },

  finish: (hands) =>
    finishOnPhone(hands, async (position, trace) => {
      const { world } = hands;
      await world.localFirst.filling.finish(requireIdentity(world), world.executionId, trace, position);
      return 'Finalizada no aparelho. A confirmação oficial depende da sincronização.';
    }),
};

/** Lists tell that an execution was begun, perhaps after its form was left, and nothing of what is entered later. */
function announce({ store, world }: SavingContext): void {
  if (store.read().localView?.progress.started) world.announceStoredAnswer();
  else world.announceLocalProgress();
}
