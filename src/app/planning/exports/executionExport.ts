import { ApiClient } from '../../../client/apiClient';
import type { ExecutionSummary } from '../../../form/records/executionRecords';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import type { GridExportSource } from '../../core/grid/exports/gridExport';
import { listFiltersForReport } from '../../core/grid/filters/filterDefinitions';
import type { ExecutionFilters } from '../list/filters/plannerFilters';
import type { ExecutionFiltering } from '../list/filters/useExecutionFilters';

/** The server makes the workbook, and takes no more executions than this for one. */
const WORKBOOK_LIMIT = 2000;

interface ExportedList {
  title: string;
  /** Those that are seen, the number first. */
  columns: GridColumn<ExecutionSummary>[];
  /** All that are found, in the order in which they are seen. Absent while they are on their way. */
  rows: ExecutionSummary[] | undefined;
  filters: ExecutionFiltering;
  /** The filters with all that there is to choose from. */
  definitions: ExecutionFilters;
}

/** Both files hold what is seen, on all pages. */
export function executionExport(list: ExportedList): GridExportSource<ExecutionSummary> {
  const { title, columns, rows = [], filters, definitions } = list;
  const { values, words, asked } = filters;
  const told = { ...values, numero_execucao: words.formatted };
  return {
    title,
    columns,
    recordCount: list.rows?.length,
    loadRows: () => rows,
    filters: [{ label: 'Busca', value: words.textSearch }, ...listFiltersForReport(definitions, told)],
    workbook: {
      limit: WORKBOOK_LIMIT,
      request: (signal) =>
        ApiClient.post(
          '/execucoes/exportacao',
          {
            execucao_ids: rows.map(({ id }) => id),
            colunas_grid: columns.map(({ key, label }) => ({ key, label })),
            app_base_url: window.location.origin + import.meta.env.BASE_URL.replace(/\/$/, ''),
            filtros: asked,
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
