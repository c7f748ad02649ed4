import { Box } from '@mui/material';
import { BrandedLoader } from '../../widgets/loading/BrandedLoader';

interface LoadingOverlayProps {
  isWaiting: boolean;
  /** Height in pixels that stays uncovered at the top. */
  top?: number;
}

/** Covers outdated rows while new ones load. Appears after a delay, so that it doesn't flash on quick responses. */
export function LoadingOverlay({ isWaiting, top = 0 }: LoadingOverlayProps) {
  return (
    isWaiting && (
      <Box sx={OVERLAY} style={{ top }}>
        <Box sx={IN_SIGHT}>
          <BrandedLoader size={40} />
        </Box>
      </Box>
    )
  );
}

const OVERLAY = {
  position: 'absolute',
  inset: 0,
  zIndex: 5,
  display: 'flex',
  justifyContent: 'center',
  alignItems: 'flex-start',
  bgcolor: 'rgb(255 255 255 / 0.6)',
  animation: 'waiting-veil 100ms 150ms both',
  '@keyframes waiting-veil': { from: { opacity: 0 } },
};

/** Keeps the spinner in view, as a page of cards is longer than the window. */
const IN_SIGHT = { position: 'sticky', top: '45dvh' };
