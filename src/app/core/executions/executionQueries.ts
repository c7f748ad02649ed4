import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { parseResponseData } from '../../../client/responses';
import { responseForSameSession } from '../../../client/session/requestSession';
import type { ExecutionStructure } from '../../../form/records/executionRecords';

/** Where the query cache keeps executions. */
export const executionQueryKeys = {
  lists: ['executions'] as const,
  /** The execution with its structure, as results show it. */
  reports: ['execution-detail-structure'] as const,
  report: (id: string) => ['execution-detail-structure', id, 'relatorio'] as const,
  timelines: ['execution-timeline'] as const,
  timeline: (id: string) => ['execution-timeline', id] as const,
  media: (id: string) => ['execution-media', id] as const,
  review: (id: string) => ['execution-review', id] as const,
  structures: ['execution-structure'] as const,
  structure: (id: string) => ['execution-structure', id] as const,
};

/** The execution as a browser fills it. A copy of the last visit would lack what was entered in it: none is kept. */
export const executionStructureQuery = (id: string) =>
  queryOptions({
    queryKey: executionQueryKeys.structure(id),
    queryFn: () => responseForSameSession(readStructure(id)),
    gcTime: 0,
  });

/** An address that leads into a form asks for it first of all, and the sign-in page needs no description of forms. */
async function readStructure(id: string): Promise<ExecutionStructure> {
  const [response, { executionStructure }] = await Promise.all([
    ApiClient.get(apiPath`/execucoes/${id}/estrutura`),
    import('../../../form/records/executionRecords'),
  ]);
  return parseResponseData(response, executionStructure);
}
