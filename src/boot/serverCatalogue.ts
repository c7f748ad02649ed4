import { isTextMatching } from '../text/data/records';
import { flag, type Infer, number, orDefaults, record } from '../text/data/schema';

/** Who signs the offline grants of a server, and the key to verify them. */
export interface OfflineAuthority {
  issuer: string;
  kid: string;
  publicKey: string;
}

export interface ServerEntry {
  id: string;
  name: string;
  environment?: 'production' | 'development';
  webUrl: string;
  /** Base URL of every request. */
  apiUrl: string;
  /** If missing, the app can't work offline with this server. */
  offlineAuthority?: OfflineAuthority;
}

/** The servers that the Android app may use, and the selected one. */
export interface ServerCatalogue {
  appVersion: string;
  servers: ServerEntry[];
  selected: ServerEntry;
}

export const serverSelectionResult = orDefaults(
  record({
    /** Whether the shell restarts the app by itself. */
    restarting: flag(),
  }),
);
/** Work on this phone that hasn't been sent to a server yet. */
export const serverPendingState = orDefaults(record({ syncInProgress: flag(), pendingCount: number() }));
export type ServerPendingState = Infer<typeof serverPendingState>;

/** Functions of the Android shell for choosing a server. `src/index.tsx` passes them in. */
export interface ServerShell {
  /** Returns a catalogue that must be checked by `validateServerCatalogue`. */
  serverConfiguration(): Promise<unknown>;
  selectServer(call: { serverId: string }): Promise<Infer<typeof serverSelectionResult>>;
  serverSwitchGuardStatus(call: { serverId: string }): Promise<ServerPendingState>;
  setServerPendingState(call: { serverId: string; pendingCount: number }): Promise<void>;
}

function isPlainHttpsAddress(address: string): boolean {
  const url = new URL(address);
  return url.protocol === 'https:' && !url.username && !url.password && !url.search && !url.hash;
}

function isValidOfflineAuthority({ issuer, kid, publicKey }: OfflineAuthority, apiUrl: string): boolean {
  return (
    issuer === apiUrl &&
    issuer.startsWith('https://') &&
    isTextMatching(kid, /^[A-Za-z0-9_-]{1,80}$/) &&
    typeof publicKey === 'string' &&
    publicKey !== ''
  );
}

/**
 * Rejects the whole catalogue if one rule is broken, as passwords and unsent work are sent to its addresses. Issuers
 * need no check for duplicates, as each equals its server's API address.
 */
export function validateServerCatalogue(sent: unknown): ServerCatalogue {
  const catalogue = sent as ServerCatalogue;
  const { appVersion, servers, selected } = catalogue;
  if (typeof appVersion !== 'string' || !appVersion || !Array.isArray(servers) || servers.length === 0) {
    throw new Error('Catálogo ou versão nativa indisponível.');
  }

  const ids = new Set<string>();
  const apiUrls = new Set<string>();
  for (const { id, webUrl, apiUrl, offlineAuthority } of servers) {
    if (
      !isTextMatching(id, /^[a-z0-9-]{1,64}$/) ||
      ids.has(id) ||
      !isPlainHttpsAddress(webUrl) ||
      !isPlainHttpsAddress(apiUrl)
    ) {
      throw new Error('Servidor não confiável.');
    }
    if (apiUrls.has(apiUrl)) throw new Error('APIs de ambientes distintos não podem coincidir.');
    if (offlineAuthority && !isValidOfflineAuthority(offlineAuthority, apiUrl)) {
      throw new Error('Autoridade offline não confiável.');
    }
    ids.add(id);
    apiUrls.add(apiUrl);
  }

  const entry = servers.find((server) => server.id === selected.id);
  if (!entry || JSON.stringify(entry) !== JSON.stringify(selected)) {
    throw new Error('Servidor salvo não autorizado. Dados preservados.');
  }
  return { ...catalogue, selected: entry };
}
