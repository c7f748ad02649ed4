import { Box } from '@mui/material';
import type { ReactNode } from 'react';

/** One of two pictures that are compared: both have the same size and the same dark ground. */
export function ComparisonFrame({ children }: { children: ReactNode }) {
  return (
    <Box
      sx={{
        position: 'relative',
        display: 'grid',
        placeItems: 'center',
        height: { xs: 300, sm: 400, md: 500 },
        borderRadius: 1,
        overflow: 'hidden',
        bgcolor: '#111',
        color: 'common.white',
      }}
    >
      {children}
    </Box>
  );
}
