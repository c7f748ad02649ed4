/** The Portal's logo and icon, and what a logo box shows while they load, fail or don't exist. */
import { type QueryClient, queryOptions, skipToken, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { isServerUnavailableError } from '../../../client/networkFailure';
import { fetchImageAsDataUrl } from '../../../client/protectedImage';
import { type PortalBranding, portalBranding } from '../../../client/records/portal';
import { responseData } from '../../../client/responses';
import { orDefaults } from '../../../text/data/schema';
import {
  type BrandingAsset,
  brandingAssetOfKind,
  cachedBrandingAssetUrl,
  clearBrandingCache,
  currentBrandingCacheScope,
  EMPTY_BRANDING,
  isPortalBranding,
  readBrandingCache,
  rememberedBrandingScope,
  saveBrandingAssetToCache,
  saveBrandingToCache,
} from './brandingCache';

/** `main` shows the Portal's logo; `compact` its icon, or the logo if the Portal has no icon. */
export type BrandingVariant = 'main' | 'compact';

/**
 * `imageUrl` is set only in the state `custom-ready`, and `error` is filled only in `asset-error`;
 * otherwise both are null.
 */
export interface BrandingPresentation {
  state: 'pending' | 'asset-error' | 'custom-ready' | 'fallback-confirmed';
  imageUrl: string | null;
  error: unknown;
}

export function brandingQueryKey(empresaId: string | undefined) {
  return ['portal-branding', empresaId] as const;
}

/**
 * The version is part of the key, so a changed image gets an entry of its own instead of the old
 * picture. `resetPortalBrandingAfterEdit` relies on the first two elements as a prefix that
 * matches all images of one Portal.
 */
export function brandingAssetQueryKey(empresaId: string | undefined, asset: BrandingAsset | null) {
  return ['portal-branding-asset', empresaId, asset?.kind, asset?.version] as const;
}

export function brandingAssetFor(branding: PortalBranding, variant: BrandingVariant): BrandingAsset | null {
  const icon = variant === 'compact' ? brandingAssetOfKind(branding, 'icon') : null;
  return icon ?? brandingAssetOfKind(branding, 'logo');
}

/** Whether the cached branding may be shown instead of an error. */
export function isOfflineOrServerFailure(failure: unknown): boolean {
  return !navigator.onLine || isServerUnavailableError(failure);
}

async function loadBranding(empresaId: string | undefined, signal: AbortSignal): Promise<PortalBranding> {
  // Determined before the request, so that the response is saved under the scope in which it was
  // requested, even if the session changes meanwhile.
  const scope = currentBrandingCacheScope(empresaId);
  // A function, so that the cache is read when the fallback is needed. With nothing cached it
  // yields the empty branding, so being offline never makes this query fail.
  const lastKnown = () => readBrandingCache(scope)?.branding ?? EMPTY_BRANDING;
  if (!navigator.onLine) return lastKnown();
  try {
    const branding = await responseData(
      ApiClient.get('/portal-branding', { signal }),
      orDefaults(portalBranding),
    );
    saveBrandingToCache(scope, branding);
    return branding;
  } catch (failure) {
    if (isOfflineOrServerFailure(failure)) return lastKnown();
    // Other failures, such as a 403, reach the caller even if branding is cached.
    throw failure;
  }
}

async function loadBrandingImage(
  empresaId: string | undefined,
  asset: BrandingAsset,
  signal: AbortSignal,
): Promise<string> {
  const scope = currentBrandingCacheScope(empresaId);
  // Looked up for this very version of the image. Unlike the branding, an image has no empty
  // substitute, so without a cached copy the failure is thrown.
  const cached = cachedBrandingAssetUrl(scope, asset);
  if (!navigator.onLine) {
    if (cached) return cached;
    throw new Error('Imagem do Portal indisponível offline');
  }
  try {
    const image = await fetchImageAsDataUrl(asset.url, signal);
    saveBrandingAssetToCache(scope, asset, image);
    return image;
  } catch (failure) {
    if (cached && isOfflineOrServerFailure(failure)) return cached;
    throw failure;
  }
}

/** Options for `useQuery`, and for `fetchQuery` outside of components: both share one cache entry. */
export function brandingQuery(empresaId: string | undefined) {
  return queryOptions({
    queryKey: brandingQueryKey(empresaId),
    // Passing `signal` on is what lets `cancelQueries` abort the request after an edit.
    queryFn: ({ signal }) => loadBranding(empresaId, signal),
    staleTime: 60_000,
  });
}

export function brandingAssetQuery(empresaId: string | undefined, asset: BrandingAsset | null) {
  return queryOptions({
    queryKey: brandingAssetQueryKey(empresaId, asset),
    queryFn: asset ? ({ signal }) => loadBrandingImage(empresaId, asset, signal) : skipToken,
    staleTime: 5 * 60_000,
    // `failures` is 0 at the first failure, so there is one retry and no more. It only comes into
    // play without a cached copy, as `loadBrandingImage` otherwise returns that copy when the
    // server is unavailable.
    retry: (failures, failure) => failures < 1 && isServerUnavailableError(failure),
  });
}

export function usePortalBranding(empresaId: string | undefined) {
  return useQuery({ ...brandingQuery(empresaId), enabled: !!empresaId });
}

/**
 * The part of a `useQuery` result that the display state depends on, so that plain objects will do
 * as well.
 */
interface ImageLoad {
  status: 'pending' | 'error' | 'success';
  data?: string;
  error: unknown;
}

/** `asset` is undefined until the Portal's branding has loaded, and null if the Portal has no such image. */
export function toBrandingPresentation(
  asset: BrandingAsset | null | undefined,
  image: ImageLoad,
): BrandingPresentation {
  const noImage = { imageUrl: null, error: null };
  if (asset === undefined) return { ...noImage, state: 'pending' };
  // Must come before the checks of `image`: without an asset the image query is skipped and stays
  // pending, so the box would wait forever.
  if (asset === null) return { ...noImage, state: 'fallback-confirmed' };
  if (image.status === 'error') return { ...noImage, state: 'asset-error', error: image.error };
  if (image.status === 'pending') return { ...noImage, state: 'pending' };
  // A successful request can still deliver an empty string, which no image element could show.
  if (!image.data) return { ...noImage, state: 'asset-error', error: new Error('Imagem do Portal vazia') };
  return { ...noImage, state: 'custom-ready', imageUrl: image.data };
}

export function usePortalBrandingPresentation(empresaId: string | undefined, variant: BrandingVariant) {
  const branding = usePortalBranding(empresaId);
  // Also undefined if the branding request failed: the presentation then stays `pending`, and
  // callers find the error in `branding`.
  const asset = branding.isSuccess ? brandingAssetFor(branding.data, variant) : undefined;
  const image = useQuery(brandingAssetQuery(empresaId, asset ?? null));
  return { assetUrl: asset?.url, branding, image, presentation: toBrandingPresentation(asset, image) };
}

/** Shows changed images of the Portal in all logo boxes, and cancels requests that would bring the old ones back. */
export async function resetPortalBrandingAfterEdit(
  queryClient: QueryClient,
  empresaId: string,
  branding: unknown,
): Promise<'updated' | 'refetching'> {
  const brandingEntry = { queryKey: brandingQueryKey(empresaId), exact: true };
  const imageEntries = { queryKey: ['portal-branding-asset', empresaId] };
  // Cancelling comes first, because a response still under way could otherwise overwrite the
  // edited branding written below.
  await Promise.all([queryClient.cancelQueries(brandingEntry), queryClient.cancelQueries(imageEntries)]);
  queryClient.removeQueries(imageEntries);

  const scope = rememberedBrandingScope(empresaId);
  // The edit's response is unchecked data. Only complete branding is taken over directly, which
  // saves a request.
  if (isPortalBranding(branding)) {
    queryClient.setQueryData(brandingEntry.queryKey, branding);
    saveBrandingToCache(scope, branding);
    return 'updated';
  }
  // Cleared before the refetch: if that fails for lack of a server, `loadBranding` would otherwise
  // bring back the branding from before the edit.
  clearBrandingCache(scope);
  await queryClient.resetQueries(brandingEntry);
  return 'refetching';
}
