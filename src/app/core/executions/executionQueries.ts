import { queryOptions } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { answerForAsker } from '../../../client/session/asker';
import { executionStructure } from '../../../form/records/executionRecords';
import { reviewRecord } from '../../../form/records/reviewRecords';
import { orNull } from '../../../text/data/door';

/** Where the query cache keeps executions. */
export const executionQueryKeys = {
  lists: ['executions'] as const,
  /** The execution with its structure, as results show it. */
  report: (id: string) => ['execution-detail-structure', id, 'relatorio'] as const,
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
    queryFn: () =>
      answerForAsker(dataOf(ApiClient.get(apiPath`/execucoes/${id}/estrutura`), executionStructure)),
    gcTime: 0,
  });

/** What its reviewer says of an execution; null without a review. */
export const executionReviewQuery = (id: string) =>
  queryOptions({
    queryKey: executionQueryKeys.review(id),
    queryFn: ({ signal }) =>
      dataOf(ApiClient.get(apiPath`/execucoes/${id}/revisao`, { signal }), orNull(reviewRecord)),
  });
