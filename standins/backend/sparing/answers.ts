/** By what the program reads each answer, for those that may come sparingly. Each area of the API has a file of its own. */
import type { FastifyRequest } from 'fastify';
import type { Description } from '../../../src/text/data/door';
import { accountAnswers } from './accountAnswers';
import { fieldAnswers } from './fieldAnswers';
import { formAnswers } from './formAnswers';
import { governanceAnswers } from './governanceAnswers';
import { peopleAnswers } from './peopleAnswers';
import { planningAnswers } from './planningAnswers';
import { processAnswers } from './processAnswers';
import { resultAnswers } from './resultAnswers';
import { retold } from './retold';
import { sparingly } from './sparingly';
import { targetAnswers } from './targetAnswers';

/** What stands in `data`, or the whole body where an answer has none. */
export type DescribedAnswers = Partial<Record<string, Description<unknown>>>;

const DESCRIBED_ANSWERS: DescribedAnswers = {
  ...accountAnswers,
  ...fieldAnswers,
  ...formAnswers,
  ...governanceAnswers,
  ...peopleAnswers,
  ...planningAnswers,
  ...processAnswers,
  ...resultAnswers,
  ...targetAnswers,
};

export const tellSparingly = (request: FastifyRequest, payload: unknown) =>
  retold(request, payload, (route) => {
    const description = DESCRIBED_ANSWERS[route];
    return description && ((told) => sparingly(description, told));
  });
