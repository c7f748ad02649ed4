/*
 * Renders headed texts as a list, in the order of the object's entries.
 */
import { Box, Typography } from '@mui/material';
import type { ReactNode } from 'react';

interface PolicyNotesProps {
  /** Texts by their headings. */
  notes: Record<string, ReactNode>;
  /** Numbers the notes, for steps in a fixed order. */
  isNumbered?: boolean;
}

export function PolicyNotes({ notes, isNumbered = false }: PolicyNotesProps) {
  // A numbered note has its heading on a line of its own, while a bulleted one continues after the
  // heading and a colon.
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
