/*
 * Puts together the audit screen from three hooks: one for the filtered list, one for its export
 * and one for the event that is opened. The list's result is passed on to the export, so both work
 * with the same filters and columns. Opening a row loads the full event first, and the dialog is
 * rendered once that has arrived. Nothing on this screen changes an event.
 */
import HourglassTopIcon from '@mui/icons-material/HourglassTop';
import RefreshIcon from '@mui/icons-material/Refresh';
import VisibilityIcon from '@mui/icons-material/Visibility';
import { ColumnsButton } from '../../core/grid/columns/ColumnsButton';
import { ExportPanel } from '../../core/grid/exports/ExportPanel';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { ListContent } from '../../core/grid/ListContent';
import { ActionButton } from '../../core/widgets/ActionButton';
import { PageHeader } from '../../core/widgets/PageHeader';
import { AuditEventDialog } from './AuditEventDialog';
import { useAuditEventDetail } from './useAuditEventDetail';
import { useAuditExport } from './useAuditExport';
import { useAuditList } from './useAuditList';

/** Read-only list of the Portal's audit events, with filters and export. */
export function AuditPage() {
  // Call this hook once and share its result: the toolbar, the grid and the export must see the
  // same filter and column state.
  const audit = useAuditList();
  const { filters, portals, list, columns } = audit;
  const exported = useAuditExport(audit);
  // `shown` is null until the first event has loaded. Closing keeps the event and only sets `open`
  // to false, so the dialog stays mounted.
  const detail = useAuditEventDetail();
  // Only selects the text for an empty list. The presence of a key counts, not its value.
  const isFiltered = Object.keys(filters.params).length > 0;

  return (
    <GridPage>
      <PageHeader
        title="Auditoria"
        subtitle="Consulta somente leitura dos eventos de segurança e administração."
      />
      <GridToolbar filters={filters}>
        <ActionButton label="Atualizar" loading={list.query.isFetching} onClick={() => list.query.refetch()}>
          <RefreshIcon />
        </ActionButton>
        <ColumnsButton columns={columns} />
        {/* disabled while a filter is invalid, as the exported file lists the filters */}
        <ExportPanel disabled={columns.visible.length === 0 || filters.mistakes.length > 0} {...exported} />
        <FilterDrawer
          filters={filters}
          description="Refine a consulta de Auditoria."
          appliesOnDemand
          options={portals}
        />
      </GridToolbar>
      <ListContent
        label="Auditoria"
        loadingText="Carregando eventos..."
        list={list}
        columns={columns}
        rowKey={({ id }) => id}
        titleKey="acao"
        onOpen={detail.open}
        rowActions={(event) => [
          {
            label: 'Visualizar evento',
            word: event.id === detail.loadingId ? 'Abrindo...' : 'Visualizar',
            icon: event.id === detail.loadingId ? HourglassTopIcon : VisibilityIcon,
            // Clicking again while this event loads does nothing, as `open` ignores the ID that is
            // already loading. Clicking another row aborts the first request.
            onClick: () => detail.open(event),
          },
        ]}
        emptyText={
          isFiltered
            ? 'Nenhum evento encontrado para a busca e os filtros aplicados.'
            : 'Nenhum evento encontrado.'
        }
      />
      {detail.shown && <AuditEventDialog {...detail.shown} onClose={detail.close} />}
    </GridPage>
  );
}
