/**
 * Loads the logos of a PDF report: the Portal's, else the product's, else the product's name as text. A missing image
 * doesn't stop a report, but a change of Portal does, or one company's data would be saved under another's name.
 */
import type { QueryClient } from '@tanstack/react-query';
import { brandingAssetFor, brandingAssetQuery, brandingQuery } from '../../branding/portalBranding';
import { ExportRefusal } from '../exports/exportRefusal';
import { fetchImageAsPngDataUrl, toPngDataUrl } from './pngImages';

export interface GridPdfBranding {
  headerLogoDataUrl: string | null;
  footerMarkDataUrl: string | null;
  source: 'portal' | 'tovalin' | 'text';
}

export class GridPdfPortalChangedError extends ExportRefusal {
  override name = 'GridPdfPortalChangedError';

  constructor() {
    super('O Portal foi alterado durante a geração. Gere o relatório novamente.');
  }
}

const productLogoUrl = (brandBaseUrl: string) => `${brandBaseUrl}tovalin-logo.png`;

async function loadPortalLogo(empresaId: string, queryClient: QueryClient): Promise<string | null> {
  const branding = await queryClient.fetchQuery(brandingQuery(empresaId));
  const logo = brandingAssetFor(branding, 'main');
  if (!logo) return null;
  return toPngDataUrl(await queryClient.fetchQuery(brandingAssetQuery(empresaId, logo)));
}

interface PortalBrandingSource {
  empresaId: string;
  getCurrentEmpresaId: () => string | undefined;
  queryClient: QueryClient;
  brandBaseUrl: string;
}

export async function loadGridPdfBranding(source: PortalBrandingSource): Promise<GridPdfBranding> {
  const { empresaId, getCurrentEmpresaId, queryClient, brandBaseUrl } = source;

  function assertSamePortal() {
    if (getCurrentEmpresaId() !== empresaId) throw new GridPdfPortalChangedError();
  }

  assertSamePortal();
  const portalLogo = await loadPortalLogo(empresaId, queryClient).catch(() => null);
  assertSamePortal();
  const productLogo = await fetchImageAsPngDataUrl(productLogoUrl(brandBaseUrl)).catch(() => null);
  assertSamePortal();
  return {
    headerLogoDataUrl: portalLogo ?? productLogo,
    footerMarkDataUrl: productLogo,
    source: portalLogo ? 'portal' : productLogo ? 'tovalin' : 'text',
  };
}

/** For reports with data of several Portals. */
export async function loadProductLogoBranding(brandBaseUrl: string): Promise<GridPdfBranding> {
  const logo = await fetchImageAsPngDataUrl(productLogoUrl(brandBaseUrl)).catch(() => null);
  return { headerLogoDataUrl: logo, footerMarkDataUrl: logo, source: logo ? 'tovalin' : 'text' };
}
