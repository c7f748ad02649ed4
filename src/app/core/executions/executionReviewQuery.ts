/*
 * Builds the query for one execution's review; the id determines both the cache key and the
 * request path.
 */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { responseData } from '../../../client/responses';
import { reviewRecord } from '../../../form/records/reviewRecords';
import { orNull } from '../../../text/data/schema';
import { executionQueryKeys } from './executionQueries';

/** Loads the review of an execution; null if it has none. */
export const executionReviewQuery = (id: string) =>
  queryOptions({
    queryKey: executionQueryKeys.review(id),
    // Passing on `signal` lets TanStack Query abort the request when the query is cancelled.
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/execucoes/${id}/revisao`, { signal }), orNull(reviewRecord)),
  });
