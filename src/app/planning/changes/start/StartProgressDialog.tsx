import { CircularProgress, DialogContent, DialogTitle, Stack, Typography } from '@mui/material';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import type { ExecutionStart } from './useExecutionStart';

/** Nothing else can be done while an execution is started: the way leads on to filling it. */
export function StartProgressDialog({ start }: { start: ExecutionStart | null }) {
  const progress = start?.progress ?? '';
  return (
    <BaseDialog open={progress !== ''} busy onClose={() => {}} aria-label={progress}>
      <DialogTitle>{progress}</DialogTitle>
      <DialogContent>
        <Stack direction="row" spacing={2} sx={{ alignItems: 'center' }}>
          <CircularProgress size={28} />
          <Typography>Por favor, aguarde...</Typography>
        </Stack>
      </DialogContent>
    </BaseDialog>
  );
}
