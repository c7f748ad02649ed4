/*
 * Supplies the query options for one person's detail record. The key is the identities prefix plus
 * the id, the same as in globalUserQuery, so both share one cache entry.
 */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { globalIdentityDetail } from '../../../client/records/people/globalIdentity';
import { dataOf } from '../../../client/responses';
import { cacheKeys } from '../../core/cacheKeys';

/** One person in full. */
export const identityQuery = (id: string) =>
  queryOptions({
    queryKey: [...cacheKeys.identities, id],
    queryFn: ({ signal }) =>
      dataOf(ApiClient.get(apiPath`/identidades-globais/${id}`, { signal }), globalIdentityDetail),
  });
