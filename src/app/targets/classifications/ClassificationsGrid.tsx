import AddIcon from '@mui/icons-material/Add';
import BlockIcon from '@mui/icons-material/Block';
import EditIcon from '@mui/icons-material/Edit';
import { useState } from 'react';
import type { ClassificationRecord } from '../../../client/records/target';
import { grammaticalGender } from '../../../text/words/grammaticalGender';
import { ColumnsButton } from '../../core/grid/ColumnsButton';
import { ACTIONS_WIDTH, DataGridTable } from '../../core/grid/DataGridTable';
import { ExportButton } from '../../core/grid/exports/ExportButton';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { MultiSelectFilter } from '../../core/grid/filters/MultiSelectFilter';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { useGridColumns } from '../../core/grid/useGridColumns';
import { useAuth } from '../../core/session/authContext';
import { usePortalNomenclature } from '../../core/vocabulary/usePortalNomenclature';
import { ActionButton } from '../../core/widgets/ActionButton';
import { ConfirmDialog } from '../../core/widgets/dialogs/ConfirmDialog';
import { PageHeader } from '../../core/widgets/PageHeader';
import { QueryContent } from '../../core/widgets/QueryContent';
import { activeStatusOptions, statusSelectionSummary } from '../activeStatus';
import { buildTargetLabelSet } from '../targetRecord';
import { ClassificationFormDialog } from './ClassificationFormDialog';
import { classificationColumnsFor, DEFAULT_CLASSIFICATION_COLUMNS } from './classificationColumns';
import {
  activeClassificationFilterCount,
  type ClassificationFilters,
  classificationFilterSummary,
  defaultClassificationFilters,
  matchesClassificationFilters,
} from './classificationFilters';
import { useAllClassifications, useClassificationChanges } from './classificationQueries';

/** The Portal's classifications of its targets, with how many targets carry each. */
export function ClassificationsGrid() {
  const { hasPermission } = useAuth();
  const labels = buildTargetLabelSet(usePortalNomenclature().nomenclaturas);
  const classifications = useAllClassifications();
  const { save, inactivate } = useClassificationChanges();
  const columns = useGridColumns({
    screen: 'classificacoes-grid',
    columns: classificationColumnsFor(labels),
    defaultKeys: DEFAULT_CLASSIFICATION_COLUMNS,
    legacyKeys: ['tovalin.classificacoes.grid.columns.v1'],
  });
  const [filters, setFilters] = useState(defaultClassificationFilters);
  const [edited, setEdited] = useState<ClassificationRecord | 'new' | null>(null);
  const [inactivated, setInactivated] = useState<ClassificationRecord | null>(null);

  const changeFilters = (changed: Partial<ClassificationFilters>) => setFilters({ ...filters, ...changed });
  const rows = classifications.data?.filter((row) => matchesClassificationFilters(row, filters)) ?? [];
  const {
    classificationSingular,
    classificationSingularLower,
    classificationPlural,
    classificationPluralLower,
  } = labels;
  const used = grammaticalGender(classificationSingular) === 'f' ? 'usadas' : 'usados';

  return (
    <GridPage>
      <PageHeader
        title={classificationPlural}
        subtitle={`Gerencie ${classificationPluralLower} ${used} para segmentar ${labels.targetPluralLower} no Portal.`}
      />
      <GridToolbar search={filters.busca} onSearch={(busca) => changeFilters({ busca })}>
        {hasPermission('TIPOS_LOCAIS_CRIAR') && (
          <ActionButton label={`Criar ${classificationSingular}`} onClick={() => setEdited('new')}>
            <AddIcon />
          </ActionButton>
        )}
        <ColumnsButton columns={columns} />
        <ExportButton
          source={{
            title: classificationPlural,
            columns: columns.visible,
            recordCount: classifications.data && rows.length,
            loadRows: () => rows,
            filters: classificationFilterSummary(filters),
          }}
        />
        <FilterDrawer
          activeCount={activeClassificationFilterCount(filters)}
          description={`Refine a consulta de ${classificationPlural}.`}
          onReset={() => setFilters(defaultClassificationFilters)}
        >
          <MultiSelectFilter
            label="Status"
            options={activeStatusOptions}
            value={filters.ativo}
            summary={statusSelectionSummary(filters.ativo)}
            onChange={(ativo) => changeFilters({ ativo })}
          />
        </FilterDrawer>
      </GridToolbar>
      <QueryContent query={classifications} loadingText={`Carregando ${classificationPluralLower}...`}>
        {(all) => (
          <DataGridTable
            label={classificationPlural}
            minWidth={Math.max(720, 180 * columns.visible.length + ACTIONS_WIDTH)}
            columns={columns.visible}
            rows={rows}
            rowKey={(row) => row.id}
            rowActions={(row) => [
              hasPermission('TIPOS_LOCAIS_EDITAR') && {
                label: `Editar ${classificationSingularLower}`,
                icon: EditIcon,
                onClick: () => setEdited(row),
              },
              hasPermission('TIPOS_LOCAIS_EXCLUIR') && {
                label: `Inativar ${classificationSingularLower}`,
                icon: BlockIcon,
                color: 'error',
                onClick: () => setInactivated(row),
              },
            ]}
            emptyText={
              all.length > 0 ? 'Nenhum resultado para os filtros aplicados.' : 'Não há registros para exibir.'
            }
          />
        )}
      </QueryContent>
      {edited && (
        <ClassificationFormDialog
          initial={edited === 'new' ? null : edited}
          labels={labels}
          onClose={() => setEdited(null)}
          onSave={async (values) => {
            await save({ id: edited === 'new' ? undefined : edited.id, values });
            setEdited(null);
          }}
        />
      )}
      <ConfirmDialog
        open={inactivated !== null}
        title="Confirmar inativação"
        message={`O item selecionado será inativado para novos vínculos. ${labels.targetPlural} existentes preservam o histórico.`}
        onCancel={() => setInactivated(null)}
        onConfirm={async () => {
          if (inactivated) await inactivate(inactivated.id);
          setInactivated(null);
        }}
      />
    </GridPage>
  );
}
