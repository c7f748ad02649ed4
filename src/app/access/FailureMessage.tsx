import { Alert, type SxProps } from '@mui/material';

interface FailureMessageProps {
  /** Empty while nothing has failed. */
  text: string;
  sx?: SxProps;
}

const bringIntoView = (message: HTMLElement | null) => message?.scrollIntoView({ block: 'nearest' });

/**
 * What went wrong, above the controls of a page. The button that was pressed may lie far below it, and the
 * keyboard of a phone leaves room for little more.
 */
export function FailureMessage({ text, sx }: FailureMessageProps) {
  if (!text) return null;
  return (
    <Alert key={text} ref={bringIntoView} severity="error" sx={sx}>
      {text}
    </Alert>
  );
}
