import { Box } from '@mui/material';
import { BrandedLoader, type BrandedLoaderProps } from './BrandedLoader';

/** In place of what is still on its way to the screen. */
export function CenteredLoader(props: BrandedLoaderProps) {
  return (
    <Box sx={{ display: 'grid', placeItems: 'center', py: 6 }}>
      <BrandedLoader {...props} />
    </Box>
  );
}
