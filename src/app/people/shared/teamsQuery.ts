import { queryOptions } from '@tanstack/react-query';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import type { TeamRecord } from '../../../client/records/people/team';
import { cacheKeys } from '../../core/cacheKeys';

/** Every node of the Portal's team tree, one after the other. */
export const teamsQuery = queryOptions({
  queryKey: cacheKeys.teams,
  queryFn: ({ signal }) => dataOf<TeamRecord[]>(ApiClient.get('/equipes', { signal })),
});
