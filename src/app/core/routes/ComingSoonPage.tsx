import { Typography } from '@mui/material';

/** Stands at an address whose screen hasn't been built yet. */
export function ComingSoonPage() {
  return (
    <Typography component="h1" variant="h6" sx={{ py: 8, textAlign: 'center', color: 'text.secondary' }}>
      Esta tela ainda não está disponível.
    </Typography>
  );
}
