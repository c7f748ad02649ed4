/** Checks addresses from outside, such as links and push messages: they may only lead to pages of this program. */

/** Any fixed origin works: it only serves to detect paths that lead to another one. */
const OWN_ORIGIN = 'http://127.0.0.1';

/** Returns the normalised path if it stays within the program, otherwise the fallback. */
export function safeInternalPath(path: unknown, fallback = '/'): string {
  if (typeof path !== 'string') return fallback;
  const trimmed = path.trim();
  if (!/^\/(?![/\\])/.test(trimmed) || /[\r\n]/.test(trimmed)) return fallback;
  try {
    const url = new URL(trimmed, OWN_ORIGIN);
    if (url.origin !== OWN_ORIGIN || url.pathname.startsWith('//')) return fallback;
    return url.pathname + url.search + url.hash;
  } catch {
    return fallback;
  }
}

/** Pages of the Android app, which is for workers. All others are for administration in a browser. */
const NATIVE_PATHS = [
  /^\/(minha-rotina|fila-de-envio|locais|seguranca\/sessoes)$/,
  /^\/(alvos|meu-perfil)(\/[^/]+)?$/,
  /^\/execucoes(\/revisoes(\/[^/]+)?|\/nova\/individual)?$/,
  /^\/execucoes\/(?!(nova|revisoes)(\/|$))[^/]+(\/executar)?$/,
];

export function isNativeAllowedRoute(path: string): boolean {
  const [pathname = ''] = safeInternalPath(path, '').split(/[?#]/);
  return NATIVE_PATHS.some((pattern) => pattern.test(pathname));
}

/** Returns the page to open after sign-in. Empty if it is outside of the program, or not a page of the Android app. */
export function nativeSafeReturnTo(returnTo: unknown, isNative: boolean): string {
  const path = safeInternalPath(returnTo, '');
  return isNative && !isNativeAllowedRoute(path) ? '' : path;
}

/** Adds to an address the page to open afterwards, such as after sign-in. */
export function withReturnTo(path: string, returnTo: string): string {
  return returnTo ? `${path}?returnTo=${encodeURIComponent(returnTo)}` : path;
}

/** Returns the address of the routine with a tab and view. Other parameters are kept. */
export function routineUrl(tab = 'execucoes', view = 'lista', parameters?: URLSearchParams): string {
  const query = new URLSearchParams(parameters);
  query.set('tab', tab);
  query.set('view', view);
  return `/minha-rotina?${query}`;
}
