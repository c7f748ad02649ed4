import { Box } from '@mui/material';
import type { ReactNode } from 'react';
import { FRAME_HEIGHT } from '../layout/frameSizes';

/**
 * A list screen. On wide screens it fills the window, so that only its table scrolls; on
 * narrow ones the page scrolls too.
 */
export function GridPage({ children }: { children: ReactNode }) {
  return (
    <Box
      sx={{
        display: 'flex',
        flexDirection: 'column',
        maxHeight: { md: `max(480px, calc(100dvh - ${FRAME_HEIGHT}))` },
      }}
    >
      {children}
    </Box>
  );
}
