/**
 * Which server the program uses. In a browser, it is always the page's own origin; in the Android app, the selected
 * entry of the shell's catalogue, read once per page load. All requests, sessions and storage keys depend on it, so
 * blocking the server during a switch stops them at once.
 */
import { OFFICIAL_API_URLS } from './buildSettings';
import {
  type ServerCatalogue,
  type ServerEntry,
  type ServerShell,
  validateServerCatalogue,
} from './serverCatalogue';

let shell: ServerShell | null = null;
let catalogue: ServerCatalogue | null = null;
let isServerBlocked = false;

/** `shellOfPhone` is null in browsers, which have no catalogue. */
export async function loadServerCatalogue(shellOfPhone: ServerShell | null): Promise<void> {
  shell = shellOfPhone;
  catalogue = null;
  isServerBlocked = false;
  if (shell) catalogue = validateServerCatalogue(await shell.serverConfiguration());
}

export const getAndroidShell = () => shell;

/** Null in a browser. */
export const getServerCatalogue = () => catalogue;

/** Whether the pages run inside the Android app: only its shell provides a catalogue. */
export const isInAndroidApp = () => catalogue !== null;

/** While blocked, `getSelectedServer` throws, so that no work starts with the old server during a switch. */
export function setServerAccessBlocked(isBlocked: boolean): void {
  isServerBlocked = isBlocked;
}

/** Null in a browser. */
export function getSelectedServer(): ServerEntry | null {
  if (!shell) return null;
  if (!catalogue || isServerBlocked) throw new Error('Servidor indisponível ou em alteração. Aguarde.');
  return catalogue.selected;
}

export const apiBaseUrl = () => getSelectedServer()?.apiUrl ?? '/api';

/** Identifies a server in storage keys and stored records. */
export function serverScope({ id, apiUrl }: Pick<ServerEntry, 'id' | 'apiUrl'>): string {
  return `mobile-server:v1:${encodeURIComponent(id)}:${encodeURIComponent(apiUrl)}`;
}

/** Whether both scopes belong to the same server, even if an update of the app has changed its address. */
export const isSameServerScope = (one: string, other: string) =>
  removeUrlFromServerScope(one) === removeUrlFromServerScope(other);

/** Removes the URL from a scope of the Android app. A browser's scope is only a URL, and stays as it is. */
const removeUrlFromServerScope = (scope: string) => /^mobile-server:v1:[^:]+:/.exec(scope)?.[0] ?? scope;

export function serverScopedKey(key: string): string {
  const server = getSelectedServer();
  return server ? `${key}:${serverScope(server)}` : key;
}

/** For requests of the Android app: no redirects, no cookies, no cached responses. */
export const NATIVE_FETCH_OPTIONS = Object.freeze({
  redirect: 'error',
  credentials: 'omit',
  cache: 'no-store',
} as const);

const SCHEME = /^[a-z][a-z0-9+.-]*:/i;
const ENCODED_DOT_OR_SLASH = /%(2e|2f|5c)/i;

/**
 * Rejects paths that would send a request, and its access token, outside the server's API: parts of paths come from
 * stored records.
 */
export function assertPathWithinApi(path: string, base = apiBaseUrl()): void {
  const root = new URL(`${apiBaseUrl()}/`, location.origin);
  const isPlainPath =
    base === apiBaseUrl() &&
    !SCHEME.test(path) &&
    !path.startsWith('//') &&
    !path.includes('\\') &&
    !ENCODED_DOT_OR_SLASH.test(path.split('?', 1)[0] ?? '');
  const target = isPlainPath ? new URL(path.replace(/^\//, ''), root) : null;
  if (target?.origin !== root.origin || !target.pathname.startsWith(root.pathname)) {
    throw new Error('Destino fora do servidor selecionado.');
  }
}

/** Whether this is one of the two servers that this build knows. Only with these can the app work offline. */
export function isOfficialServer({ id, environment, apiUrl, offlineAuthority }: ServerEntry): boolean {
  if (!offlineAuthority || offlineAuthority.issuer !== apiUrl) return false;
  if (id === 'tovalin-dev') return apiUrl === OFFICIAL_API_URLS.development;
  return (
    id === 'tovalin-prod' &&
    (environment === undefined || environment === 'production') &&
    apiUrl === OFFICIAL_API_URLS.production &&
    offlineAuthority.kid.trim() !== '' &&
    offlineAuthority.publicKey.trim() !== ''
  );
}
