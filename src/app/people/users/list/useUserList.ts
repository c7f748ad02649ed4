/*
 * Combines the filters, columns, rows and export of the user list in one hook. The teams from the
 * options request feed the filter definitions, and the chosen filters are converted by
 * `toUserListParams` before they reach the paged list. The export takes its parameters from that
 * list and its columns from the visible ones, so it follows what the screen shows.
 */
import { useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { type PortalUser, portalUser, userFilterOptions } from '../../../../client/records/people/user';
import { responseData } from '../../../../client/responses';
import { list as listOf } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { useGridColumns } from '../../../core/grid/columns/useGridColumns';
import { ExportRefusal } from '../../../core/grid/exports/exportRefusal';
import { type GridExportSource, NOTHING_TO_EXPORT } from '../../../core/grid/exports/gridExport';
import { useGridFilters } from '../../../core/grid/filters/useGridFilters';
import { useVisibleFilters } from '../../../core/grid/filters/visibleFilters';
import { useServerPagedList } from '../../../core/grid/lists/useServerPagedList';
import { useAuth } from '../../../core/session/authContext';
import { USER_COLUMNS } from './userColumns';
import { buildUserFilters, toUserListParams } from './userFilters';

const SCREEN = 'usuarios-grid';

/** The filtered and sorted list of the Portal's users, with its export. */
export function useUserList() {
  const user = useAuth().session?.user;
  // Belongs to both query keys, so that rows and filter options cached for one account or company
  // are not shown to another.
  const owner = [user?.id, user?.empresa_id];
  const options = useQuery({
    queryKey: [...cacheKeys.users, 'filter-options', ...owner],
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/usuarios/filter-options', { signal }), userFilterOptions),
  });
  // The teams are undefined until the options arrive. The team filter then offers just "with" and
  // "without" a team, and the list needn't wait.
  const filters = useGridFilters(buildUserFilters(options.data?.estruturas));
  const keptFilters = useVisibleFilters(filters.definitions, {
    screen: SCREEN,
    later: ['bloqueio'],
    legacyKeys: ['tovalin.usuarios.grid.filters.v1'],
  });
  const list = useServerPagedList({
    endpoint: '/usuarios/grid',
    row: portalUser,
    queryKey: [...cacheKeys.users, 'grid', ...owner],
    filters: { ...filters, params: toUserListParams(filters.params) },
    sortedBy: 'nome',
  });
  const columns = useGridColumns({
    screen: SCREEN,
    columns: USER_COLUMNS,
    defaultKeys: USER_COLUMNS.map(({ key }) => key),
    lastColumn: 'brings-default',
    restoring: 'chooses-default-and-widths',
    legacyKeys: {
      columns: ['tovalin.usuarios.grid.columns.v1'],
      widths: ['tovalin.usuarios.grid.widths.v1'],
    },
  });
  const exported: GridExportSource<PortalUser> = {
    title: 'Usuários',
    columns: columns.visible,
    // no export while filters are invalid or rows are loading, as the file names the filters
    recordCount: filters.mistakes.length > 0 || list.isWaiting ? undefined : list.query.data?.total,
    // Requests the users anew with the list's parameters instead of reusing the rows on screen.
    async loadRows(signal) {
      const request = ApiClient.get('/usuarios/exportacao', { params: list.params, signal });
      const users = await responseData(request, listOf(portalUser));
      // The count on screen can be out of date by the time of the export, so an empty answer is
      // refused here rather than turned into a file without rows.
      if (users.length === 0) throw new ExportRefusal(NOTHING_TO_EXPORT);
      return users;
    },
    filters: filters.summary,
  };
  return { filters, keptFilters, options, list, columns, exported };
}
