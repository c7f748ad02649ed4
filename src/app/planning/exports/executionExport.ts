import { ApiClient } from '../../../client/apiClient';
import type { ExecutionSummary } from '../../../form/records/executionRecords';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import type { GridExportSource } from '../../core/grid/exports/gridExport';
import { listFiltersForReport } from '../../core/grid/filters/filterDefinitions';
import type { ExecutionFilters } from '../list/filters/executionFilters';
import type { ExecutionFiltering } from '../list/filters/useExecutionFilters';

/** Largest number of executions that the server exports to a workbook. */
const WORKBOOK_LIMIT = 2000;

interface ExportedList {
  title: string;
  /** The visible columns, with the execution number first. */
  columns: GridColumn<ExecutionSummary>[];
  /** All filtered executions in the order of the list; undefined while they load. */
  rows: ExecutionSummary[] | undefined;
  filters: ExecutionFiltering;
  /** The filters with all options, which provide the labels of the chosen ones. */
  definitions: ExecutionFilters;
}

/** Exports the filtered executions of all pages, with the visible columns. */
export function buildExecutionExport(list: ExportedList): GridExportSource<ExecutionSummary> {
  const { title, columns, rows = [], filters, definitions } = list;
  const { values, words, requestParams } = filters;
  const summaryValues = { ...values, numero_execucao: words.formatted };
  return {
    title,
    columns,
    recordCount: list.rows?.length,
    loadRows: () => rows,
    filters: [
      { label: 'Busca', value: words.textSearch },
      ...listFiltersForReport(definitions, summaryValues),
    ],
    workbook: {
      limit: WORKBOOK_LIMIT,
      request: (signal) =>
        ApiClient.post(
          '/execucoes/exportacao',
          {
            execucao_ids: rows.map(({ id }) => id),
            colunas_grid: columns.map(({ key, label }) => ({ key, label })),
            app_base_url: window.location.origin + import.meta.env.BASE_URL.replace(/\/$/, ''),
            filtros: requestParams,
            filtros_locais: {
              busca: words.textSearch,
              status: values.status,
              alvo_ids: values.alvos,
              formulario_ids: values.formularios,
            },
          },
          { responseType: 'arraybuffer', signal },
        ),
    },
  };
}
