/*
 * Lists all forms with filters, sorting and the actions that the user's permissions allow. Forms
 * and categories are loaded separately and joined by `select`; the result then passes through the
 * filters and the sorter in the browser, without another request. Row actions either navigate,
 * export or go through `records`, which also holds the state of the creation dialog. After
 * creating a form, the page continues to the builder if the user may use it and has kept the
 * dialog open.
 */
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
import { RecordTableOrCards } from '../../core/grid/RecordTableOrCards';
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
import { buildFormCard, formColumns } from './formColumns';
import { buildFormFilters, matchForm, parseStatusParam, withCategoryNames } from './formFilters';
import { type NewForm, NewFormDialog } from './NewFormDialog';
import { useFormActions } from './useFormActions';

export function FormsListPage() {
  const words = usePortalWords();
  const { Form, Forms, form } = words;
  const { hasPermission } = useAuth();
  const navigate = useNavigate();
  // Supplies the initial status filter, so a link can open the list already filtered.
  const [address] = useSearchParams();
  const categories = useQuery(formCategoriesQuery);
  // Uses the same key as `formsQuery`, so the cached forms are shared with other users of that
  // query. `select` changes just what this page sees and leaves the cache without the category
  // names.
  const query = useQuery({
    ...formsQuery,
    select: useCallback(
      (forms: FormListItem[]) => withCategoryNames(forms, categories.data),
      [categories.data],
    ),
  });
  // False if every loaded form has null here, and also for an empty list, as `some` finds nothing.
  // One form with another value is enough for true. Until the forms are loaded it is true.
  // Filters, columns and cards all follow this one value.
  const hasScoreInfo = query.data?.some(({ tem_pontuacao }) => tem_pontuacao !== null) ?? true;
  // Rebuilt with the categories, which are an empty list until they have loaded. The first
  // category selected here is also passed to the dialog for a new form.
  const filters = useGridFilters(buildFormFilters(categories.data ?? [], hasScoreInfo), {
    values: { status: parseStatusParam(address) },
  });
  // Needed before the list, whose sorter is created from these columns.
  const columns = formColumns(words, hasScoreInfo);
  // Works on the complete set of forms, since the endpoint returns them all. That is why paging is
  // off.
  const list = useClientSideList({
    query,
    filters,
    find: matchForm,
    sortedBy: 'nome',
    order: createColumnSorter(columns),
    isPaged: false,
  });
  // One instance serves the dialog, the row actions and the confirmation, so that a running action
  // disables the related entries in every row.
  const records = useFormActions(words);
  const { isExporting, exportForm } = useFormExport();
  const [isImporting, setIsImporting] = useState(false);
  const mayCreate = hasPermission('FORMULARIOS_CRIAR');
  const mayImportAndExport = hasPermission('FORMULARIOS_IMPORTAR_EXPORTAR');
  // Any one of the builder permissions is enough to open the builder.
  const mayBuild = FORM_BUILDER_PERMISSIONS.some(hasPermission);
  // `apiPath` fills the id into the route, as it does for the endpoints.
  const openBuilder = (id: string) => navigate(apiPath`/formularios/${id}/builder`);

  // Saves a new form and then decides where the user goes. If sending fails, the error leaves this
  // function before `close`, so the dialog and its values remain for another try.
  async function create(values: NewForm, isDialogOpen: () => boolean) {
    const saved = await records.trackChange(records.send(values));
    // Must be read before `close`, which removes the dialog. A user who closed it while the
    // request was running stays on the list and gets just the notice.
    const opensBuilder = mayBuild && isDialogOpen();
    records.close();
    // There are three outcomes: a success notice if the builder isn't to be opened, the builder if
    // the response contained the new form, and otherwise an error notice.
    if (!opensBuilder) showSuccessNotice(`${Form} "${values.nome}" ${inflect('criada', Form)} com sucesso.`);
    else if (saved) openBuilder(saved.id);
    else {
      // The save succeeded but returned no record, so there is no id with which to open the
      // builder. The text therefore says that the form exists, to prevent a second creation.
      showErrorNotice(
        `O registro em ${Forms} foi salvo, mas não foi possível abrir o Builder. Atualize a lista e tente novamente.`,
      );
    }
  }

  // Actions without permission become `false` and stay in the array, as the type allows. Viewing
  // needs no permission check here.
  function buildRowActions(row: FormListItem): (RowAction | false)[] {
    // Shared by all the actions except viewing, which has no `inMenu`. It includes the form's
    // name, so each row's text is distinct.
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
      mayBuild && { inMenu, label: 'Editar', icon: EditIcon, onClick: () => openBuilder(row.id) },
      mayCreate && {
        inMenu,
        label: 'Duplicar',
        icon: ContentCopyIcon,
        disabled: records.isActionRunning,
        // Disabled while any action of `records` runs, which prevents a double click from making
        // two copies.
        onClick: () => records.duplicate(row),
      },
      mayImportAndExport && {
        inMenu,
        label: 'Exportar',
        icon: DownloadIcon,
        disabled: isExporting,
        // Has its own `isExporting` flag, so an export doesn't block duplicating or activating,
        // nor the reverse.
        onClick: () => exportForm(row),
      },
      hasPermission('FORMULARIOS_EDITAR') && {
        inMenu,
        label: row.ativo ? 'Desativar' : 'Ativar',
        icon: row.ativo ? BlockIcon : CheckCircleIcon,
        disabled: records.isActionRunning,
        // The label and the icon show the result of the click, not the current state: an active
        // form offers 'Desativar'.
        onClick: () => records.toggleActive(row),
      },
      hasPermission('FORMULARIOS_EXCLUIR') && {
        inMenu,
        label: 'Excluir',
        icon: DeleteIcon,
        color: 'error',
        // The page renders `records.confirmation` at its end, outside the table, so it doesn't
        // depend on the row staying visible.
        onClick: () => records.remove(row),
      },
    ];
  }

  // The empty text looks at all loaded forms and not at the filtered rows. With five forms and no
  // match it blames the filters; with no forms at all it says that there are no records.
  return (
    <GridPage>
      <PageHeader title={Forms} subtitle={`Gerencie os modelos de ${form} disponíveis para a operação.`} />
      <GridToolbar filters={filters} placeholder="Nome, descrição ou categoria">
        {mayCreate && (
          <ActionButton label="Novo modelo" onClick={records.create}>
            <AddIcon />
          </ActionButton>
        )}
        {mayImportAndExport && (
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
          <RecordTableOrCards
            label={Forms}
            list={list}
            columns={{ visible: columns }}
            card={(row) => buildFormCard(row, words, hasScoreInfo)}
            rowKey={({ id }) => id}
            rowActions={buildRowActions}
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
          onBuild={mayBuild ? openBuilder : undefined}
        />
      )}
      {records.confirmation}
    </GridPage>
  );
}
