/*
 * Draws a Portal's branding image in a box whose size doesn't depend on the image. `PortalLogo`
 * looks up the presentation for a Portal and hands it to `PortalLogoBox`, which only draws and so
 * also works with a presentation from elsewhere.
 */
import { Box } from '@mui/material';
import {
  type BrandingPresentation,
  type BrandingVariant,
  usePortalBrandingPresentation,
} from './portalBranding';

const COMPACT = { productImage: '/brand/tovalin-pin.png', customAlt: 'Ícone do Portal' };
const MAIN = { productImage: '/brand/tovalin-logo.png', customAlt: 'Logo do Portal' };

interface LogoBoxProps {
  variant?: BrandingVariant;
  height?: number;
}

/** The Portal's logo or icon, or the product's if the Portal has none. It fits its box and is never cropped. */
export function PortalLogoBox({
  presentation,
  variant = 'main',
  height,
}: LogoBoxProps & { presentation: BrandingPresentation }) {
  const { state, imageUrl } = presentation;
  const isCompact = variant === 'compact';
  const { productImage, customAlt } = isCompact ? COMPACT : MAIN;
  // The compact width follows the height up to 96 px: a height of 64 gives 64 by 64, one of 120
  // gives 96 by 120. Without a height, the box is 42 by 48.
  const size = isCompact
    ? { width: height ? Math.min(height, 96) : 42, height: height ?? 48 }
    : { width: '100%', maxWidth: { xs: 204, sm: 228 }, height: height ?? { xs: 66, sm: 78 } };
  // While pending, the box keeps its size but has no image: the product's logo would otherwise
  // flash before the Portal's own.
  const isPending = state === 'pending';

  return (
    <Box
      data-branding-state={state}
      role={isPending ? 'img' : undefined}
      aria-label={isPending ? 'Carregando identidade visual' : undefined}
      sx={{ ...size, display: 'flex', alignItems: 'center', justifyContent: 'center' }}
    >
      {!isPending && (
        <Box
          component="img"
          src={imageUrl ?? productImage}
          alt={imageUrl ? customAlt : 'Tovalin'}
          // the product's logo stays legible at a smaller width
          sx={{ width: imageUrl || isCompact ? '100%' : '64%', height: '100%', objectFit: 'contain' }}
        />
      )}
    </Box>
  );
}

export function PortalLogo({ empresaId, ...box }: LogoBoxProps & { empresaId: string | undefined }) {
  // This fallback must match the default in `PortalLogoBox`; otherwise the image of one variant
  // would be looked up for the box of the other.
  const { presentation } = usePortalBrandingPresentation(empresaId, box.variant ?? 'main');
  return <PortalLogoBox presentation={presentation} {...box} />;
}
