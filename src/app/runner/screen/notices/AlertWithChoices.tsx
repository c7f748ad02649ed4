import { Alert, type AlertColor, Fade } from '@mui/material';
import { type ReactNode, useState } from 'react';

interface AlertWithChoicesProps {
  severity: AlertColor;
  /** Empty once the worker has chosen. */
  children: ReactNode;
}

/**
 * Alert with buttons that disappears when one is pressed. Fades out slowly, as a double tap would otherwise hit what
 * takes its place.
 */
export function AlertWithChoices({ severity, children }: AlertWithChoicesProps) {
  const [content, setContent] = useState(children);
  if (children && children !== content) setContent(children);
  if (!content) return null;
  const isOpen = Boolean(children);
  return (
    <Fade in={isOpen} appear={false} timeout={{ enter: 0, exit: 500 }} unmountOnExit>
      <Alert severity={severity} inert={!isOpen}>
        {content}
      </Alert>
    </Fade>
  );
}
