import { Alert, Button, Collapse, Typography } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { Notes } from './Notes';

interface EffectsNoticeProps {
  summary: ReactNode;
  /** Of the button that opens the details. */
  moreText: string;
  explanation: ReactNode;
  notes: Record<string, string>;
}

/** From when on a changed policy counts: in short, and at length for whoever asks. */
export function EffectsNotice({ summary, moreText, explanation, notes }: EffectsNoticeProps) {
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
        <Notes notes={notes} />
      </Collapse>
    </Alert>
  );
}
