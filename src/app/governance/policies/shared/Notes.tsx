import { Box, Typography } from '@mui/material';
import type { ReactNode } from 'react';

interface NotesProps {
  /** Each with the words that head it. */
  notes: Record<string, ReactNode>;
  /** They tell of steps that follow each other, each below its heading. */
  isNumbered?: boolean;
}

export function Notes({ notes, isNumbered = false }: NotesProps) {
  return (
    <Box component={isNumbered ? 'ol' : 'ul'} sx={{ m: 0, pl: 2.5, '& > li + li': { mt: 0.5 } }}>
      {Object.entries(notes).map(([heading, text]) => (
        <Typography key={heading} component="li" variant="body2">
          {isNumbered ? <Box sx={{ fontWeight: 700 }}>{heading}</Box> : <strong>{heading}: </strong>}
          {text}
        </Typography>
      ))}
    </Box>
  );
}
