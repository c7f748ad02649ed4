/** Settings that are fixed when the pages are built. The README lists the variables. */

declare global {
  interface ImportMetaEnv {
    readonly VITE_API_PRODUCTION?: string;
    readonly VITE_API_DEVELOPMENT?: string;
    readonly VITE_MAP_TILE_URL?: string;
    readonly VITE_MAP_TILE_ATTRIBUTION?: string;
    readonly VITE_MAP_TILE_MAX_ZOOM?: string;
  }
  const __BUILD_VERSION__: string;
  const __BUILD_GIT_SHA__: string;
  const __BUILD_TIME__: string;
  const __BUILD_SOURCE__: string;
}

const settings = import.meta.env;

export const OFFICIAL_API_URLS = {
  production: settings.VITE_API_PRODUCTION || 'https://api.tovalin.example',
  development: settings.VITE_API_DEVELOPMENT || 'https://api-dev.tovalin.example',
};

/**
 * Executions are stored on the phone, filled there, and sent as a whole. `src/offline/README.md` names the combinations
 * of this setting and the next five that work.
 */
export const LOCAL_FIRST_ENABLED = true;
/**
 * The phone downloads the worker's executions together. Otherwise it prepares them one by one. Needs
 * LOCAL_FIRST_ENABLED.
 */
export const WORK_PACKAGE_ENABLED = true;
/**
 * Executions are also sent as drafts, while they are being filled. Otherwise only once they are finished. Needs
 * LOCAL_FIRST_ENABLED.
 */
export const DB_FIRST_ENABLED = true;
/**
 * Photos and files are stored on the phone, and sent with their execution. Otherwise forms that ask for them need a
 * connection. Needs DB_FIRST_ENABLED.
 */
export const MEDIA_ENABLED = true;
/** Answers that were changed on the phone and on the server are merged. Needs DB_FIRST_ENABLED to be off. */
export const RECONCILIATION_ENABLED = false;
/** Answers are sent one by one, and the first of them starts the execution. Needs all settings above to be off. */
export const START2_ENABLED = false;

/** Measures how long users wait on phones; see perfTrace.ts. */
export const PERF_TRACE_ENABLED = false;

export interface BuildVersion {
  version: string;
  gitSha: string;
  buildTime: string;
  buildSource: string;
}

export const BUILD_VERSION: BuildVersion = {
  version: __BUILD_VERSION__,
  gitSha: __BUILD_GIT_SHA__,
  buildTime: __BUILD_TIME__,
  buildSource: __BUILD_SOURCE__,
};

/** Centre of a map until it is fitted to its points. */
export const DEFAULT_MAP_CENTER = { latitude: -14.2, longitude: -51.9 };

export interface MapTileConfig {
  tileUrl: string;
  /** HTML, shown in the corner of the map. */
  attribution: string;
  maxZoom: number;
  isDefaultProvider: boolean;
}

function validTileUrl(text = ''): string | undefined {
  const url = text.trim();
  const isTemplate = /^https?:\/\//i.test(url) && ['{z}', '{x}', '{y}'].every((part) => url.includes(part));
  return isTemplate ? url : undefined;
}

function parseMapMaxZoom(text = ''): number {
  const zoom = text.trim() === '' ? Number.NaN : Math.floor(Number(text));
  return Number.isFinite(zoom) ? Math.min(22, Math.max(1, zoom)) : 19;
}

export function readMapTileConfig(env: Partial<ImportMetaEnv> = settings): MapTileConfig {
  const tileUrl = validTileUrl(env.VITE_MAP_TILE_URL);
  return {
    tileUrl: tileUrl ?? 'https://tile.openstreetmap.org/{z}/{x}/{y}.png',
    attribution:
      env.VITE_MAP_TILE_ATTRIBUTION?.trim() ||
      '&copy; <a href="https://www.openstreetmap.org/copyright">OpenStreetMap</a> contributors',
    maxZoom: parseMapMaxZoom(env.VITE_MAP_TILE_MAX_ZOOM),
    isDefaultProvider: tileUrl === undefined,
  };
}
