/*
 * Builds a whole list screen from a description: an endpoint, a schema, columns and form fields.
 * One query loads the records, `useClientSideList` applies the search text to them, and
 * `DataTable` shows the result. The buttons only call `useRecordActions`, whose state drives the
 * form: `edited` is null while the form is closed, carries a `record` when one is being edited,
 * and has none for a new one. The form and the confirmation are rendered outside `QueryContent`,
 * so they don't depend on what it shows.
 */
import AddIcon from '@mui/icons-material/Add';
import DeleteIcon from '@mui/icons-material/Delete';
import EditIcon from '@mui/icons-material/Edit';
import SearchIcon from '@mui/icons-material/Search';
import { Button, InputAdornment, TextField } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import { type CellFormat, formatCellValue } from '../../../text/cells';
import { list as listOf, type Schema } from '../../../text/data/schema';
import { createTextSearch } from '../../../text/textSearch';
import { phrase } from '../../../text/words/agreement';
import { cacheKeys } from '../cacheKeys';
import { useRecordActions } from '../saving/useRecordActions';
import { StatusChip } from '../widgets/chips/StatusChip';
import { FormDialog } from '../widgets/forms/described/FormDialog';
import {
  type FormFieldDescriptor,
  initialFormValues,
  toSavedFormValues,
} from '../widgets/forms/described/formFields';
import { QueryContent } from '../widgets/loading/QueryContent';
import { PageHeader } from '../widgets/PageHeader';
import type { GridColumn } from './columns/gridColumns';
import { GridPage } from './GridPage';
import { useClientSideList } from './lists/useClientSideList';
import { DataTable } from './table/DataTable';

/**
 * Only `id` is required of each record, as the table uses it as the row key. The other values stay
 * unknown because every endpoint has its own fields.
 */
export type ResourceRow = Record<string, unknown> & { id: string };

/**
 * Searches the JSON of the whole row, so a text can match fields without a column, property names,
 * and raw values instead of their formatted form. It stands outside the component so that each
 * render passes the same function.
 */
const searchResources = createTextSearch((row: ResourceRow) => [JSON.stringify(row)]);

export interface ResourceColumn<Row> {
  key: keyof Row & string;
  label: string;
  /**
   * `status` isn't a cell format: it selects a chip for display.
   */
  format?: CellFormat | 'status';
}

/**
 * Turns the short column description into a grid column. Each column gets a `text`, while only a
 * status column gets a `cell` as well.
 */
function toGridColumn<Row extends ResourceRow>({ key, label, format }: ResourceColumn<Row>): GridColumn<Row> {
  const isStatus = format === 'status';
  return {
    key,
    label,
    minWidth: 110,
    // For a status column the format is dropped, since `formatCellValue` doesn't take `status`;
    // the plain text is still needed where a chip can't stand, such as the subject of a removal.
    text: (row) => formatCellValue(row[key], isStatus ? undefined : format),
    cell: isStatus ? (row) => <StatusChip value={row[key] as string | boolean} /> : undefined,
  };
}

interface ResourceListPageProps<Row> {
  title: string;
  /** Name of a single record, for dialog titles. */
  singular: string;
  subtitle?: string;
  /** Address that lists records with GET and creates them with POST. `<endpoint>/<id>` changes and removes one. */
  endpoint: string;
  /**
   * Describes one record; the list response is checked against `listOf(record)`.
   */
  record: Schema<Row>;
  columns: ResourceColumn<Row>[];
  fields: FormFieldDescriptor[];
  /**
   * These three count as true when left out. False takes away the button concerned and leaves the
   * others.
   */
  canCreate?: boolean;
  canEdit?: boolean;
  canDelete?: boolean;
}

/**
 * Screen that lists, searches and edits the records of one endpoint, for record types without a screen of their own.
 */
export function ResourceListPage<Row extends ResourceRow>(props: ResourceListPageProps<Row>) {
  const { title, singular, subtitle, endpoint, record, columns, fields } = props;
  const { canCreate = true, canEdit = true, canDelete = true } = props;
  const titleLower = title.toLocaleLowerCase('pt-BR');
  // The endpoint keeps the lists of different screens apart in the cache, while the shared prefix
  // lets one invalidation reach them all.
  const queryKey = [...cacheKeys.resources, endpoint];
  const shown = columns.map(toGridColumn);
  const [search, setSearch] = useState('');

  const query = useQuery({
    queryKey,
    // Passing the signal on lets TanStack Query abort the request when the query is cancelled.
    queryFn: ({ signal }) => responseData(ApiClient.get(endpoint, { signal }), listOf(record)),
  });
  // The search text isn't part of the query key, so typing sends no request and works on the
  // records already loaded. There are no filter definitions, which leaves the text as the only
  // criterion.
  const list = useClientSideList({
    query,
    filters: { definitions: {}, values: {}, search },
    find: searchResources,
    isPaged: false,
  });
  const records = useRecordActions({
    endpoint,
    record,
    // Takes the row through two steps that both follow `fields`: first the form's initial values,
    // then the values in their saved form.
    valuesOf: (row) => toSavedFormValues(fields, initialFormValues(fields, row)),
    changes: 'resource',
    removal: {
      title: 'Confirmar exclusão',
      // The first column names the record: with the columns `nome` and `ativo`, it is the text of
      // `nome`. Reordering the columns therefore changes this text too. Without columns it is
      // empty.
      subject: (row) => shown[0]?.text(row) ?? '',
      message: () => 'O item será inativado e deixará de aparecer para novas operações.',
    },
  });

  return (
    <GridPage>
      <PageHeader
        title={title}
        subtitle={subtitle}
        actions={
          canCreate && (
            <Button variant="contained" startIcon={<AddIcon />} onClick={records.create}>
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
      <QueryContent query={query} loadingText={`Carregando ${titleLower}...`}>
        {() => (
          <DataTable
            label={title}
            list={list}
            columns={{ visible: shown }}
            rowKey={(row) => row.id}
            actionsLast
            rowActions={(row) => [
              canEdit && { label: 'Editar', icon: EditIcon, onClick: () => records.edit(row) },
              canDelete && {
                label: 'Excluir',
                icon: DeleteIcon,
                color: 'error',
                onClick: () => records.remove(row),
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
        open={records.edited !== null}
        title={records.edited?.record ? `Editar ${singular}` : phrase('Nova', singular)}
        fields={fields}
        initial={records.edited?.record ?? null}
        onClose={records.close}
        onSave={records.save}
      />
      {records.confirmation}
    </GridPage>
  );
}
