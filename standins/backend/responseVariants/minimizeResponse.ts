/**
 * Schemas of the responses from which optional members are left out, by route. Each area of the API has its own file.
 */
import type { FastifyRequest } from 'fastify';
import { isRecord } from '../../../src/text/data/records';
import type { Schema } from '../../../src/text/data/schema';
import { accountResponses } from './accountResponses';
import { fieldResponses } from './fieldResponses';
import { formResponses } from './formResponses';
import { governanceResponses } from './governanceResponses';
import { omitOptionalMembers } from './omitOptionalMembers';
import { peopleResponses } from './peopleResponses';
import { planningResponses } from './planningResponses';
import { processResponses } from './processResponses';
import { resultResponses } from './resultResponses';
import { targetResponses } from './targetResponses';
import { transformResponse } from './transformResponse';

/** Schema of a response's `data`, or of the whole body if it has no `data`. */
export type ResponseSchemas = Partial<Record<string, Schema<unknown>>>;

const RESPONSE_SCHEMAS: ResponseSchemas = {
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

export function minimizeResponse(request: FastifyRequest, payload: unknown): unknown {
  // phones check every member of the preparation for an offline start
  if (isRecord(request.query) && 'start_contract' in request.query) return payload;
  return transformResponse(request, payload, (route) => {
    const description = RESPONSE_SCHEMAS[route];
    return description && ((told) => omitOptionalMembers(description, told));
  });
}
