/*
 * Centres a `BrandedLoader` in the available width, with space above and below, and passes its
 * props on.
 */
import { Box } from '@mui/material';
import { BrandedLoader, type BrandedLoaderProps } from './BrandedLoader';

export function CenteredLoader(props: BrandedLoaderProps) {
  return (
    <Box sx={{ display: 'grid', placeItems: 'center', py: 6 }}>
      <BrandedLoader {...props} />
    </Box>
  );
}
