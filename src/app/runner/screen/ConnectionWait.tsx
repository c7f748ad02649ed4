import { Button, Stack, Typography } from '@mui/material';
import { useRunner } from './runnerContext';

/** Says that something waits for the connection, and lets the worker go on without it. */
export function ConnectionWait({ isWaiting, text }: { isWaiting: boolean; text: string }) {
  const { acting } = useRunner().runner;
  return (
    <Stack direction="row" spacing={1} role="status" sx={{ alignItems: 'center', mb: isWaiting ? 1 : 0 }}>
      {isWaiting && (
        <>
          <Typography variant="body2" sx={{ flex: 1 }}>
            {text}
          </Typography>
          <Button onClick={() => acting.stopWaiting()}>Não aguardar</Button>
        </>
      )}
    </Stack>
  );
}
