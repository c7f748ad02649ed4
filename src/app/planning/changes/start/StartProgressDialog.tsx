import { CircularProgress, Dialog, DialogContent, DialogTitle, Stack, Typography } from '@mui/material';
import type { ExecutionStart } from './useExecutionStart';

/**
 * Nothing else can be done while an execution is started: the way leads on to filling it. This isn't a `BaseDialog`,
 * as that would take a failure's message along when it closes.
 */
export function StartProgressDialog({ start }: { start: ExecutionStart | null }) {
  const progress = start?.progress ?? '';
  return (
    <Dialog open={progress !== ''} aria-label={progress}>
      <DialogTitle>{progress}</DialogTitle>
      <DialogContent>
        <Stack direction="row" spacing={2} sx={{ alignItems: 'center' }}>
          <CircularProgress size={28} />
          <Typography>Por favor, aguarde...</Typography>
        </Stack>
      </DialogContent>
    </Dialog>
  );
}
