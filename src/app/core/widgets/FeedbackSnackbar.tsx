import { Alert, type AlertColor, Snackbar } from '@mui/material';
import { useState } from 'react';

export interface Feedback {
  severity: AlertColor;
  text: string;
}

interface FeedbackSnackbarProps {
  /** A new object starts the time anew, even with the same words. */
  message: Feedback | null;
  onClose: () => void;
  /** How long the message stays, in milliseconds. */
  duration?: number;
}

/** Tells how something ended, one message at a time. */
export function FeedbackSnackbar({ message, onClose, duration = 5000 }: FeedbackSnackbarProps) {
  // the last message keeps its words while it fades out
  const [shown, setShown] = useState({ message, turn: 0 });
  if (message && message !== shown.message) setShown({ message, turn: shown.turn + 1 });

  return (
    <Snackbar
      key={shown.turn}
      open={message !== null}
      autoHideDuration={duration}
      onClose={(_event, reason) => {
        if (reason !== 'clickaway') onClose();
      }}
      anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
    >
      <Alert
        severity={shown.message?.severity}
        variant="filled"
        closeText="Fechar"
        onClose={onClose}
        sx={{ maxWidth: 560 }}
      >
        {shown.message?.text}
      </Alert>
    </Snackbar>
  );
}
