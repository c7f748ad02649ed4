/*
 * Lists the form categories with their number of forms and lets permitted users create, edit and
 * remove them. Categories and forms are separate queries, and the count joins them by category id
 * in the browser. The table, the edit dialog and the removal confirmation all work through the one
 * `records` object, which holds the record being edited and sends the changes.
 */
import AddIcon from '@mui/icons-material/Add';
import DeleteIcon from '@mui/icons-material/Delete';
import EditIcon from '@mui/icons-material/Edit';
import { Button } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from 'react-router';
import { type CategoryRecord, category } from '../../../form/authoring/records';
import { textOrDash } from '../../../text/cells';
import { countText } from '../../../text/numbers';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { GridPage } from '../../core/grid/GridPage';
import { RecordTableOrCards } from '../../core/grid/RecordTableOrCards';
import { useRecordActions } from '../../core/saving/useRecordActions';
import { useAuth } from '../../core/session/authContext';
import { StatusChip } from '../../core/widgets/chips/StatusChip';
import { FormDialog } from '../../core/widgets/forms/described/FormDialog';
import type { FormFieldDescriptor, FormValues } from '../../core/widgets/forms/described/formFields';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { QueryFailure } from '../../core/widgets/loading/QueryFailure';
import { PageHeader } from '../../core/widgets/PageHeader';
import { formCategoriesQuery, formsQuery } from '../formQueries';

/**
 * Endpoint for changes to categories, the same path from which `formCategoriesQuery` loads them.
 */
const PATH = '/formularios/categorias';
const TITLE = 'Categorias de Formulários';

export function FormCategoriesPage() {
  const { hasPermission } = useAuth();
  const navigate = useNavigate();
  const query = useQuery(formCategoriesQuery);
  // Needed only for the counts. If it fails, the page shows that failure above the table and still
  // lists the categories.
  const forms = useQuery(formsQuery);
  // `edited` is null while the dialog is closed, and has no `record` while a new category is
  // entered. The dialog takes its title and initial values from that difference.
  const records = useRecordActions<CategoryRecord, FormValues>({
    endpoint: PATH,
    record: category,
    // Picks the editable fields out of a record. They are the same two names as in `FIELDS`, so
    // the id and other properties stay out of the form values.
    valuesOf: ({ nome, ativo }) => ({ nome, ativo }),
    changes: 'formCategory',
    removal: {
      title: 'Excluir categoria de formulários',
      subject: ({ nome }) => nome,
      message: () => 'A categoria será inativada e deixará de aparecer para novas configurações.',
    },
  });

  /** Undefined until the forms are loaded. */
  const countForms = ({ id }: CategoryRecord) =>
    forms.data?.filter(({ categoria_id }) => categoria_id === id).length;
  // Built inside the component because the second column reads the loaded forms.
  const columns: GridColumn<CategoryRecord>[] = [
    { key: 'nome', label: 'Categoria', minWidth: 240, text: ({ nome }) => textOrDash(nome) },
    {
      key: 'modelos',
      label: 'Modelos vinculados',
      minWidth: 170,
      // A dash means that the forms aren't loaded yet. A category without forms has a count of 0,
      // which is shown as a number.
      text(row) {
        const count = countForms(row);
        return count === undefined ? '—' : countText(count, 'modelo', 'modelos');
      },
    },
    {
      key: 'ativo',
      label: 'Status',
      minWidth: 110,
      // The keys of `STATUS_LOOKS` are strings, so the template turns the boolean into 'true' or
      // 'false'. The column has this plain text besides the chip that the cell displays.
      text: ({ ativo }) => STATUS_LOOKS[`${ativo}`].label,
      cell: ({ ativo }) => <StatusChip value={ativo} looks={STATUS_LOOKS} />,
    },
  ];

  // Blocks removal while forms still refer to the category. With three forms linked, `refusal`
  // holds the reason; with none it is null. `loadForms` includes inactive forms, so a category
  // used by just one inactive form is refused too.
  function buildRemoveAction(row: CategoryRecord) {
    const isUsed = Boolean(countForms(row));
    return {
      label: 'Excluir categoria',
      word: 'Excluir',
      refusal: isUsed ? 'Remova ou mova os modelos antes de excluir a categoria.' : null,
      icon: DeleteIcon,
      color: 'error' as const,
      onClick: () => records.remove(row),
    };
  }

  return (
    <GridPage>
      <PageHeader
        title={TITLE}
        subtitle="Mantenha as categorias usadas para organizar modelos de formulário no Portal."
        actions={
          hasPermission('FORMULARIOS_CRIAR') && (
            <Button variant="contained" startIcon={<AddIcon />} onClick={records.create}>
              Nova categoria
            </Button>
          )
        }
        closeLabel="Voltar à lista de modelos"
        onClose={() => navigate('/formularios')}
      />
      <QueryFailure query={forms} sx={{ mb: 2 }} />
      <QueryContent query={query} loadingText="Carregando categorias...">
        {(rows) => (
          <RecordTableOrCards
            label={TITLE}
            list={{ rows }}
            columns={{ visible: columns }}
            rowKey={({ id }) => id}
            actionsLast
            rowActions={(row) => [
              hasPermission('FORMULARIOS_EDITAR') && {
                label: 'Editar categoria',
                word: 'Editar',
                icon: EditIcon,
                // Opens the dialog with this row as the edited record. Without the permission, the
                // entry in the array is false instead of an action.
                onClick: () => records.edit(row),
              },
              hasPermission('FORMULARIOS_EXCLUIR') && buildRemoveAction(row),
            ]}
            emptyText="Nenhuma categoria de formulários cadastrada."
          />
        )}
      </QueryContent>
      <FormDialog
        open={records.edited !== null}
        title={`${records.edited?.record ? 'Editar' : 'Nova'} categoria de formulários`}
        fields={FIELDS}
        initial={records.edited?.record ? { ...records.edited.record } : null}
        onClose={records.close}
        onSave={records.save}
      />
      {records.confirmation}
    </GridPage>
  );
}

/**
 * Declared below the component, which works because the component reads it while rendering, after
 * the module has been evaluated.
 */
const STATUS_LOOKS = {
  true: { label: 'Ativa', color: 'success' },
  false: { label: 'Inativa', isOutlined: true },
} as const;

/**
 * The names must match the keys that `valuesOf` returns, as the dialog exchanges its values under
 * them.
 */
const FIELDS: FormFieldDescriptor[] = [
  { name: 'nome', label: 'Nome', required: true },
  { name: 'ativo', label: 'Ativo', type: 'boolean' },
];
