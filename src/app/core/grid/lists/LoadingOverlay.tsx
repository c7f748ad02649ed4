import { Box } from '@mui/material';
import { BrandedLoader } from '../../widgets/loading/BrandedLoader';

interface LoadingOverlayProps {
  isWaiting: boolean;
  /** In pixels: how much it leaves free. */
  top?: number;
}

/** Lies over rows that are no longer what was asked for. It comes late, so that quick responses don't flash. */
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

/** A page of cards is longer than the window. */
const IN_SIGHT = { position: 'sticky', top: '45dvh' };
