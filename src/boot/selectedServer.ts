/**
 * Which server the program speaks to. In a browser that is always the page's own origin; inside the Android
 * app it is the selected entry of the shell's catalogue, read once for each page load. Requests, sessions and
 * storage keys all ask here first, so withholding the server stops them at once while it is being changed.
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
let withheld = false;

/** `shellOfPhone` is null in a browser, where there is nothing to load. */
export async function loadServerCatalogue(shellOfPhone: ServerShell | null): Promise<void> {
  shell = shellOfPhone;
  catalogue = null;
  withheld = false;
  if (shell) catalogue = validateServerCatalogue(await shell.serverConfiguration());
}

export const getServerShell = () => shell;

/** Null in a browser. */
export const getServerCatalogue = () => catalogue;

/** Whether the pages run inside the Android app: only its shell brings a catalogue along. */
export const isInAndroidApp = () => catalogue !== null;

/** From here on no work can start under the old server. */
export function withholdServer(isWithheld: boolean): void {
  withheld = isWithheld;
}

/** Null in a browser. */
export function getSelectedServer(): ServerEntry | null {
  if (!shell) return null;
  if (!catalogue || withheld) throw new Error('Servidor indisponível ou em alteração. Aguarde.');
  return catalogue.selected;
}

export const apiBaseUrl = () => getSelectedServer()?.apiUrl ?? '/api';

/** Makes a storage key or a record belong to one server. */
export function serverScope({ id, apiUrl }: Pick<ServerEntry, 'id' | 'apiUrl'>): string {
  return `mobile-server:v1:${encodeURIComponent(id)}:${encodeURIComponent(apiUrl)}`;
}

/** Whether both name the same server, which a new version of the app may know by another address. */
export const isSameServerScope = (one: string, other: string) =>
  withoutAddress(one) === withoutAddress(other);

/** What browsers keep belongs to an address alone. */
const withoutAddress = (scope: string) => /^mobile-server:v1:[^:]+:/.exec(scope)?.[0] ?? scope;

export function serverScopedKey(key: string): string {
  const server = getSelectedServer();
  return server ? `${key}:${serverScope(server)}` : key;
}

/** Requests of the Android app end where they were sent, carry no cookies, and hear the server, not what was kept. */
export const NATIVE_FETCH_OPTIONS = Object.freeze({
  redirect: 'error',
  credentials: 'omit',
  cache: 'no-store',
} as const);

const SCHEME = /^[a-z][a-z0-9+.-]*:/i;
const ENCODED_DOT_OR_SLASH = /%(2e|2f|5c)/i;

/**
 * Refuses every path that could lead a request, and the token it carries, out of the server's API: paths come from
 * records, too.
 */
export function assertWithinApi(path: string, base = apiBaseUrl()): void {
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

/** Local work without a connection is allowed on the two servers that this build names, and nowhere else. */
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
