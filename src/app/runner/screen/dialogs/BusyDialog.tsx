import { Button, CircularProgress, Dialog, DialogContent, Stack, Typography } from '@mui/material';
import { useRunner, useRunnerState } from '../runnerContext';

/** Nothing can be changed while the execution is being finished. */
export function BusyDialog() {
  const { finishing } = useRunner().runner;
  const busy = useRunnerState((state) => state.busy);
  return (
    <Dialog open={busy !== null} aria-labelledby="runner-busy" fullWidth maxWidth="xs">
      <DialogContent>
        <Stack spacing={2} sx={{ alignItems: 'center', textAlign: 'center', py: 2 }}>
          <CircularProgress size={56} aria-hidden />
          <Typography id="runner-busy" component="h2" variant="h6">
            {busy?.text}
          </Typography>
          <Typography color="textSecondary">Por favor, aguarde...</Typography>
          {busy?.canContinue && (
            <Button variant="outlined" onClick={() => finishing.continueFilling()}>
              Continuar preenchendo
            </Button>
          )}
        </Stack>
      </DialogContent>
    </Dialog>
  );
}
