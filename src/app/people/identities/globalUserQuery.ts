/*
 * Defines how one user's full record is fetched, checked against globalIdentityDetail and cached.
 * Its key starts with cacheKeys.identities, so invalidating that prefix reaches this record too.
 */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { globalIdentityDetail } from '../../../client/records/people/globalIdentity';
import { responseData } from '../../../client/responses';
import { cacheKeys } from '../../core/cacheKeys';

export const globalUserQuery = (id: string) =>
  queryOptions({
    queryKey: [...cacheKeys.identities, id],
    queryFn: ({ signal }) =>
      responseData(ApiClient.get(apiPath`/identidades-globais/${id}`, { signal }), globalIdentityDetail),
  });
