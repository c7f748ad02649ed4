import { Alert, Button, CircularProgress, DialogActions, DialogContent, DialogTitle } from '@mui/material';
import type { ReactNode } from 'react';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';

interface ConfirmCreationDialogProps {
  open: boolean;
  title: string;
  /** What will be created. */
  children: ReactNode;
  canCreate: boolean;
  isCreating: boolean;
  onCreate: () => void;
  onClose: () => void;
}

/** The last look before executions are created. It stays until they are, so that a failure can be tried again here. */
export function ConfirmCreationDialog(props: ConfirmCreationDialogProps) {
  const { open, title, children, canCreate, isCreating, onCreate, onClose } = props;
  // somebody has left meanwhile, or a form is no longer in use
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
          // it can still be clicked while it fades out
          onClick={() => open && onCreate()}
        >
          {isCreating ? 'Criando...' : 'Confirmar criação'}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
