/*
 * Provides the frame and the logo for the pages before sign-in. The caller's width is an upper
 * bound, so the card shrinks with narrow screens.
 */
import { Box, Paper } from '@mui/material';
import type { ReactNode } from 'react';

/**
 * The leading slash makes the path independent of the current route.
 */
export const BRAND_LOGO_PATH = '/brand/tovalin-logo.png';

/** Layout of the pages before sign-in: a single centred card, without the app's navigation. */
export function SignInLayout({ width, children }: { width: number; children: ReactNode }) {
  return (
    <Box
      component="main"
      sx={{
        position: 'relative',
        minHeight: '100dvh',
        display: 'grid',
        placeItems: 'center',
        px: 2,
        py: 5,
        background: 'radial-gradient(120vmax 90vmax at 50% -25%, #115e59, #0c2a2b 60%, #081a1c)',
      }}
    >
      <Paper
        elevation={12}
        sx={{ width: '100%', maxWidth: width, px: { xs: 3, sm: 5 }, py: { xs: 4, sm: 5 }, borderRadius: 2 }}
      >
        {children}
      </Paper>
    </Box>
  );
}

/**
 * The fixed aspect ratio reserves the height before the image has loaded: at 260 pixels wide,
 * about 77 pixels. The card's content then doesn't jump.
 */
export function BrandLogo() {
  return (
    <Box
      component="img"
      src={BRAND_LOGO_PATH}
      alt="Tovalin"
      draggable={false}
      sx={{
        display: 'block',
        width: { xs: 200, sm: 260 },
        maxWidth: '100%',
        aspectRatio: '900 / 268',
        mx: 'auto',
      }}
    />
  );
}
