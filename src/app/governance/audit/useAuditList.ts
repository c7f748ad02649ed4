/*
 * Gathers the state of the audit screen: filters, the paged list that depends on them, visible
 * columns and a text summary for reports. The signed-in user's roles decide whether a Portal
 * filter exists, and the Portals for it are loaded only then. The screen and the export both use
 * the returned object.
 */
import { useQuery } from '@tanstack/react-query';
import { auditEvent } from '../../../client/records/audit';
import { cacheKeys } from '../../core/cacheKeys';
import { useGridColumns } from '../../core/grid/columns/useGridColumns';
import { listFiltersForReport } from '../../core/grid/filters/filterDefinitions';
import { useGridFilters } from '../../core/grid/filters/useGridFilters';
import { useServerPagedList } from '../../core/grid/lists/useServerPagedList';
import { useAuth } from '../../core/session/authContext';
import { AUDIT_COLUMNS, DEFAULT_COLUMNS } from './auditColumns';
import { buildPortalFilter, EVENT_FILTERS } from './auditFilters';

export function useAuditList() {
  const { session, isProprietario, isSuporte, listPortals } = useAuth();
  const seesPortals = isProprietario || isSuporte;
  // Has its own entry below the shared key for the user's Portals, so invalidating that key also
  // refreshes this one.
  const portals = useQuery({
    queryKey: [...cacheKeys.ownPortals, 'auditoria'],
    queryFn: listPortals,
    enabled: seesPortals,
  });
  // For other users the spread adds nothing, so they get no Portal filter at all.
  const filters = useGridFilters({
    ...EVENT_FILTERS,
    ...(seesPortals && { empresa_id: buildPortalFilter(portals.data) }),
  });
  // The user and Portal are part of the key, so cached events of one account aren't shown after
  // switching to another.
  const list = useServerPagedList({
    endpoint: '/auditoria/eventos',
    row: auditEvent,
    queryKey: [...cacheKeys.events, session?.user.id, session?.user.empresa_id],
    filters,
    pageParams: ['pagina', 'limite'],
  });
  const columns = useGridColumns({
    screen: 'auditoria-grid',
    columns: AUDIT_COLUMNS,
    defaultKeys: DEFAULT_COLUMNS,
    inFixedOrder: true,
    legacyKeys: { columns: ['tovalin.auditoria.grid.columns.v1'] },
  });

  // An empty string means that no Portal is chosen, or that the user has no such filter.
  const portalId = String(filters.values.empresa_id ?? '');
  const chosen = portals.data?.find(({ empresa_id }) => empresa_id === portalId);
  // If the chosen ID isn't among the loaded Portals, the report shows the ID itself: with "p7"
  // chosen and no data yet, the scope is "p7", not all Portals.
  const scope = seesPortals
    ? { label: 'Escopo', value: chosen?.nome ?? (portalId || 'Todos os Portais permitidos') }
    : { label: 'Portal', value: session?.portal?.nome ?? '' };
  // The report filters are built from EVENT_FILTERS alone, without the Portal filter, as `scope`
  // already states the Portal.
  return {
    filters,
    portals,
    list,
    columns,
    seesPortals,
    /** The active filters, as text for exported reports. */
    summary: [
      { label: 'Busca', value: filters.search.trim() },
      ...listFiltersForReport(EVENT_FILTERS, filters.values),
      scope,
    ],
  };
}
