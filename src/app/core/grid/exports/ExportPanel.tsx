import FileDownloadIcon from '@mui/icons-material/FileDownload';
import { Box, Button, CircularProgress, Popover } from '@mui/material';
import { ActionButton } from '../../widgets/ActionButton';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';
import { DialogNotice } from '../../widgets/notices/DialogNotice';
import { ExportPdfButton } from './ExportPdfButton';
import type { useExportRun } from './useExportRun';
import { XlsxIcon } from './XlsxIcon';

interface ExportPanelProps {
  label?: string;
  disabled: boolean;
  exporting: Pick<ReturnType<typeof useExportRun>, 'anchor' | 'open' | 'close' | 'running'>;
  onSpreadsheet: () => void;
  onPdf: () => void;
  /** For exports that take long. */
  onCancel?: () => void;
  /** Whether somebody really wants that much. */
  question: { open: boolean; message: string; onCancel: () => void; onConfirm: () => void };
}

/** The button of a list that opens the ways to take its rows along. */
export function ExportPanel(props: ExportPanelProps) {
  const { label = 'Exportar dados', disabled, exporting, onSpreadsheet, onPdf, onCancel, question } = props;
  const { anchor, open, close, running } = exporting;
  return (
    <>
      <ActionButton
        label={label}
        aria-haspopup="dialog"
        // a long export can be looked after, and cancelled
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
          {/* below, where the second click of a double click doesn't meet it */}
          {onCancel && running && (
            <Button onClick={onCancel} sx={{ gridColumn: '1 / -1' }}>
              Cancelar
            </Button>
          )}
        </Box>
        {/* Over an open panel the frame's own place is hidden from screen readers. The panel finds its place as it
            opens, so there must be room for the words by then. */}
        <Box sx={{ width: 280 }}>
          <DialogNotice isActive={anchor !== null} />
        </Box>
      </Popover>
      <ConfirmDialog title="Gerar relatório com grande volume?" confirmColor="primary" {...question} />
    </>
  );
}
