/*
 * Lets the user pick a spreadsheet, shows its name and size, and starts the import. The file, its
 * preview and the progress belong to `exchange`; the only state kept here is whether the
 * confirmation question is open. A picked file goes to `choose`, which leads to a new preview, and
 * the import button then calls `confirm`, directly or after the question.
 */
import { Button, Stack, Tooltip, Typography } from '@mui/material';
import { useRef, useState } from 'react';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';
import { FileChooser } from '../../widgets/forms/fields/FileChooser';
import { ACCEPTED_SPREADSHEETS, formatImportFileSize } from './importFile';
import type { SpreadsheetImport } from './useSpreadsheetImport';

interface ImportFileBarProps {
  exchange: SpreadsheetImport<unknown, unknown>;
  importableCount: number;
  nothingImportable?: string;
  question?: string;
}

/** File selection and import button. The button is only enabled if the file was validated with the current options. */
export function ImportFileBar(props: ImportFileBarProps) {
  const { exchange, importableCount, nothingImportable = '', question } = props;
  // After a change of options, `preview` still holds the old rows, so the import button depends on
  // `isPreviewCurrent` instead.
  const { file, choose, isChecking, isImporting, isPreviewCurrent, confirm } = exchange;
  const input = useRef<HTMLInputElement>(null);
  const [isAsking, setIsAsking] = useState(false);
  const busy = isChecking || isImporting;
  const emptyHint = importableCount === 0 ? nothingImportable : '';
  // Without a preview, the hint asks for a valid file. With one, it explains only why nothing can
  // be imported: a count of 0 gives `nothingImportable`, a count of 12 gives an empty title, for
  // which no tooltip appears.
  const hint = exchange.preview ? emptyHint : 'Selecione uma planilha válida antes de confirmar.';

  return (
    <Stack
      direction={{ xs: 'column', sm: 'row' }}
      useFlexGap
      spacing={2}
      sx={{ alignItems: { sm: 'center' } }}
    >
      <FileChooser
        ref={input}
        aria-label="Planilha"
        accept={ACCEPTED_SPREADSHEETS}
        onPick={([chosen]) => chosen && choose(chosen)}
      />
      <Button variant="outlined" disabled={busy} onClick={() => input.current?.click()}>
        {isChecking ? 'Validando...' : 'Selecionar planilha'}
      </Button>
      <div style={{ flex: 1, minWidth: 0 }}>
        <Typography sx={{ overflowWrap: 'anywhere' }}>
          {file?.name ?? 'Nenhum arquivo selecionado'}
        </Typography>
        {file && (
          <Typography variant="body2" color="textSecondary">
            {formatImportFileSize(file.size)} · formato .xlsx
          </Typography>
        )}
      </div>
      <Tooltip title={hint}>
        <span>
          <Button
            variant="contained"
            color="success"
            disabled={busy || !isPreviewCurrent || importableCount === 0}
            onClick={() => (question ? setIsAsking(true) : confirm())}
            sx={{ width: { xs: '100%', sm: 'auto' } }}
          >
            {isImporting ? 'Importando...' : 'Confirmar importação'}
          </Button>
        </span>
      </Tooltip>
      <ConfirmDialog
        open={isAsking}
        title="Confirmar importação?"
        message={question}
        onCancel={() => setIsAsking(false)}
        onConfirm={() => {
          // The question closes at once, as `confirm` goes on until the import has ended and
          // reports through `exchange`.
          setIsAsking(false);
          confirm();
        }}
      />
    </Stack>
  );
}
