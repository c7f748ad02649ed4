import { Alert, Button, Stack } from '@mui/material';
import type {
  ExecutionImportPreview,
  ExecutionImportResult,
  ExecutionImportRow,
} from '../../../client/records/executionImport';
import { EXECUTION_LISTS } from '../../core/executions/executionQueries';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { slugForFileName } from '../../core/grid/exports/exportTexts';
import { ImportDialog } from '../../core/grid/import/ImportDialog';
import { ImportTiles } from '../../core/grid/import/ImportTiles';
import { useSpreadsheetImport } from '../../core/grid/import/useSpreadsheetImport';
import { DataTable } from '../../core/grid/table/DataTable';
import { usePortalNomenclature } from '../../core/vocabulary/usePortalNomenclature';
import { planningWords } from '../planningWords';
import { executionImportColumns } from './executionImportColumns';
import { executionImportWords, importOutcomeText } from './executionImportWords';

export interface ExecutionImportDialogProps {
  onClose: () => void;
}

/** Creates many executions at once from a spreadsheet. */
export function ExecutionImportDialog({ onClose }: ExecutionImportDialogProps) {
  const { nomenclaturas } = usePortalNomenclature();
  const executions = nomenclaturas.execucao.plural;
  const words = executionImportWords(planningWords(nomenclaturas));
  const columns = executionImportColumns(nomenclaturas);
  const exchange = useSpreadsheetImport<ExecutionImportPreview, ExecutionImportResult>({
    endpoint: '/execucoes/importacao',
    templateName: `modelo_importacao_${slugForFileName(executions)}.xlsx`,
    isKeyed: true,
    forbiddenText: words.forbidden,
    refreshes: EXECUTION_LISTS,
  });
  const { preview, result } = exchange;
  const { total, prontas = 0, aviso = 0, erro = 0 } = preview?.summary ?? {};

  return (
    <ImportDialog
      title={`Importar ${executions}`}
      exchange={exchange}
      information="Baixe o modelo, preencha os dados e envie o arquivo para validação."
      importableCount={prontas + aviso}
      nothingImportable={words.nothingImportable}
      question={words.question(prontas + aviso)}
      outcome={result && <ImportOutcome result={result} columns={columns.afterwards} />}
      action={
        result && (
          <Button onClick={() => exchange.choose(null)} sx={{ mr: 'auto' }}>
            Importar outro arquivo
          </Button>
        )
      }
      onClose={onClose}
    >
      {preview && (
        <>
          <ImportTiles
            tiles={[
              ['Total', total],
              ['Prontas', prontas],
              ['Com aviso', aviso],
              ['Com erro', erro],
            ]}
          />
          <Alert severity={erro > 0 ? 'warning' : 'success'}>
            Linhas com aviso também serão importadas. Linhas com erro serão ignoradas.
          </Alert>
          <SheetRows rows={preview.rows} columns={columns.beforehand} />
        </>
      )}
    </ImportDialog>
  );
}

interface SheetRowsProps {
  rows: ExecutionImportRow[];
  columns: GridColumn<ExecutionImportRow>[];
}

function SheetRows({ rows, columns }: SheetRowsProps) {
  return (
    <DataTable
      label="Linhas da planilha"
      list={{ rows }}
      columns={{ visible: columns }}
      rowKey={(row) => String(row.linha)}
      maxHeight="50dvh"
      emptyText="Nenhuma linha de dados encontrada na planilha."
    />
  );
}

interface ImportOutcomeProps {
  result: ExecutionImportResult;
  columns: GridColumn<ExecutionImportRow>[];
}

function ImportOutcome({ result, columns }: ImportOutcomeProps) {
  const { total, criadas, ignoradas = 0, erro } = result.summary;
  return (
    <Stack spacing={2}>
      <Alert severity={ignoradas > 0 ? 'warning' : 'success'}>{importOutcomeText(result)}</Alert>
      <ImportTiles
        tiles={[
          ['Total', total],
          ['Criadas', criadas],
          ['Ignoradas', ignoradas],
          ['Com erro', erro],
        ]}
      />
      <SheetRows rows={result.rows} columns={columns} />
    </Stack>
  );
}
