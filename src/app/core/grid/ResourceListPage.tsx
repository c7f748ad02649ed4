import AddIcon from '@mui/icons-material/Add';
import DeleteIcon from '@mui/icons-material/Delete';
import EditIcon from '@mui/icons-material/Edit';
import SearchIcon from '@mui/icons-material/Search';
import { Button, InputAdornment, TextField } from '@mui/material';
import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type CellFormat, formatCellValue } from '../../../text/cells';
import { StatusChip } from '../widgets/chips/StatusChip';
import { ConfirmDialog } from '../widgets/dialogs/ConfirmDialog';
import { FormDialog } from '../widgets/forms/FormDialog';
import type { FormFieldDescriptor, FormValues } from '../widgets/forms/formFields';
import { PageHeader } from '../widgets/PageHeader';
import { QueryContent } from '../widgets/QueryContent';
import { DataGridTable } from './DataGridTable';
import { GridPage } from './GridPage';
import type { TableColumn } from './gridColumns';
import { refreshAfterChange } from './refreshAfterChange';

export type ResourceRow = Record<string, unknown> & { id: string };

export interface ResourceColumn {
  /** The member of the row. */
  key: string;
  label: string;
  format?: CellFormat | 'status';
}

function tableColumn({ key, label, format }: ResourceColumn): TableColumn<ResourceRow> {
  return {
    key,
    label,
    minWidth: 110,
    cell: (row) =>
      format === 'status' ? (
        <StatusChip value={row[key] as string | boolean} />
      ) : (
        formatCellValue(row[key], format)
      ),
  };
}

interface ResourceListPageProps {
  title: string;
  subtitle?: string;
  /** Lists with GET, creates with POST; a record is changed and removed at `<endpoint>/<id>`. */
  endpoint: string;
  columns: ResourceColumn[];
  fields: FormFieldDescriptor[];
  canCreate?: boolean;
  canEdit?: boolean;
  canDelete?: boolean;
}

/** Lists, searches and edits the records of one endpoint, for those that need no screen of their own. */
export function ResourceListPage(props: ResourceListPageProps) {
  const {
    title,
    subtitle,
    endpoint,
    columns,
    fields,
    canCreate = true,
    canEdit = true,
    canDelete = true,
  } = props;
  const titleLower = title.toLocaleLowerCase('pt-BR');
  const queryKey = ['resource', endpoint];
  const queryClient = useQueryClient();
  const [search, setSearch] = useState('');
  const [edited, setEdited] = useState<ResourceRow | 'new' | null>(null);
  const [deleted, setDeleted] = useState<ResourceRow | null>(null);

  const list = useQuery({
    queryKey,
    queryFn: ({ signal }) => dataOf<ResourceRow[]>(ApiClient.get(endpoint, { signal })),
  });
  const change = useMutation({
    mutationFn: (request: () => Promise<unknown>) => request(),
    ...refreshAfterChange(() => queryClient.invalidateQueries({ queryKey })),
  });

  const recordPath = (row: ResourceRow) => endpoint + apiPath`/${row.id}`;

  async function save(values: FormValues) {
    await change.mutateAsync(() =>
      edited && edited !== 'new'
        ? ApiClient.put(recordPath(edited), values)
        : ApiClient.post(endpoint, values),
    );
    setEdited(null);
  }

  async function remove(row: ResourceRow) {
    await change.mutateAsync(() => ApiClient.delete(recordPath(row)));
    setDeleted(null);
  }

  const matches = (row: ResourceRow) => JSON.stringify(row).toLowerCase().includes(search.toLowerCase());

  return (
    <GridPage>
      <PageHeader
        title={title}
        subtitle={subtitle}
        actions={
          canCreate && (
            <Button variant="contained" startIcon={<AddIcon />} onClick={() => setEdited('new')}>
              Novo
            </Button>
          )
        }
      />
      <TextField
        size="small"
        placeholder={`Buscar em ${titleLower}...`}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
        slotProps={{
          htmlInput: { 'aria-label': `Buscar em ${titleLower}` },
          input: {
            startAdornment: (
              <InputAdornment position="start">
                <SearchIcon />
              </InputAdornment>
            ),
          },
        }}
        sx={{ mb: 1.5, maxWidth: 420 }}
      />
      <QueryContent query={list} loadingText={`Carregando ${titleLower}...`}>
        {(rows) => (
          <DataGridTable
            label={title}
            columns={columns.map(tableColumn)}
            rows={rows.filter(matches)}
            rowKey={(row) => row.id}
            actionsLast
            rowActions={(row) => [
              canEdit && { label: 'Editar', icon: EditIcon, onClick: () => setEdited(row) },
              canDelete && {
                label: 'Excluir',
                icon: DeleteIcon,
                color: 'error',
                onClick: () => setDeleted(row),
              },
            ]}
            emptyText={
              search
                ? 'Nenhum resultado encontrado para a busca informada.'
                : `Nenhum item cadastrado em ${titleLower}.`
            }
          />
        )}
      </QueryContent>
      <FormDialog
        open={edited !== null}
        title={`${edited === 'new' ? 'Novo' : 'Editar'} ${title}`}
        fields={fields}
        initial={edited === 'new' ? null : edited}
        onClose={() => setEdited(null)}
        onSave={save}
      />
      <ConfirmDialog
        open={deleted !== null}
        title="Confirmar exclusão"
        message="O item será inativado e deixará de aparecer para novas operações."
        onCancel={() => setDeleted(null)}
        onConfirm={() => deleted && remove(deleted)}
      />
    </GridPage>
  );
}
