/*
 * Draws a ring that spins around a still image, with an optional text below. The ring and the
 * image are separate layers in a square of `size` pixels, so the rotation doesn't turn the image.
 * The ring's coordinates refer to its view box of 100 by 100 and scale with `size`, while the
 * image is sized and centred by calculation.
 */
import { Box, Typography } from '@mui/material';

export interface BrandedLoaderProps {
  /** Width and height in pixels. */
  size?: number;
  /**
   * Without it, or if it is empty, nothing is rendered below the ring.
   */
  message?: string;
}

export function BrandedLoader({ size = 40, message }: BrandedLoaderProps) {
  // Rounded to whole pixels: a `size` of 40 gives 17.6, so 18, and the image starts (40 - 18) / 2
  // = 11 pixels from the top and left.
  const pinSize = Math.round(0.44 * size);
  return (
    <Box role="status" sx={{ display: 'inline-flex', flexDirection: 'column', alignItems: 'center', gap: 1 }}>
      <Box sx={{ position: 'relative', width: size, height: size }}>
        <Box
          component="svg"
          viewBox="0 0 100 100"
          aria-hidden
          data-tovalin-loader-layer="spinner"
          sx={{
            position: 'absolute',
            inset: 0,
            overflow: 'visible',
            animation: 'tovalin-loader-turn 0.95s linear infinite',
            '@keyframes tovalin-loader-turn': { to: { transform: 'rotate(360deg)' } },
          }}
        >
          <circle
            cx="50"
            cy="50"
            r="42"
            fill="none"
            stroke="#CBD5E1"
            strokeWidth="3"
            strokeDasharray="14 7 4 7"
          />
          <path
            d="M50 8A42 42 0 0 1 91 41"
            fill="none"
            stroke="#16A34A"
            strokeWidth="4"
            strokeLinecap="round"
          />
          <Box
            component="circle"
            cx="91"
            cy="41"
            r="6"
            fill="#16A34A"
            sx={{ filter: 'drop-shadow(0 0 4px #16A34A)' }}
          />
        </Box>
        <Box
          component="img"
          src="/brand/tovalin-pin.png"
          alt="Carregando..."
          data-tovalin-loader-layer="pin"
          sx={{
            position: 'absolute',
            top: (size - pinSize) / 2,
            left: (size - pinSize) / 2,
            width: pinSize,
            height: pinSize,
            objectFit: 'contain',
          }}
        />
      </Box>
      {message && (
        <Typography variant="body2" color="textSecondary">
          {message}
        </Typography>
      )}
    </Box>
  );
}
