import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { parseResponseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import type { ExecutionStructure } from '../../../form/records/executionRecords';

export const executionQueryKeys = {
  lists: ['executions'] as const,
  /** Executions with their form and answers, as the results screens show them. */
  reports: ['execution-detail-structure'] as const,
  report: (id: string) => ['execution-detail-structure', id, 'relatorio'] as const,
  timelines: ['execution-timeline'] as const,
  timeline: (id: string) => ['execution-timeline', id] as const,
  media: (id: string) => ['execution-media', id] as const,
  review: (id: string) => ['execution-review', id] as const,
  structures: ['execution-structure'] as const,
  structure: (id: string) => ['execution-structure', id] as const,
};

/** Loads an execution to fill it in the browser. Never cached: a cached one would lack the answers entered since. */
export const executionStructureQuery = (id: string) =>
  queryOptions({
    queryKey: executionQueryKeys.structure(id),
    queryFn: () => rejectIfSessionReplaced(fetchExecutionStructure(id)),
    gcTime: 0,
  });

/** Loads the schema only with the first request: the sign-in page also loads this module, and needs no form schemas. */
async function fetchExecutionStructure(id: string): Promise<ExecutionStructure> {
  const [response, { executionStructure }] = await Promise.all([
    ApiClient.get(apiPath`/execucoes/${id}/estrutura`),
    import('../../../form/records/executionRecords'),
  ]);
  return parseResponseData(response, executionStructure);
}
