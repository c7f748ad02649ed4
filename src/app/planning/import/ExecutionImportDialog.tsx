import { Alert, Button, Stack } from '@mui/material';
import {
  type ExecutionImportResult,
  type ExecutionImportRow,
  executionImportPreview,
  executionImportResult,
} from '../../../client/records/executionImport';
import { inflect } from '../../../text/words/agreement';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { slugForFileName } from '../../core/grid/exports/files/exportTexts';
import { ImportCountTiles } from '../../core/grid/import/ImportCountTiles';
import { ImportDialog } from '../../core/grid/import/ImportDialog';
import { type ImportFigures, ImportOutcomeAlert } from '../../core/grid/import/ImportOutcomeAlert';
import { sortMistakesFirst } from '../../core/grid/import/importFile';
import { SheetRowsTable } from '../../core/grid/import/SheetRowsTable';
import { useSpreadsheetImport } from '../../core/grid/import/useSpreadsheetImport';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { buildExecutionImportColumns } from './executionImportColumns';
import { buildExecutionImportTexts } from './executionImportTexts';

export interface ExecutionImportDialogProps {
  onClose: () => void;
}

export function ExecutionImportDialog({ onClose }: ExecutionImportDialogProps) {
  const words = usePortalWords();
  const texts = buildExecutionImportTexts(words);
  const columns = buildExecutionImportColumns(words);
  const exchange = useSpreadsheetImport({
    endpoint: '/execucoes/importacao',
    preview: executionImportPreview,
    result: executionImportResult,
    figures: ({ summary }) => getImportCounts(summary, words),
    templateName: `modelo_importacao_${slugForFileName(words.Executions)}.xlsx`,
    isKeyed: true,
    forbiddenText: texts.forbidden,
    changes: 'execution',
  });
  const { preview, result, isRepeated } = exchange;
  const { total = 0, prontas = 0, aviso = 0, erro = 0 } = preview?.summary ?? {};

  return (
    <ImportDialog
      title={`Importar ${words.Executions}`}
      exchange={exchange}
      information="Baixe o modelo, preencha os dados e envie o arquivo para validação."
      importableCount={prontas + aviso}
      nothingImportable={texts.nothingImportable}
      question={texts.question(prontas + aviso)}
      outcome={result && <ImportOutcome {...{ result, isRepeated, words }} columns={columns.result} />}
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
          <ImportCountTiles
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
          <SheetRowsTable rows={sortMistakesFirst(preview.rows, hasImportError)} columns={columns.preview} />
        </>
      )}
    </ImportDialog>
  );
}

const hasImportError = ({ status }: ExecutionImportRow) => status === 'ERRO';

const getImportCounts = (
  { criadas, ignoradas }: ExecutionImportResult['summary'],
  { execution }: PortalWords,
): ImportFigures => ({
  done: [[criadas, `${inflect('criada', execution)}(s)`]],
  leftOut: [ignoradas, 'ignorada(s)'],
});

interface ImportOutcomeProps {
  result: ExecutionImportResult;
  isRepeated: boolean;
  words: PortalWords;
  columns: GridColumn<ExecutionImportRow>[];
}

function ImportOutcome({ result, isRepeated, words, columns }: ImportOutcomeProps) {
  const { total, criadas, ignoradas, erro } = result.summary;
  return (
    <Stack spacing={2}>
      <ImportOutcomeAlert figures={getImportCounts(result.summary, words)} />
      {isRepeated && (
        <Alert severity="info">
          Esta planilha já tinha sido enviada antes. O resultado vale para todos os envios: nada foi criado em
          dobro. Para criar tudo mais uma vez, importe-a de novo.
        </Alert>
      )}
      {ignoradas > 0 && criadas > 0 && (
        <Alert severity="info">
          Para importar as linhas ignoradas, corrija-as e envie uma planilha só com elas: as outras seriam
          criadas em dobro.
        </Alert>
      )}
      <ImportCountTiles
        tiles={[
          ['Total', total],
          ['Criadas', criadas],
          ['Ignoradas', ignoradas],
          ['Com erro', erro],
        ]}
      />
      <SheetRowsTable rows={sortMistakesFirst(result.rows, hasImportError)} columns={columns} />
    </Stack>
  );
}
