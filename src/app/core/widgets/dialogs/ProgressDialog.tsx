import { CircularProgress, Dialog, DialogContent, Stack, Typography } from '@mui/material';
import { type ReactNode, useId, useState } from 'react';
import { ignorePressesOnOpening } from '../../presses/unseenContent';
import { useRestoreFocusAfterDialog } from '../focus/restoreFocus';
import { useIsServerStalled } from '../loading/useIsServerStalled';
import { WaitNotice } from '../loading/WaitNotice';
import { SERVER_STALLED_TEXT } from '../notices/notice';

interface ProgressDialogProps {
  /** What is being done. The dialog is open while this is set. */
  text: string | undefined;
  /** A button to continue before the work has ended. */
  action?: ReactNode;
  /** Called if the user no longer waits for the server's response. */
  onStopWaiting?: () => void;
}

/**
 * Blocks the page until the work has ended. The dialog then closes by itself, so messages about the result must appear
 * on the page.
 */
export function ProgressDialog({ text, action, onStopWaiting }: ProgressDialogProps) {
  const isOpen = Boolean(text);
  useRestoreFocusAfterDialog(isOpen);
  const headingId = useId();
  const isStalled = useIsServerStalled(isOpen);
  // keeps the text while the dialog fades out
  const [heading, setHeading] = useState(text);
  if (text && text !== heading) setHeading(text);
  return (
    <Dialog ref={ignorePressesOnOpening} open={isOpen} aria-labelledby={headingId} fullWidth maxWidth="xs">
      <DialogContent>
        <Stack spacing={2} sx={{ alignItems: 'center', textAlign: 'center', py: 2 }}>
          <CircularProgress size={56} aria-hidden />
          <Typography id={headingId} component="h2" variant="h6">
            {heading}
          </Typography>
          <Typography color="textSecondary">Por favor, aguarde...</Typography>
          {action}
          {onStopWaiting && (
            <WaitNotice isWaiting={isStalled} text={SERVER_STALLED_TEXT} onStop={onStopWaiting} />
          )}
        </Stack>
      </DialogContent>
    </Dialog>
  );
}
