import { Box } from '@mui/material';
import type { ReactNode } from 'react';

interface AnswerValueBoxProps {
  /** Greyed out, for a question without an answer. */
  muted?: boolean;
  children: ReactNode;
}

/** Looks like the text field in which the answer was typed. */
export function AnswerValueBox({ muted = false, children }: AnswerValueBoxProps) {
  return (
    <Box
      sx={{
        px: 1.5,
        py: 1,
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
        whiteSpace: 'pre-wrap',
        overflowWrap: 'anywhere',
        ...(muted && { bgcolor: 'grey.100', color: 'text.secondary', fontStyle: 'italic' }),
      }}
    >
      {children}
    </Box>
  );
}
