import { Box } from '@mui/material';

/** The maker's mark where a Portal shows its own logo. */
export function ProductSignature({ compact }: { compact: boolean }) {
  const image = compact
    ? { src: '/brand/tovalin-pin.png', width: 20, height: 26 }
    : { src: '/brand/tovalin-logo.png', width: 72, height: 24 };
  return (
    <Box
      component="img"
      {...image}
      alt="Tovalin"
      aria-label="Assinatura Tovalin"
      sx={{ display: 'block', ml: 'auto', mr: compact ? 'auto' : 0, objectFit: 'contain', opacity: 0.56 }}
    />
  );
}
