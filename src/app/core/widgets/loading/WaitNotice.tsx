import { Button, Stack, Typography } from '@mui/material';
import { useState } from 'react';
import { DOUBLE_CLICK_MS } from '../../presses/secondClicks';

interface WaitNoticeProps {
  isWaiting: boolean;
  text: string;
  onStop: () => void;
}

/** Tells the user what they are waiting for, with a button to continue without it. */
export function WaitNotice({ isWaiting, text, onStop }: WaitNoticeProps) {
  const [isPressed, setIsPressed] = useState(false);
  const isShown = isWaiting || isPressed;

  function stop() {
    onStop();
    // keeps the button for a moment: otherwise the second click of a double click would hit what takes its place
    setIsPressed(true);
    setTimeout(() => setIsPressed(false), DOUBLE_CLICK_MS);
  }

  return (
    <Stack
      direction="row"
      spacing={1}
      role="status"
      // always rendered, or screen readers wouldn't announce its text; while empty, it takes up no space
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
