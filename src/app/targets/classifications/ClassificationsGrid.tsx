import AddIcon from '@mui/icons-material/Add';
import BlockIcon from '@mui/icons-material/Block';
import EditIcon from '@mui/icons-material/Edit';
import type { ClassificationRecord } from '../../../client/records/target';
import { grammaticalGender } from '../../../text/words/grammaticalGender';
import { ColumnsButton } from '../../core/grid/columns/ColumnsButton';
import { useGridColumns } from '../../core/grid/columns/useGridColumns';
import { ExportButton } from '../../core/grid/exports/ExportButton';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { useGridFilters } from '../../core/grid/filters/useGridFilters';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { useLocalList } from '../../core/grid/lists/useLocalList';
import { useRecordChanges } from '../../core/grid/records/useRecordChanges';
import { DataTable } from '../../core/grid/table/DataTable';
import { ACTIONS_WIDTH } from '../../core/grid/table/placeColumns';
import { useAuth } from '../../core/session/authContext';
import { usePortalNomenclature } from '../../core/vocabulary/usePortalNomenclature';
import { ActionButton } from '../../core/widgets/ActionButton';
import { PageHeader } from '../../core/widgets/PageHeader';
import { QueryContent } from '../../core/widgets/QueryContent';
import { activeStatusFilter } from '../activeStatus';
import { targetQueryKeys } from '../targetQueries';
import { buildTargetLabelSet } from '../targetRecord';
import { ClassificationFormDialog } from './ClassificationFormDialog';
import { classificationColumnsFor, DEFAULT_CLASSIFICATION_COLUMNS } from './classificationColumns';
import { matchesClassification } from './classificationFilters';
import { type ClassificationValues, useAllClassifications } from './classificationQueries';

/** The Portal's classifications of its targets, with how many targets carry each. */
export function ClassificationsGrid() {
  const { hasPermission, session } = useAuth();
  const labels = buildTargetLabelSet(usePortalNomenclature().nomenclaturas);
  const { classificationSingular, classificationSingularLower, classificationPlural } = labels;
  const query = useAllClassifications();
  const filters = useGridFilters({ ativo: activeStatusFilter() });
  const choice = { search: filters.search, ativo: filters.values.ativo };
  const list = useLocalList({
    query,
    chosenBy: JSON.stringify(choice),
    matches: (row) => matchesClassification(row, choice),
    isPaged: false,
  });
  const columns = useGridColumns({
    screen: 'classificacoes-grid',
    columns: classificationColumnsFor(labels),
    defaultKeys: DEFAULT_CLASSIFICATION_COLUMNS,
    inFixedOrder: true,
    legacyKeys: { columns: ['tovalin.classificacoes.grid.columns.v1'] },
  });
  const keys = targetQueryKeys(session?.user);
  const records = useRecordChanges<ClassificationRecord, ClassificationValues>({
    endpoint: '/alvos/classificacoes',
    // targets and their filters show the names and colours of classifications
    refreshes: [keys.classifications, keys.grid, keys.filterOptions],
    removal: {
      title: 'Confirmar inativação',
      message: `O item selecionado será inativado para novos vínculos. ${labels.targetPlural} existentes preservam o histórico.`,
    },
  });
  const used = grammaticalGender(classificationSingular) === 'f' ? 'usadas' : 'usados';

  return (
    <GridPage>
      <PageHeader
        title={classificationPlural}
        subtitle={`Gerencie ${labels.classificationPluralLower} ${used} para segmentar ${labels.targetPluralLower} no Portal.`}
      />
      <GridToolbar filters={filters}>
        {hasPermission('TIPOS_LOCAIS_CRIAR') && (
          <ActionButton label={`Criar ${classificationSingular}`} onClick={records.create}>
            <AddIcon />
          </ActionButton>
        )}
        <ColumnsButton columns={columns} />
        <ExportButton
          source={{
            title: classificationPlural,
            columns: columns.visible,
            recordCount: query.data && list.total,
            loadRows: () => list.matching,
            filters: filters.summary,
          }}
        />
        <FilterDrawer filters={filters} description={`Refine a consulta de ${classificationPlural}.`} />
      </GridToolbar>
      <QueryContent query={query} loadingText={`Carregando ${labels.classificationPluralLower}...`}>
        {(all) => (
          <DataTable
            label={classificationPlural}
            list={list}
            columns={columns}
            minWidth={Math.max(720, 180 * columns.visible.length + ACTIONS_WIDTH)}
            rowKey={(row) => row.id}
            rowActions={(row) => [
              hasPermission('TIPOS_LOCAIS_EDITAR') && {
                label: `Editar ${classificationSingularLower}`,
                icon: EditIcon,
                onClick: () => records.edit(row),
              },
              hasPermission('TIPOS_LOCAIS_EXCLUIR') && {
                label: `Inativar ${classificationSingularLower}`,
                icon: BlockIcon,
                color: 'error',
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
          labels={labels}
          onClose={records.close}
          onSave={records.save}
        />
      )}
      {records.confirmation}
    </GridPage>
  );
}
