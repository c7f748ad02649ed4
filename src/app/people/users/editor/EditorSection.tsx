/*
 * Renders a titled block for a dialog: heading and explanatory text first, then whatever children
 * the caller passes.
 */
import { Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';

interface EditorSectionProps {
  title: string;
  text: string;
  children: ReactNode;
}

/** Part of a user's dialog outside the form, such as profiles or teams. */
export function EditorSection({ title, text, children }: EditorSectionProps) {
  // aria-labelledby and the heading must share this id. useId keeps it distinct when several
  // sections are mounted together, so none takes its name from another's heading.
  const headingId = useId();
  return (
    <Stack
      component="section"
      aria-labelledby={headingId}
      spacing={1.5}
      sx={{ '& > button': { alignSelf: 'start' } }}
    >
      <div>
        <Typography id={headingId} component="h3" variant="subtitle1" sx={{ fontWeight: 600 }}>
          {title}
        </Typography>
        <Typography variant="body2" color="textSecondary">
          {text}
        </Typography>
      </div>
      {children}
    </Stack>
  );
}
