import { localAnswerId } from '../../../form/filling/localAnswerIds';
import { finishOnPhone } from '../finishing/finishOnPhone';
import { requireIdentity } from '../saving/requireIdentity';
import type { Road } from './road';

/** An execution that is filled on the phone: it goes to the server as a whole, after the finish. */
export const phoneRoad: Road = {
  needsServer: false,

  async save({ world, gate }, { question, payload }) {
    const identity = requireIdentity(world);
    if (!(await gate.allowsLocalWork())) return null;
    const stored = await world.localFirst.filling.save(identity, world.executionId, payload);
    world.announceStoredAnswer();
    gate.workStored();
    const id = localAnswerId(question.id);
    return {
      answer: { ...stored, id, _outbox_state: 'PENDING', updated_at: new Date().toISOString() },
    };
  },

  async saveObservation({ world, gate }, text) {
    const identity = requireIdentity(world);
    if (text !== null && !(await gate.allowsLocalWork())) return false;
    await world.localFirst.filling.saveFinalObservation(identity, world.executionId, text);
    world.announceStoredAnswer();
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
