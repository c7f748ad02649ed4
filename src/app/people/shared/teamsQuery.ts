/*
 * Defines the query for the list of teams once, so its users share one cache entry.
 */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { team } from '../../../client/records/people/team';
import { responseData } from '../../../client/responses';
import { list } from '../../../text/data/schema';
import { cacheKeys } from '../../core/cacheKeys';

export const teamsQuery = queryOptions({
  queryKey: cacheKeys.teams,
  // Passing the signal on lets the query cancel its request.
  queryFn: ({ signal }) => responseData(ApiClient.get('/equipes', { signal }), list(team)),
});
