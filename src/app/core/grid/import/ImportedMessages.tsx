import { Typography } from '@mui/material';

/** What the server says of a row: mistakes keep it out, hints don't. */
export function ImportedMessages({ mistakes, hints }: { mistakes: string[]; hints: string[] }) {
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
