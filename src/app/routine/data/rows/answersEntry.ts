import type { RefusedAnswers } from '../../../../offline/outbox/refusedAnswers';
import type { LocalQueueEntry } from './routineRows';

/** Single answers that the server doesn't take, as an entry of the send queue. */
export const answersEntry = ({ id, isOver, sentence, execution }: RefusedAnswers): LocalQueueEntry => ({
  id,
  road: 'server',
  workItem: null,
  execution,
  refusal: sentence,
  ...(isOver ? { state: 'CONFLITO', isUnwanted: true } : { state: 'ERRO_RECUPERAVEL', isStillOpen: true }),
});
