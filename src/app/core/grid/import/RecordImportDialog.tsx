import { Alert, Button, Stack } from '@mui/material';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import type { RecordImportPreview, RecordImportResult } from '../../../../client/records/recordImport';
import type { GridColumn } from '../columns/gridColumns';
import { ImportCountTiles } from './ImportCountTiles';
import { ImportDialog } from './ImportDialog';
import { type ImportFigures, ImportOutcomeAlert } from './ImportOutcomeAlert';
import type { SheetRow } from './importColumns';
import { sortMistakesFirst } from './importFile';
import { SheetRowsTable } from './SheetRowsTable';
import type { SpreadsheetImport } from './useSpreadsheetImport';

interface RecordImportDialogProps<Row extends SheetRow> {
  title: string;
  exchange: SpreadsheetImport<RecordImportPreview<Row>, RecordImportResult>;
  /** Instructions to read before filling in the template. */
  information: string;
  columns: GridColumn<Row>[];
  /** Fields for further options of the import. */
  choices?: ReactNode;
  /** Note shown if records have been created. */
  createdNote?: string;
  onClose: () => void;
}

export const toImportCounts = ({ summary }: RecordImportResult): ImportFigures => ({
  done: [
    [summary.criadas, 'criada(s)'],
    [summary.atualizadas, 'atualizada(s)'],
    [summary.semAlteracao, 'sem alteração'],
  ],
  leftOut: [summary.ignoradas, 'com erro'],
});

/** Imports many records of a list from a spreadsheet, with a preview of what happens to each row. */
export function RecordImportDialog<Row extends SheetRow>(props: RecordImportDialogProps<Row>) {
  const { exchange, columns, createdNote, ...dialog } = props;
  const { preview, result } = exchange;
  const isRefused = ({ acao }: Row) => acao === 'ERRO';
  const refused = preview?.rows.filter(isRefused) ?? [];
  // some rows fail only during the import, and the result doesn't say which: a new validation lists them
  const isIncomplete = result !== undefined && result.summary.ignoradas > refused.length;
  const loadOtherFailures = useEffectEvent(exchange.checkAgain);
  useEffect(() => {
    if (isIncomplete) loadOtherFailures();
  }, [isIncomplete]);
  return (
    <ImportDialog
      {...dialog}
      exchange={exchange}
      importableCount={preview?.summary.linhasValidas ?? 0}
      outcome={
        result && (
          <Stack spacing={2}>
            <ImportOutcomeAlert figures={toImportCounts(result)} />
            {result.summary.criadas > 0 && createdNote && <Alert severity="info">{createdNote}</Alert>}
            {/* lists the refused rows, so that the user can correct them */}
            {refused.length > 0 && (
              <SheetRowsTable label="Linhas com erro" rows={refused} columns={columns} />
            )}
            {exchange.checkFailure && (
              <Alert
                severity="error"
                action={<Button onClick={exchange.checkAgain}>Tentar novamente</Button>}
              >
                Não foi possível mostrar todas as linhas com erro.
              </Alert>
            )}
          </Stack>
        )
      }
    >
      {preview && (
        <>
          {preview.avisos.length > 0 && <Alert severity="warning">{preview.avisos.join(' ')}</Alert>}
          <ImportCountTiles
            tiles={[
              ['Linhas lidas', preview.summary.totalLinhas],
              ['Válidas', preview.summary.linhasValidas],
              ['Com erro', preview.summary.linhasComErro],
              ['Criar', preview.summary.criar],
              ['Atualizar', preview.summary.atualizar],
              ['Sem alteração', preview.summary.semAlteracao],
            ]}
          />
          <SheetRowsTable rows={sortMistakesFirst(preview.rows, isRefused)} columns={columns} />
        </>
      )}
    </ImportDialog>
  );
}
