/**
 * Stores the Portal's logo and icon in local storage, so that they show without a connection: one record for each
 * server, user and Portal. Storage errors are ignored, as only the offline copy is missing then.
 */
import { getServerCatalogue, serverScope } from '../../../boot/selectedServer';
import type { SessionRecord } from '../../../client/records/account';
import type { PortalBranding } from '../../../client/records/portal';
import { SessionStore } from '../../../client/session/sessionStore';
import { isRecord } from '../../../text/data/records';

export type BrandingKind = 'logo' | 'icon';

/**
 * The URL and version together identify an image; the version is the time of its last change, as
 * given by the server's branding.
 */
export interface BrandingAsset {
  kind: BrandingKind;
  url: string;
  version: string | null;
}

interface CachedBrandingAsset extends BrandingAsset {
  dataUrl: string;
}

export interface BrandingCacheScope {
  serverId: string;
  usuarioId: string;
  empresaId: string;
}

/**
 * Repeats its scope, so that a reader can check whom the record belongs to. `branding` is what the
 * server said, while `assets` holds the images themselves and may lack either of them.
 */
export interface PortalBrandingCache extends BrandingCacheScope {
  schemaVersion: 1;
  updatedAt: string;
  branding: PortalBranding;
  assets: { logo?: CachedBrandingAsset; icon?: CachedBrandingAsset };
}

export const EMPTY_BRANDING: PortalBranding = {
  logo_url: null,
  logo_updated_at: null,
  icon_url: null,
  icon_updated_at: null,
};

const isTextOrNull = (value: unknown) => value === null || typeof value === 'string';

/**
 * Each of the four fields must be there, as a missing one is `undefined` and fails the test.
 * Further fields are allowed.
 */
export function isPortalBranding(value: unknown): value is PortalBranding {
  return isRecord(value) && Object.keys(EMPTY_BRANDING).every((field) => isTextOrNull(value[field]));
}

/**
 * The field names are built from the kind: `logo` reads `logo_url` and `logo_updated_at`. Without
 * a URL there is no asset, whatever the version says.
 */
export function brandingAssetOfKind(branding: PortalBranding, kind: BrandingKind): BrandingAsset | null {
  const url = branding[`${kind}_url`];
  return url ? { kind, url, version: branding[`${kind}_updated_at`] } : null;
}

export function brandingCacheScope(
  empresaId: string | undefined,
  session: SessionRecord | null,
  serverId = 'web',
): BrandingCacheScope | null {
  const user = session?.user;
  // A session that names another Portal gives no scope, so images can't be stored under the wrong
  // one. A user without an `empresa_id` passes for the Portal asked for.
  if (!empresaId || !user?.id || (user.empresa_id && user.empresa_id !== empresaId)) return null;
  return { serverId: serverId || 'web', usuarioId: user.id, empresaId };
}

/**
 * Shared by the whole module and overwritten by each call of `currentBrandingCacheScope`, also
 * with null.
 */
let lastScope: BrandingCacheScope | null = null;

export function currentBrandingCacheScope(empresaId: string | undefined): BrandingCacheScope | null {
  const catalogue = getServerCatalogue();
  const serverId = catalogue ? serverScope(catalogue.selected) : 'web';
  lastScope = brandingCacheScope(empresaId, SessionStore.get(), serverId);
  return lastScope;
}

/**
 * Returns the server, user and Portal for which the images on screen were cached, even if the session has changed
 * since.
 */
export function rememberedBrandingScope(empresaId: string): BrandingCacheScope | null {
  // Compares only the Portal: the server and user may be those of an earlier session. After a call
  // for another Portal, or one that found no scope, the result is null.
  return lastScope?.empresaId === empresaId ? lastScope : null;
}

function brandingStorageKey({ serverId, usuarioId, empresaId }: BrandingCacheScope): string {
  // Encoding keeps a colon inside an ID from shifting the parts: `a:b` and `c` give `a%3Ab:c`,
  // whereas `a` and `b:c` give `a:b%3Ac`.
  return `tovalin:portal-branding:v1:${[serverId, usuarioId, empresaId].map(encodeURIComponent).join(':')}`;
}

export function readBrandingCache(scope: BrandingCacheScope | null): PortalBrandingCache | null {
  if (!scope) return null;
  try {
    // A missing item is parsed as `null`, which then fails the check of the schema version without
    // an exception.
    const stored = JSON.parse(localStorage.getItem(brandingStorageKey(scope)) ?? 'null');
    const belongs =
      stored?.schemaVersion === 1 &&
      stored.serverId === scope.serverId &&
      stored.usuarioId === scope.usuarioId &&
      stored.empresaId === scope.empresaId;
    if (!belongs || !isPortalBranding(stored.branding)) return null;
    // Builds a new record from checked parts instead of returning the stored one. The images are
    // checked one by one, so a damaged icon doesn't cost the logo.
    return {
      schemaVersion: 1,
      ...scope,
      updatedAt: stored.updatedAt ?? '',
      branding: stored.branding,
      assets: {
        logo: parseCachedAsset(stored.assets?.logo, 'logo'),
        icon: parseCachedAsset(stored.assets?.icon, 'icon'),
      },
    };
  } catch {
    // an unreadable record counts as missing: the server's next response replaces it
    return null;
  }
}

/**
 * Local storage may hold anything, so the declared type is only an assumption until these checks
 * have passed. An icon stored in the logo's place is refused, too.
 */
function parseCachedAsset(stored: CachedBrandingAsset | undefined, kind: BrandingKind) {
  const usable =
    stored?.kind === kind &&
    typeof stored.url === 'string' &&
    isTextOrNull(stored.version) &&
    isImageDataUrl(stored.dataUrl);
  return usable ? stored : undefined;
}

/**
 * Looks only at the prefix, which keeps ordinary URLs and data URLs of other types out of the
 * cache.
 */
function isImageDataUrl(value: unknown): boolean {
  return typeof value === 'string' && value.startsWith('data:image/');
}

/**
 * Two missing assets don't count as the same. A new version at an unchanged URL makes an image
 * differ, while two null versions are equal.
 */
function isSameBrandingAsset(
  a: BrandingAsset | null | undefined,
  b: BrandingAsset | null | undefined,
): boolean {
  return !!a && !!b && a.kind === b.kind && a.url === b.url && a.version === b.version;
}

/**
 * Replaces the whole record, so callers must pass along the images that are to stay. Those left
 * `undefined` are dropped by `JSON.stringify`.
 */
function writeBrandingCache(
  scope: BrandingCacheScope,
  branding: PortalBranding,
  assets: PortalBrandingCache['assets'],
): void {
  const record: PortalBrandingCache = {
    schemaVersion: 1,
    ...scope,
    updatedAt: new Date().toISOString(),
    branding,
    assets,
  };
  try {
    localStorage.setItem(brandingStorageKey(scope), JSON.stringify(record));
  } catch {
    // storage is full or denied: the images only show while there is a connection
  }
}

/** Keeps the cached images that are still current, so that a new logo doesn't remove the icon. */
export function saveBrandingToCache(scope: BrandingCacheScope | null, branding: PortalBranding): void {
  if (!scope) return;
  // Must be read before the write below, which replaces the record. If the logo's version goes
  // from `monday` to `tuesday` and the icon's doesn't change, the logo is dropped and the icon
  // stays.
  const known = readBrandingCache(scope)?.assets;
  writeBrandingCache(scope, branding, {
    logo: isSameBrandingAsset(known?.logo, brandingAssetOfKind(branding, 'logo')) ? known?.logo : undefined,
    icon: isSameBrandingAsset(known?.icon, brandingAssetOfKind(branding, 'icon')) ? known?.icon : undefined,
  });
}

/**
 * Adds one downloaded image and keeps the other kind as it is. Anything but an image data URL is
 * ignored.
 */
export function saveBrandingAssetToCache(
  scope: BrandingCacheScope | null,
  asset: BrandingAsset,
  dataUrl: string,
): void {
  if (!scope || !isImageDataUrl(dataUrl)) return;
  const known = readBrandingCache(scope);
  // If nothing is cached yet, the branding is made up from this image alone, with null for the
  // other kind, until `saveBrandingToCache` stores the full one.
  const branding = known?.branding ?? {
    ...EMPTY_BRANDING,
    [`${asset.kind}_url`]: asset.url,
    [`${asset.kind}_updated_at`]: asset.version,
  };
  writeBrandingCache(scope, branding, { ...known?.assets, [asset.kind]: { ...asset, dataUrl } });
}

export function cachedBrandingAssetUrl(
  scope: BrandingCacheScope | null,
  asset: BrandingAsset,
): string | null {
  // Gives the image only if its URL and version match the asset asked for, so an outdated logo
  // isn't shown as the current one. A null scope reads as an empty cache.
  const cached = readBrandingCache(scope)?.assets[asset.kind];
  return cached && isSameBrandingAsset(cached, asset) ? cached.dataUrl : null;
}

/**
 * Removes the record of this one server, user and Portal; those of other scopes stay.
 */
export function clearBrandingCache(scope: BrandingCacheScope | null): void {
  if (!scope) return;
  try {
    localStorage.removeItem(brandingStorageKey(scope));
  } catch {
    // if storage is denied, there is no cached branding to remove
  }
}
