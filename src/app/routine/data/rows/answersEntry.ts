import type { RefusedAnswers } from '../../../../offline/outbox/refusedAnswers';
import type { LocalQueueEntry } from './routineRows';

/** An execution has ended without single answers that this phone holds. */
const ANSWERS_UNWANTED = 'OFFLINE_ANSWERS_UNWANTED';

/** Single answers that the server doesn't take, as an entry of the send queue. */
export const answersEntry = ({ id, isOver, sentence, execution }: RefusedAnswers): LocalQueueEntry => ({
  id,
  workItem: null,
  execution,
  refusal: sentence,
  ...(isOver
    ? { state: 'CONFLITO', conflictCode: ANSWERS_UNWANTED }
    : { state: 'ERRO_RECUPERAVEL', isStillOpen: true }),
});

export const isUnwantedAnswers = ({ conflictCode }: LocalQueueEntry) => conflictCode === ANSWERS_UNWANTED;
