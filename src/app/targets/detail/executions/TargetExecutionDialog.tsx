import { Button, DialogActions, DialogContent, useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { ComingSoonPage } from '../../../core/routes/ComingSoonPage';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';

interface TargetExecutionDialogProps {
  executionId: string | null;
  onClose: () => void;
}

/** The result of an execution, over the page of its target. */
export function TargetExecutionDialog({ executionId, onClose }: TargetExecutionDialogProps) {
  const isPhone = useMediaQuery<Theme>((theme) => theme.breakpoints.down('sm'));
  return (
    <BaseDialog
      open={executionId !== null}
      onClose={onClose}
      fullWidth
      maxWidth="lg"
      fullScreen={isPhone}
      aria-label="Resultado"
    >
      <DialogContent>
        <ComingSoonPage />
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Fechar</Button>
      </DialogActions>
    </BaseDialog>
  );
}
