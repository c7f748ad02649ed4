/**
 * Schemas of the responses from which optional members are left out, by route. Each area of the API has its own file.
 */
import type { FastifyRequest } from 'fastify';
import type { Schema } from '../../../src/text/data/schema';
import { accountResponses } from './accountResponses';
import { fieldResponses } from './fieldResponses';
import { formResponses } from './formResponses';
import { governanceResponses } from './governanceResponses';
import { peopleResponses } from './peopleResponses';
import { planningResponses } from './planningResponses';
import { processResponses } from './processResponses';
import { resultResponses } from './resultResponses';
import { retold } from './retold';
import { sparingly } from './sparingly';
import { targetResponses } from './targetResponses';

/** Schema of a response's `data`, or of the whole body if it has no `data`. */
export type DescribedResponses = Partial<Record<string, Schema<unknown>>>;

const DESCRIBED_RESPONSES: DescribedResponses = {
  ...accountResponses,
  ...fieldResponses,
  ...formResponses,
  ...governanceResponses,
  ...peopleResponses,
  ...planningResponses,
  ...processResponses,
  ...resultResponses,
  ...targetResponses,
};

export const tellSparingly = (request: FastifyRequest, payload: unknown) =>
  retold(request, payload, (route) => {
    const description = DESCRIBED_RESPONSES[route];
    return description && ((told) => sparingly(description, told));
  });
