import { Typography } from '@mui/material';

/** The server's messages for a row of the sheet. Rows with mistakes aren't imported; hints don't prevent it. */
export function ImportRowMessages({ mistakes, hints }: { mistakes: string[]; hints: string[] }) {
  if (mistakes.length + hints.length === 0) return '—';
  return (
    <>
      {mistakes.length > 0 && (
        <Typography variant="body2" color="error">
          {mistakes.join(' | ')}
        </Typography>
      )}
      {hints.length > 0 && (
        <Typography variant="body2" color="textSecondary">
          {hints.join(' | ')}
        </Typography>
      )}
    </>
  );
}
