/** Texts and sizes for the Portal's logo and icon. */
import type { BrandingKind } from '../../core/branding/brandingCache';
import type { BrandingVariant } from '../../core/branding/portalBranding';

/**
 * Everything in which the two images differ, so that the page and the card need hardly any
 * branches on the kind.
 */
interface PortalImage {
  title: string;
  use: string;
  /**
   * Only informs the user. The formats are repeated in the `accept` list of PortalImageCard, so
   * change both together.
   */
  limits: string;
  variant: BrandingVariant;
  /** Height of the preview in pixels. */
  height: number;
  /**
   * Label of the upload button while no image is set; `replace` is used once there is one.
   */
  add: string;
  replace: string;
  /**
   * Notice after a successful upload; `removed` is the one after a removal.
   */
  updated: string;
  removed: string;
  /**
   * Spread into ConfirmDialog, so its keys must be named like that component's props.
   */
  removing: { title: string; message: string };
}

/**
 * The keys are also used in request paths and, with "_url" added, to look up the image in the
 * branding data.
 */
export const PORTAL_IMAGES: Record<BrandingKind, PortalImage> = {
  logo: {
    title: 'Logo principal',
    use: 'Usada na sidebar expandida.',
    limits: 'JPEG, PNG ou WebP, até 5 MB. Saída máxima 1200 × 400, sem corte ou ampliação.',
    variant: 'main',
    height: 132,
    add: 'Adicionar logo',
    replace: 'Substituir logo',
    updated: 'Logo do Portal atualizada.',
    removed: 'Logo removida. O branding padrão do Tovalin foi restaurado.',
    removing: {
      title: 'Remover a logo do Portal?',
      message: 'Todos os usuários deste Portal passarão a ver a logo padrão do Tovalin.',
    },
  },
  icon: {
    title: 'Ícone compacto',
    use: 'Opcional. Usado na sidebar recolhida; sem ele, a logo principal é reutilizada.',
    limits: 'JPEG, PNG ou WebP, até 5 MB. Saída máxima 512 × 512.',
    variant: 'compact',
    height: 96,
    add: 'Adicionar ícone',
    replace: 'Substituir ícone',
    updated: 'Ícone compacto atualizado.',
    removed: 'Ícone compacto removido. A logo principal será usada no menu recolhido.',
    removing: {
      title: 'Remover o ícone do Portal?',
      message: 'O menu recolhido de todos os usuários deste Portal passará a mostrar a logo principal.',
    },
  },
};
