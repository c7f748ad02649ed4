/*
 * Renders a titled block for the user's dialog: heading and explanatory text first, then whatever
 * children the caller passes.
 */
import { Stack, Typography } from '@mui/material';
import { type ReactNode, useId } from 'react';

interface UserEditorSectionProps {
  title: string;
  text: string;
  children: ReactNode;
}

/** Part of a user's dialog outside the form, such as profiles or teams. */
export function UserEditorSection({ title, text, children }: UserEditorSectionProps) {
  // Ties the section to its heading through aria-labelledby. A fixed id would clash as soon as two
  // sections were mounted in the same dialog.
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
