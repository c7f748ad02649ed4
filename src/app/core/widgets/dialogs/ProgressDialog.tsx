import { CircularProgress, Dialog, DialogContent, Stack, Typography } from '@mui/material';
import { type ReactNode, useId, useState } from 'react';
import { useFocusAfterDialog } from '../focus/focusPlace';
import { useIsServerStalled } from '../loading/useIsServerStalled';
import { WaitNotice } from '../loading/WaitNotice';
import { STILL_SILENT } from '../notices/notice';

interface ProgressDialogProps {
  /** What is being done; nothing while no work is under way. */
  text: string | undefined;
  /** A way on before the work has ended. */
  action?: ReactNode;
  /** For those who go on before the server has responded to what was sent. */
  onStopWaiting?: () => void;
}

/**
 * Nothing else can be done until the work has ended. As the dialog then closes by itself, what there is to say about
 * the outcome appears on the page.
 */
export function ProgressDialog({ text, action, onStopWaiting }: ProgressDialogProps) {
  const isOpen = Boolean(text);
  useFocusAfterDialog(isOpen);
  const headingId = useId();
  const isStalled = useIsServerStalled(isOpen);
  // the words stay until the dialog has faded out
  const [heading, setHeading] = useState(text);
  if (text && text !== heading) setHeading(text);
  return (
    <Dialog open={isOpen} aria-labelledby={headingId} fullWidth maxWidth="xs">
      <DialogContent>
        <Stack spacing={2} sx={{ alignItems: 'center', textAlign: 'center', py: 2 }}>
          <CircularProgress size={56} aria-hidden />
          <Typography id={headingId} component="h2" variant="h6">
            {heading}
          </Typography>
          <Typography color="textSecondary">Por favor, aguarde...</Typography>
          {action}
          {onStopWaiting && <WaitNotice isWaiting={isStalled} text={STILL_SILENT} onStop={onStopWaiting} />}
        </Stack>
      </DialogContent>
    </Dialog>
  );
}
