/*
 * Loads the global users and ties their list to the filters and the URL. The URL supplies the
 * first filter values; after that the filter state yields the request parameters, which go to the
 * server, into the query key and back to the URL. The rows then pass through the client-side list,
 * which gets the applicable filter definitions and the sorting. Later changes of the URL go
 * through the same parser as on arrival and are put back into the filters.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { globalIdentity, identityPortalOption } from '../../../../client/records/people/globalIdentity';
import { responseData } from '../../../../client/responses';
import { list as listOf } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { useInitialUrlParams } from '../../../core/grid/address/useInitialUrlParams';
import { useSyncQueryToUrl } from '../../../core/grid/address/useSyncQueryToUrl';
import { countActiveFilters } from '../../../core/grid/filters/filterDefinitions';
import { useGridFilters } from '../../../core/grid/filters/useGridFilters';
import { createColumnSorter } from '../../../core/grid/lists/sortRows';
import { useClientSideList } from '../../../core/grid/lists/useClientSideList';
import { IDENTITY_COLUMNS, PORTAL_COLUMNS } from './identityColumns';
import {
  buildGlobalUserFilters,
  getApplicableGlobalUserFilters,
  parseGlobalUserFilters,
} from './identityFilters';

/** Key of the list's stored preferences, also needed by pages that link to the list. */
export const IDENTITY_LIST_KEY = 'identidades-globais-grid';

/** The filtered list of users, and the Portals offered as a filter. */
export function useGlobalUserList() {
  const portals = useQuery({
    queryKey: [...cacheKeys.identities, 'portais-opcoes'],
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get('/identidades-globais/portais-opcoes', { signal }),
        listOf(identityPortalOption),
      ),
  });
  const { params: address } = useInitialUrlParams(IDENTITY_LIST_KEY, [
    'search',
    'empresa_id',
    'situacao_local',
  ]);
  // The initializer runs only once, so the arrival values stay the same object; later URL changes
  // come in through onUrlChange.
  const [arrival] = useState(() => ({ ...parseGlobalUserFilters(address), searchParam: 'search' }));
  const filters = useGridFilters(buildGlobalUserFilters(portals.data), arrival);
  const { values, search, params } = filters;
  const definitions = getApplicableGlobalUserFilters(filters.definitions, values.empresa_id);
  // keeps the request's parameters in the URL
  useSyncQueryToUrl(new URLSearchParams(params).toString(), true, {
    entryKey: `${values.empresa_id} ${values.situacao_local}`,
    onUrlChange(present) {
      const wanted = parseGlobalUserFilters(present);
      filters.change(wanted.values);
      filters.searchNow(wanted.search);
    },
  });

  // The parameters are part of the key, so another search or filter is another cache entry.
  // Keeping the previous data leaves the old rows visible until the new ones arrive.
  const query = useQuery({
    queryKey: [...cacheKeys.identities, 'lista', params],
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/identidades-globais', { params, signal }), listOf(globalIdentity)),
    placeholderData: keepPreviousData,
  });
  const list = useClientSideList({
    query,
    filters: { definitions, values, search: params.search ?? '' },
    // the server has already applied the search
    find: () => () => true,
    sortedBy: 'nome',
    order: createColumnSorter([...IDENTITY_COLUMNS, ...PORTAL_COLUMNS]),
    isPaged: false,
  });
  return {
    list,
    portals,
    portalId: values.empresa_id,
    filters: {
      ...filters,
      definitions,
      // Clearing the Portal also clears the status in it, which would otherwise stay in the values
      // while its filter is hidden. A change that doesn't mention empresa_id has undefined there
      // and passes unaltered.
      change: (changed: Partial<typeof values>) =>
        filters.change(changed.empresa_id === '' ? { ...changed, situacao_local: '' } : changed),
      activeCount: countActiveFilters(definitions, values) + Number(search.trim() !== ''),
    },
  };
}
