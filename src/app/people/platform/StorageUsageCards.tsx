/*
 * Shows the storage totals as cards, built from a table that maps fields of the totals to labels.
 * The query runs in the parent, which passes its result. The cards keep their place in every
 * state, with a spinner, a size or a dash as the figure.
 */
import { Alert, Box, Card, CircularProgress, Typography } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import type { StorageUsage } from '../../../client/records/people/platform';
import { formatByteSize } from './portals/byteSize';

/**
 * The keys must be fields of the totals, as they are used to read them. Their order is the order
 * of the cards.
 */
const FIGURES = {
  total_bytes: 'Armazenamento total utilizado',
  media_bytes: 'Mídias / evidências',
  attachment_bytes: 'Arquivos anexados',
};

/** Storage used by all Portals together. */
export function StorageUsageCards({ usage }: { usage: UseQueryResult<StorageUsage> }) {
  // The alert and the figures can appear together: when a later request fails, TanStack Query
  // keeps the data it already had.
  return (
    <>
      {usage.isError && <Alert severity="error">Não foi possível consultar o armazenamento agora.</Alert>}
      <Box sx={{ display: 'grid', gap: 2, gridTemplateColumns: { sm: 'repeat(3, minmax(0, 1fr))' } }}>
        {Object.entries(FIGURES).map(([name, label]) => (
          <Card key={name} variant="outlined" sx={{ p: 2 }}>
            <Typography variant="body2" color="textSecondary">
              {label}
            </Typography>
            <Typography component="p" variant="h5" sx={{ fontWeight: 700 }}>
              {usage.isPending ? (
                <CircularProgress size={24} aria-label={`Carregando: ${label}`} />
              ) : usage.data ? (
                formatByteSize(usage.data.totals[name as keyof typeof FIGURES])
              ) : (
                '—'
              )}
            </Typography>
          </Card>
        ))}
      </Box>
    </>
  );
}
