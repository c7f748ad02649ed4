import { Box } from '@mui/material';
import type { ReactNode } from 'react';

/** The app bar and the frame's padding above and below the screen. */
const FRAME_HEIGHT = 112;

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
        maxHeight: { md: `max(480px, calc(100dvh - ${FRAME_HEIGHT}px))` },
      }}
    >
      {children}
    </Box>
  );
}
