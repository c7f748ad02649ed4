/*
 * Renders a second-level heading, one level above the panel titles.
 */
import { Typography } from '@mui/material';

export function SectionTitle({ children }: { children: string }) {
  return (
    <Typography component="h2" variant="h6" sx={{ mt: 1 }}>
      {children}
    </Typography>
  );
}
