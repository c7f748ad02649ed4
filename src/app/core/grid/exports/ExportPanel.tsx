import FileDownloadIcon from '@mui/icons-material/FileDownload';
import { Box, Button, CircularProgress, Popover } from '@mui/material';
import { ActionButton } from '../../widgets/ActionButton';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';
import { DialogNotice } from '../../widgets/notices/DialogNotice';
import { ExportPdfButton } from './ExportPdfButton';
import type { useExportPanelState } from './useExportPanelState';
import { XlsxIcon } from './XlsxIcon';

interface ExportPanelProps {
  label?: string;
  disabled: boolean;
  exporting: Pick<ReturnType<typeof useExportPanelState>, 'anchor' | 'open' | 'close' | 'running'>;
  onSpreadsheet: () => void;
  onPdf: () => void;
  /** Cancels the export. Only for exports that take long. */
  onCancel?: () => void;
  /** Confirmation before a very large report. */
  question: { open: boolean; message: string; onCancel: () => void; onConfirm: () => void };
}

/** Button of a list that opens the export options. */
export function ExportPanel(props: ExportPanelProps) {
  const { label = 'Exportar dados', disabled, exporting, onSpreadsheet, onPdf, onCancel, question } = props;
  const { anchor, open, close, running } = exporting;
  return (
    <>
      <ActionButton
        label={label}
        aria-haspopup="dialog"
        // with `onCancel`, the panel can be opened during an export, to cancel it
        disabled={disabled || (running !== null && !onCancel)}
        onClick={(event) => open(event.currentTarget)}
      >
        <FileDownloadIcon />
      </ActionButton>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={close}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
        transformOrigin={{ vertical: 'top', horizontal: 'center' }}
        slotProps={{ paper: { role: 'dialog', 'aria-label': label } }}
      >
        <Box
          sx={{ display: 'grid', gridTemplateColumns: 'auto auto', justifyContent: 'center', gap: 1, p: 1 }}
        >
          <ActionButton label="Exportar Excel" disabled={running !== null} onClick={onSpreadsheet}>
            {running === 'spreadsheet' ? <CircularProgress size={24} /> : <XlsxIcon />}
          </ActionButton>
          <ExportPdfButton busy={running === 'pdf'} disabled={running !== null} onClick={onPdf} />
          {/* below the other buttons, so that a double click on them doesn't cancel the export */}
          {onCancel && running && (
            <Button onClick={onCancel} sx={{ gridColumn: '1 / -1' }}>
              Cancelar
            </Button>
          )}
        </Box>
        {/* screen readers can't reach messages behind the panel; the fixed width keeps a message from moving it */}
        <Box sx={{ width: 280 }}>
          <DialogNotice isActive={anchor !== null} />
        </Box>
      </Popover>
      <ConfirmDialog title="Gerar relatório com grande volume?" confirmColor="primary" {...question} />
    </>
  );
}
