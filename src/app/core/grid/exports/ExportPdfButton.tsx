/*
 * Renders the icon button for PDF exports, with a spinner in place of the icon while `busy`.
 */
import PictureAsPdfIcon from '@mui/icons-material/PictureAsPdf';
import { CircularProgress } from '@mui/material';
import { ActionButton } from '../../widgets/ActionButton';

interface ExportPdfButtonProps {
  busy?: boolean;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * `busy` disables the button by itself, so a second click can't call `onClick` while the spinner
 * shows.
 */
export function ExportPdfButton({ busy = false, disabled = false, onClick }: ExportPdfButtonProps) {
  return (
    <ActionButton
      label="Exportar PDF"
      color="error"
      disabled={disabled || busy}
      onClick={onClick}
      sx={{ width: 40, height: 40, border: 1, borderColor: 'currentColor' }}
    >
      {busy ? <CircularProgress size={19} color="inherit" /> : <PictureAsPdfIcon />}
    </ActionButton>
  );
}
