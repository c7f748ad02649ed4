import { Alert, type SxProps } from '@mui/material';
import { useIsServerStalled } from '../core/widgets/loading/useIsServerStalled';

interface FailureMessageProps {
  /** Empty while nothing has failed. */
  text: string;
  /** Whether a request is in flight. */
  isWaiting?: boolean;
  sx?: SxProps;
}

const scrollMessageIntoView = (message: HTMLElement | null) => message?.scrollIntoView({ block: 'nearest' });

/**
 * Error message that scrolls into view: the pressed button may lie far below it, and a phone's keyboard covers half of
 * the page.
 */
export function FailureMessage({ text, isWaiting = false, sx }: FailureMessageProps) {
  const isStalled = useIsServerStalled(isWaiting);
  const shown = isStalled ? 'O servidor ainda não respondeu.' : text;
  if (!shown) return null;
  return (
    <Alert key={shown} ref={scrollMessageIntoView} severity={isStalled ? 'info' : 'error'} sx={sx}>
      {shown}
    </Alert>
  );
}
