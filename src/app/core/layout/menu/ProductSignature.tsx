import { Box } from '@mui/material';
import { usePortalBrandingPresentation } from '../../branding/portalBranding';

interface ProductSignatureProps {
  empresaId: string | undefined;
  compact: boolean;
}

/** The product's logo below the menu, if the Portal shows its own logo above it. */
export function ProductSignature({ empresaId, compact }: ProductSignatureProps) {
  const { state } = usePortalBrandingPresentation(empresaId, compact ? 'compact' : 'main').presentation;
  const isPending = state === 'pending';
  if (!isPending && state !== 'custom-ready') return null;
  const image = compact
    ? { src: '/brand/tovalin-pin.png', width: 20, height: 26 }
    : { src: '/brand/tovalin-logo.png', width: 72, height: 24 };
  return (
    <Box
      sx={{
        flex: 'none',
        px: compact ? 0 : 2,
        py: 1.25,
        borderTop: 1,
        borderColor: 'divider',
        // keeps its space while loading: appearing later, it would push the selected link out of view
        visibility: isPending ? 'hidden' : undefined,
      }}
    >
      <Box
        component="img"
        {...image}
        alt="Tovalin"
        aria-label="Assinatura Tovalin"
        sx={{ display: 'block', ml: 'auto', mr: compact ? 'auto' : 0, objectFit: 'contain', opacity: 0.56 }}
      />
    </Box>
  );
}
