import CloseIcon from '@mui/icons-material/Close';
import { Box, DialogTitle } from '@mui/material';
import type { ReactNode } from 'react';
import { ActionButton } from '../ActionButton';

interface DialogTitleWithCloseProps {
  children: ReactNode;
  /** If omitted, the title has no close button. */
  onClose?: () => void;
  disabled?: boolean;
}

export function DialogTitleWithClose({ children, onClose, disabled = false }: DialogTitleWithCloseProps) {
  return (
    <>
      <DialogTitle sx={{ pr: 7, pb: 0, overflowWrap: 'anywhere' }}>{children}</DialogTitle>
      {/* outside of the title, so that the dialog's accessible name is the title alone */}
      {onClose && (
        <Box sx={{ position: 'absolute', top: { xs: 10, sm: 12 }, right: 12 }}>
          <ActionButton label="Fechar" onClick={onClose} disabled={disabled}>
            <CloseIcon />
          </ActionButton>
        </Box>
      )}
    </>
  );
}
