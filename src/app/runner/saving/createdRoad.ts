import type { Road } from './answerSaving';
import { requireIdentity } from './requireIdentity';

/** An execution that was created on this phone: its answers wait there until the server knows it. */
export const saveInCreatedExecution: Road = async ({ world }, { question, payload }) => ({
  answer: await world.created.saveAnswerOffline(
    requireIdentity(world),
    world.executionId,
    question.id,
    payload,
  ),
});
