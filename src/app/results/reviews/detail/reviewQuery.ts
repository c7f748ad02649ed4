/*
 * Defines the key and the request of one review together, so that the polling in `useReview` and
 * the round check in `useReviewNotes` share one cache entry.
 */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { responseData } from '../../../../client/responses';
import { reviewRecord } from '../../../../form/records/reviewRecords';
import { cacheKeys } from '../../../core/cacheKeys';

export const reviewQuery = (id: string) =>
  queryOptions({
    queryKey: cacheKeys.review(id),
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/execucoes/revisoes/${id}`, { signal }), reviewRecord),
  });
