import { Button, Stack, Typography } from '@mui/material';
import { useState } from 'react';
import { DOUBLE_CLICK } from '../../presses/secondClicks';

interface WaitNoticeProps {
  isWaiting: boolean;
  text: string;
  onStop: () => void;
}

/** Says what people are waiting for, and lets them go on without it. */
export function WaitNotice({ isWaiting, text, onStop }: WaitNoticeProps) {
  const [isPressed, setIsPressed] = useState(false);
  const isShown = isWaiting || isPressed;

  function stop() {
    onStop();
    // the second click of a double click would land on what takes its place
    setIsPressed(true);
    setTimeout(() => setIsPressed(false), DOUBLE_CLICK);
  }

  return (
    <Stack
      direction="row"
      spacing={1}
      role="status"
      // always there, or it isn't read out; while it is empty it leaves no gap
      sx={{ alignItems: 'center', ...(isShown ? { width: 1, mb: 1 } : { position: 'absolute' }) }}
    >
      {isShown && (
        <>
          <Typography variant="body2" sx={{ flex: 1 }}>
            {text}
          </Typography>
          <Button onClick={stop}>Não aguardar</Button>
        </>
      )}
    </Stack>
  );
}
