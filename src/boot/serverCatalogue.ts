import { isTextLike } from '../text/data/records';
import { flag, type Infer, number, orDefaults, record } from '../text/data/schema';

/** The authority that signs the permission to work offline on one server. */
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
  /** The base of every request. */
  apiUrl: string;
  /** Without one, the phone works on this server only while connected. */
  offlineAuthority?: OfflineAuthority;
}

/** The servers that an installation of the Android app may speak to, and the one it speaks to now. */
export interface ServerCatalogue {
  appVersion: string;
  servers: ServerEntry[];
  selected: ServerEntry;
}

export const serverChange = orDefaults(
  record({
    /** The shell restarts the app by itself. */
    restarting: flag(),
  }),
);
/** What a server would leave behind on this phone. */
export const serverLoad = orDefaults(record({ syncInProgress: flag(), pendingCount: number() }));
export type ServerLoad = Infer<typeof serverLoad>;

/** What choosing a server needs of the Android shell; the entry hands it in. */
export interface ServerShell {
  /** To be checked by `validateServerCatalogue`. */
  serverConfiguration(): Promise<unknown>;
  selectServer(call: { serverId: string }): Promise<Infer<typeof serverChange>>;
  serverSwitchGuardStatus(call: { serverId: string }): Promise<ServerLoad>;
  setServerPendingState(call: { serverId: string; pendingCount: number }): Promise<void>;
}

function isPlainHttpsAddress(address: string): boolean {
  const url = new URL(address);
  return url.protocol === 'https:' && !url.username && !url.password && !url.search && !url.hash;
}

function isTrustedAuthority({ issuer, kid, publicKey }: OfflineAuthority, apiUrl: string): boolean {
  return (
    issuer === apiUrl &&
    issuer.startsWith('https://') &&
    isTextLike(kid, /^[A-Za-z0-9_-]{1,80}$/) &&
    typeof publicKey === 'string' &&
    publicKey !== ''
  );
}

/**
 * Passwords and unsent work go wherever the catalogue says, so one broken rule refuses all of it.
 * An issuer equals its server's API address; as those are distinct, so are the issuers.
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
      !isTextLike(id, /^[a-z0-9-]{1,64}$/) ||
      ids.has(id) ||
      !isPlainHttpsAddress(webUrl) ||
      !isPlainHttpsAddress(apiUrl)
    ) {
      throw new Error('Servidor não confiável.');
    }
    if (apiUrls.has(apiUrl)) throw new Error('APIs de ambientes distintos não podem coincidir.');
    if (offlineAuthority && !isTrustedAuthority(offlineAuthority, apiUrl)) {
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
