import { Button, Stack, Typography } from '@mui/material';

interface WaitNoticeProps {
  isWaiting: boolean;
  text: string;
  onStop: () => void;
}

/** Says what people are waiting for, and lets them go on without it. */
export function WaitNotice({ isWaiting, text, onStop }: WaitNoticeProps) {
  return (
    <Stack direction="row" spacing={1} role="status" sx={{ alignItems: 'center', mb: isWaiting ? 1 : 0 }}>
      {isWaiting && (
        <>
          <Typography variant="body2" sx={{ flex: 1 }}>
            {text}
          </Typography>
          <Button onClick={onStop}>Não aguardar</Button>
        </>
      )}
    </Stack>
  );
}
