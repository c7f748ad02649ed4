import { Alert, type AlertColor, Fade } from '@mui/material';
import { type ReactNode, useState } from 'react';

interface ChoiceAlertProps {
  severity: AlertColor;
  /** Nothing once the worker has chosen. */
  children: ReactNode;
}

/**
 * For a notice with buttons that goes when one is pressed. It goes slowly: the second tap of a fast finger would press
 * what takes its place.
 */
export function ChoiceAlert({ severity, children }: ChoiceAlertProps) {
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
