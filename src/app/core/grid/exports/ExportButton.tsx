import FileDownloadIcon from '@mui/icons-material/FileDownload';
import { Button, CircularProgress, Popover, Stack } from '@mui/material';
import { useState } from 'react';
import { ActionButton } from '../../widgets/ActionButton';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';
import { ExportPdfButton } from './ExportPdfButton';
import type { GridExportSource } from './gridExport';
import { useGridExport } from './useGridExport';
import { XlsxIcon } from './XlsxIcon';

interface ExportButtonProps<Row> {
  source: GridExportSource<Row>;
  label?: string;
  /** For exports that take long. */
  isCancellable?: boolean;
}

/** Opens the ways to take a grid's rows along. */
export function ExportButton<Row>(props: ExportButtonProps<Row>) {
  const { source, label = 'Exportar dados', isCancellable = false } = props;
  const { columns, recordCount } = source;
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const closePanel = () => setAnchor(null);
  const exporting = useGridExport(source, closePanel);

  return (
    <>
      <ActionButton
        label={label}
        aria-haspopup="dialog"
        disabled={columns.length === 0 || recordCount === undefined}
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        <FileDownloadIcon />
      </ActionButton>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={closePanel}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
        transformOrigin={{ vertical: 'top', horizontal: 'center' }}
        slotProps={{ paper: { role: 'dialog', 'aria-label': label } }}
      >
        <Stack direction="row" spacing={1} sx={{ p: 1 }}>
          <ActionButton
            label="Exportar Excel"
            disabled={exporting.running !== null}
            onClick={exporting.saveSpreadsheet}
          >
            {exporting.running === 'spreadsheet' ? <CircularProgress size={24} /> : <XlsxIcon />}
          </ActionButton>
          <ExportPdfButton
            busy={exporting.running === 'pdf'}
            disabled={exporting.running !== null}
            onClick={exporting.requestPdf}
          />
          {isCancellable && exporting.running && <Button onClick={exporting.cancel}>Cancelar</Button>}
        </Stack>
      </Popover>
      <ConfirmDialog
        open={exporting.asksForLargeReport}
        title="Gerar relatório com grande volume?"
        message={`O relatório contém ${recordCount} registros e pode levar alguns instantes para ser gerado. Deseja continuar?`}
        onCancel={exporting.declineLargeReport}
        onConfirm={exporting.confirmLargeReport}
      />
    </>
  );
}
