/** Addresses that arrive from outside (a link, a push message) and must lead into this program only. */

/** Any fixed origin does: it only has to show whether a path would leave it. */
const OWN_ORIGIN = 'http://127.0.0.1';

/** The path in its plain form when it stays within the program, else the fallback. */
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

/** The field worker's pages: everything else belongs to the administration in a browser. */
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

/** Where to go after signing in; empty when the wish leads out of the program or out of the phone's pages. */
export function nativeSafeReturnTo(returnTo: unknown, isNative: boolean): string {
  const path = safeInternalPath(returnTo, '');
  return isNative && !isNativeAllowedRoute(path) ? '' : path;
}

/** The address of a page that leads on to another one once it has done its work. */
export function withReturnTo(path: string, returnTo: string): string {
  return returnTo ? `${path}?returnTo=${encodeURIComponent(returnTo)}` : path;
}

/** The worker's list on a tab and view; further parameters keep their place. */
export function routineUrl(tab = 'execucoes', view = 'lista', parameters?: URLSearchParams): string {
  const query = new URLSearchParams(parameters);
  query.set('tab', tab);
  query.set('view', view);
  return `/minha-rotina?${query}`;
}
