/*
 * Renders one changed value as a bold label with the old value, an arrow and the new value; React
 * leaves the place of a null blank.
 */
import { Typography } from '@mui/material';

interface ChangeLineProps {
  label: string;
  before: string | null;
  after: string | null;
}

export function ChangeLine({ label, before, after }: ChangeLineProps) {
  return (
    <Typography variant="body2">
      <b>{label}:</b> {before} → {after}
    </Typography>
  );
}
