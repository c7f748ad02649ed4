import { Box } from '@mui/material';
import type { ReactNode } from 'react';

/** Frame for one of two compared pictures: gives both the same size and dark background. */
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
