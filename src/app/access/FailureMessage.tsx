import { Alert, type SxProps } from '@mui/material';
import { useIsServerStalled } from '../core/widgets/loading/useIsServerStalled';

interface FailureMessageProps {
  /** Empty while nothing has failed. */
  text: string;
  /** The next try is under way. */
  isWaiting?: boolean;
  sx?: SxProps;
}

const bringIntoView = (message: HTMLElement | null) => message?.scrollIntoView({ block: 'nearest' });

/**
 * What went wrong, above the controls of a page. The button that was pressed may lie far below it, and the
 * keyboard of a phone leaves room for little more.
 */
export function FailureMessage({ text, isWaiting = false, sx }: FailureMessageProps) {
  const isStalled = useIsServerStalled(isWaiting);
  const shown = isStalled ? 'O servidor ainda não respondeu.' : text;
  if (!shown) return null;
  return (
    <Alert key={shown} ref={bringIntoView} severity={isStalled ? 'info' : 'error'} sx={sx}>
      {shown}
    </Alert>
  );
}
