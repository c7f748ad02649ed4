import AddIcon from '@mui/icons-material/Add';
import BlockIcon from '@mui/icons-material/Block';
import CategoryIcon from '@mui/icons-material/Category';
import CheckCircleIcon from '@mui/icons-material/CheckCircle';
import ContentCopyIcon from '@mui/icons-material/ContentCopy';
import DeleteIcon from '@mui/icons-material/Delete';
import DownloadIcon from '@mui/icons-material/Download';
import EditIcon from '@mui/icons-material/Edit';
import UploadFileIcon from '@mui/icons-material/UploadFile';
import VisibilityIcon from '@mui/icons-material/Visibility';
import { useQuery } from '@tanstack/react-query';
import { useCallback, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import { FORM_BUILDER_PERMISSIONS } from '../../../client/session/permissionLists';
import type { FormListItem } from '../../../form/authoring/records';
import { inflect } from '../../../text/words/agreement';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { useGridFilters } from '../../core/grid/filters/useGridFilters';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { createColumnSorter } from '../../core/grid/lists/sortRows';
import { useClientSideList } from '../../core/grid/lists/useClientSideList';
import { RecordRows } from '../../core/grid/RecordRows';
import type { RowAction } from '../../core/grid/table/RowActions';
import { useAuth } from '../../core/session/authContext';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { ActionButton } from '../../core/widgets/ActionButton';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { showErrorNotice, showSuccessNotice } from '../../core/widgets/notices/notice';
import { PageHeader } from '../../core/widgets/PageHeader';
import { formCategoriesQuery, formsQuery } from '../formQueries';
import { FormPackageImportDialog } from '../packages/FormPackageImportDialog';
import { useFormExport } from '../packages/useFormExport';
import { formCard, formColumns } from './formColumns';
import { findForm, formFilters, inCategories, statusInAddress } from './formFilters';
import { type NewForm, NewFormDialog } from './NewFormDialog';
import { useFormChanges } from './useFormChanges';

export function FormsListPage() {
  const words = usePortalWords();
  const { Form, Forms, form } = words;
  const { hasPermission } = useAuth();
  const navigate = useNavigate();
  const [address] = useSearchParams();
  const categories = useQuery(formCategoriesQuery);
  const query = useQuery({
    ...formsQuery,
    select: useCallback((forms: FormListItem[]) => inCategories(forms, categories.data), [categories.data]),
  });
  const tellsScores = query.data?.some(({ tem_pontuacao }) => tem_pontuacao !== null) ?? true;
  const filters = useGridFilters(formFilters(categories.data ?? [], tellsScores), {
    values: { status: statusInAddress(address) },
  });
  const columns = formColumns(words, tellsScores);
  const list = useClientSideList({
    query,
    filters,
    find: findForm,
    sortedBy: 'nome',
    order: createColumnSorter(columns),
    isPaged: false,
  });
  const records = useFormChanges(words);
  const { isExporting, exportForm } = useFormExport();
  const [isImporting, setIsImporting] = useState(false);
  const mayCreate = hasPermission('FORMULARIOS_CRIAR');
  const mayExchange = hasPermission('FORMULARIOS_IMPORTAR_EXPORTAR');
  const mayBuild = FORM_BUILDER_PERMISSIONS.some(hasPermission);
  const build = (id: string) => navigate(apiPath`/formularios/${id}/builder`);

  async function create(values: NewForm, isWaitedFor: () => boolean) {
    const saved = await records.trackChange(records.send(values));
    const goesOn = mayBuild && isWaitedFor();
    records.close();
    if (!goesOn) showSuccessNotice(`${Form} "${values.nome}" ${inflect('criada', Form)} com sucesso.`);
    else if (saved) build(saved.id);
    else {
      showErrorNotice(
        `O registro em ${Forms} foi salvo, mas não foi possível abrir o Builder. Atualize a lista e tente novamente.`,
      );
    }
  }

  function actionsOf(row: FormListItem): (RowAction | false)[] {
    const inMenu = `Mais ações de ${row.nome}`;
    return [
      {
        label: `Visualizar ${row.nome}`,
        tooltip: 'Visualizar',
        word: 'Visualizar',
        icon: VisibilityIcon,
        color: 'success',
        onClick: () => navigate(apiPath`/formularios/${row.id}/preview`),
      },
      mayBuild && { inMenu, label: 'Editar', icon: EditIcon, onClick: () => build(row.id) },
      mayCreate && {
        inMenu,
        label: 'Duplicar',
        icon: ContentCopyIcon,
        disabled: records.isActionRunning,
        onClick: () => records.duplicate(row),
      },
      mayExchange && {
        inMenu,
        label: 'Exportar',
        icon: DownloadIcon,
        disabled: isExporting,
        onClick: () => exportForm(row),
      },
      hasPermission('FORMULARIOS_EDITAR') && {
        inMenu,
        label: row.ativo ? 'Desativar' : 'Ativar',
        icon: row.ativo ? BlockIcon : CheckCircleIcon,
        disabled: records.isActionRunning,
        onClick: () => records.switchOnOrOff(row),
      },
      hasPermission('FORMULARIOS_EXCLUIR') && {
        inMenu,
        label: 'Excluir',
        icon: DeleteIcon,
        color: 'error',
        onClick: () => records.remove(row),
      },
    ];
  }

  return (
    <GridPage>
      <PageHeader title={Forms} subtitle={`Gerencie os modelos de ${form} disponíveis para a operação.`} />
      <GridToolbar filters={filters} placeholder="Nome, descrição ou categoria">
        {mayCreate && (
          <ActionButton label="Novo modelo" onClick={records.create}>
            <AddIcon />
          </ActionButton>
        )}
        {mayExchange && (
          <ActionButton label={`Importar ${form}`} onClick={() => setIsImporting(true)}>
            <UploadFileIcon />
          </ActionButton>
        )}
        <ActionButton label="Gerenciar categorias" onClick={() => navigate('/formularios/categorias')}>
          <CategoryIcon />
        </ActionButton>
        <FilterDrawer
          filters={filters}
          description="Filtre por categoria, status e pontuação."
          options={categories}
        />
      </GridToolbar>
      <QueryContent query={query} loadingText="Carregando modelos...">
        {(all) => (
          <RecordRows
            label={Forms}
            list={list}
            columns={{ visible: columns }}
            card={(row) => formCard(row, words, tellsScores)}
            rowKey={({ id }) => id}
            rowActions={actionsOf}
            emptyText={
              all.length > 0
                ? 'Nenhum resultado para os filtros selecionados.'
                : 'Não há registros para exibir.'
            }
          />
        )}
      </QueryContent>
      {records.edited && (
        <NewFormDialog
          words={words}
          categoryId={filters.values.categoria[0]}
          onClose={records.close}
          onSave={create}
        />
      )}
      {isImporting && (
        <FormPackageImportDialog
          words={words}
          onClose={() => setIsImporting(false)}
          onBuild={mayBuild ? build : undefined}
        />
      )}
      {records.confirmation}
    </GridPage>
  );
}
