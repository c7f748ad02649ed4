import { Alert, Button, CircularProgress, DialogActions, DialogContent, DialogTitle } from '@mui/material';
import type { ReactNode } from 'react';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';

interface ConfirmCreationDialogProps {
  open: boolean;
  title: string;
  /** Summary of what will be created. */
  children: ReactNode;
  canCreate: boolean;
  isCreating: boolean;
  onCreate: () => void;
  onClose: () => void;
}

/** Asks for confirmation before executions are created. If the request fails, the dialog stays open for a retry. */
export function ConfirmCreationDialog(props: ConfirmCreationDialogProps) {
  const { open, title, children, canCreate, isCreating, onCreate, onClose } = props;
  // a chosen person or form was deactivated while the dialog was open
  const isOutdated = open && !canCreate && !isCreating;
  return (
    <BaseDialog open={open} busy={isCreating} onClose={onClose} fullWidth maxWidth="sm">
      <DialogTitle>{title}</DialogTitle>
      <DialogContent>
        {isOutdated ? (
          <Alert severity="warning">
            Parte do que foi escolhido não está mais disponível. Volte e revise.
          </Alert>
        ) : (
          children
        )}
      </DialogContent>
      <DialogActions>
        <Button autoFocus disabled={isCreating} onClick={onClose}>
          Voltar e revisar
        </Button>
        <Button
          variant="contained"
          disabled={!canCreate || isCreating}
          startIcon={isCreating && <CircularProgress size={16} />}
          // the button can still be clicked while the dialog fades out
          onClick={() => open && onCreate()}
        >
          {isCreating ? 'Criando...' : 'Confirmar criação'}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
