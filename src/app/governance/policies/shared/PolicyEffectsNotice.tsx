import { Alert, Button, Collapse, Typography } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { PolicyNotes } from './PolicyNotes';

interface PolicyEffectsNoticeProps {
  summary: ReactNode;
  /** Text of the button that opens the details. */
  moreText: string;
  explanation: ReactNode;
  notes: Record<string, string>;
}

/** Explains when changes of a policy take effect, with further details on request. */
export function PolicyEffectsNotice({ summary, moreText, explanation, notes }: PolicyEffectsNoticeProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Alert severity="info" sx={{ mb: 2 }}>
      {summary}{' '}
      <Button size="small" color="inherit" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        {isOpen ? 'Ocultar detalhes' : moreText}
      </Button>
      <Collapse in={isOpen} unmountOnExit>
        <Typography variant="body2" sx={{ my: 1 }}>
          {explanation}
        </Typography>
        <PolicyNotes notes={notes} />
      </Collapse>
    </Alert>
  );
}
