import { localAnswerId } from '../../../form/filling/localAnswerIds';
import type { Road } from './answerSaving';
import { requireIdentity } from './requireIdentity';

/** An execution that is filled on the phone: its answers go to the server as a whole, after the finish. */
export const saveOnPhone: Road = async ({ world, gate }, { question, payload }) => {
  const identity = requireIdentity(world);
  if (!(await gate.allowsLocalWork())) return null;
  const operation = await world.phone.saveAnswerOffline(identity, {
    executionId: world.executionId,
    questionId: question.id,
    responseId: null,
    method: 'POST',
    payload,
  });
  world.announceLocalProgress();
  gate.workStored();
  return {
    operation,
    answer: {
      ...operation.payload,
      id: localAnswerId(question.id),
      _outbox_state: 'PENDING',
      updated_at: new Date().toISOString(),
    },
  };
};
