/*
 * Lets administrators browse, filter, export, create, edit and deactivate classifications. One
 * query loads them all, and filtering then happens in the browser. The toolbar, the export and the
 * table share the same filter, list and column objects, so a change in one shows in the others.
 * Record actions hold what is being edited or confirmed, and the dialogs at the end are drawn from
 * that state.
 */
import AddIcon from '@mui/icons-material/Add';
import BlockIcon from '@mui/icons-material/Block';
import EditIcon from '@mui/icons-material/Edit';
import { classification as classificationRecord } from '../../../client/records/target';
import { inflect } from '../../../text/words/agreement';
import { lowerFirst } from '../../../text/words/casing';
import { ColumnsButton } from '../../core/grid/columns/ColumnsButton';
import { useGridColumns } from '../../core/grid/columns/useGridColumns';
import { ExportButton } from '../../core/grid/exports/ExportButton';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { useGridFilters } from '../../core/grid/filters/useGridFilters';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { useClientSideList } from '../../core/grid/lists/useClientSideList';
import { ACTIONS_WIDTH } from '../../core/grid/table/buildTableColumns';
import { DataTable } from '../../core/grid/table/DataTable';
import { useRecordActions } from '../../core/saving/useRecordActions';
import { useAuth } from '../../core/session/authContext';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { ActionButton } from '../../core/widgets/ActionButton';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { PageHeader } from '../../core/widgets/PageHeader';
import { ClassificationFormDialog } from './ClassificationFormDialog';
import { classificationColumnsFor, DEFAULT_CLASSIFICATION_COLUMNS } from './classificationColumns';
import { CLASSIFICATION_FILTERS, findClassification } from './classificationFilters';
import { classificationFormValues, useAllClassifications } from './classificationQueries';

/** The Portal's classifications for targets, and how many targets have each. */
export function ClassificationsGrid() {
  const { hasPermission } = useAuth();
  // The words are the Portal's own, and `lowerFirst` makes the forms used inside sentences, such
  // as `classifications` beside `Classifications`.
  const words = usePortalWords(lowerFirst);
  const { Classification, classification, Classifications } = words;
  const query = useAllClassifications();
  const filters = useGridFilters(CLASSIFICATION_FILTERS);
  // Without pages, all matching rows are in the table at once.
  const list = useClientSideList({ query, filters, find: findClassification, isPaged: false });
  // `columns.visible` feeds the table, its width and the export, so a hidden column is missing
  // from all of them.
  const columns = useGridColumns({
    screen: 'classificacoes-grid',
    columns: classificationColumnsFor(words),
    defaultKeys: DEFAULT_CLASSIFICATION_COLUMNS,
    inFixedOrder: true,
    legacyKeys: { columns: ['tovalin.classificacoes.grid.columns.v1'] },
  });
  // Uses the same `classificationFormValues` as the dialog, so both take a record's editable
  // values from one place.
  const records = useRecordActions({
    endpoint: '/alvos/classificacoes',
    record: classificationRecord,
    valuesOf: classificationFormValues,
    changes: 'classification',
    removal: {
      title: 'Confirmar inativação',
      // The record's name tells people which classification they are about to deactivate.
      subject: ({ nome }) => nome,
      message: () =>
        `O item selecionado será inativado para novos vínculos. ${words.Targets} existentes preservam o histórico.`,
    },
  });

  // Permissions are checked for each action on its own; a missing one puts false in place of the
  // button or row action. The table asks for 180 pixels per visible column plus the actions, but
  // at least 720: four columns need 720 plus the actions' width.
  return (
    <GridPage>
      <PageHeader
        title={Classifications}
        subtitle={`Gerencie ${words.classifications} ${inflect('usadas', classification)} para segmentar ${words.targets} no Portal.`}
      />
      <GridToolbar filters={filters}>
        {hasPermission('TIPOS_LOCAIS_CRIAR') && (
          <ActionButton label={`Criar ${Classification}`} onClick={records.create}>
            <AddIcon />
          </ActionButton>
        )}
        <ColumnsButton columns={columns} />
        <ExportButton
          source={{
            title: Classifications,
            columns: columns.visible,
            recordCount: query.data && list.total,
            // Exports the rows that match the filters, from the list already loaded. The record
            // count beside it stays undefined until the query has data, so that loading is not
            // taken for an empty list.
            loadRows: () => list.matching,
            filters: filters.summary,
          }}
        />
        <FilterDrawer filters={filters} description={`Refine a consulta de ${Classifications}.`} />
      </GridToolbar>
      <QueryContent query={query} loadingText={`Carregando ${words.classifications}...`}>
        {(all) => (
          <DataTable
            label={Classifications}
            list={list}
            columns={columns}
            minWidth={Math.max(720, 180 * columns.visible.length + ACTIONS_WIDTH)}
            rowKey={(row) => row.id}
            rowActions={(row) => [
              hasPermission('TIPOS_LOCAIS_EDITAR') && {
                label: `Editar ${classification}`,
                icon: EditIcon,
                // Fills `records.edited`, which opens the form below. Creating goes through the
                // same state, with null as its record.
                onClick: () => records.edit(row),
              },
              hasPermission('TIPOS_LOCAIS_EXCLUIR') && {
                label: `Inativar ${classification}`,
                icon: BlockIcon,
                color: 'error',
                // Goes through the confirmation drawn at the end of the page, whose text speaks of
                // deactivating and not of deleting.
                onClick: () => records.remove(row),
              },
            ]}
            emptyText={
              all.length > 0 ? 'Nenhum resultado para os filtros aplicados.' : 'Não há registros para exibir.'
            }
          />
        )}
      </QueryContent>
      {records.edited && (
        <ClassificationFormDialog
          initial={records.edited.record}
          words={words}
          onClose={records.close}
          onSave={records.save}
        />
      )}
      {records.confirmation}
    </GridPage>
  );
}
