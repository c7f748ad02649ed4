/**
 * The one place that holds the signed-in session: local storage, so that all tabs of a browser share it. Each
 * server has its own. Whatever cannot be read as a session is removed, never repaired.
 */
import { apiBaseUrl, getSelectedServer, serverScopedKey } from '../../boot/selectedServer';
import { isRecord } from '../../text/data/records';
import type { PortalSummary, SessionRecord, SessionUser } from '../records/account';

/** Fired on the window after every change made by this tab; other tabs get the storage event. */
export const SESSION_EVENT = 'tovalin-session';

/** Before sessions belonged to a server, browsers kept them here. */
const LEGACY_KEY = 'tovalin-session';

const isText = (value: unknown) => typeof value === 'string';
const isOptionalText = (value: unknown) => value === undefined || value === null || isText(value);
const isOptionalTextList = (value: unknown) =>
  value === undefined || (Array.isArray(value) && value.every(isText));
const isOptionalBoolean = (value: unknown) => value === undefined || typeof value === 'boolean';

function isValidSessionUser(value: unknown): value is SessionUser {
  return (
    isRecord(value) &&
    [value.id, value.nome, value.email, value.perfil, value.empresa_id].every(isText) &&
    isOptionalTextList(value.permissoes) &&
    isOptionalTextList(value.papeis_globais) &&
    isOptionalBoolean(value.portal_admin) &&
    isOptionalText(value.foto_url) &&
    isOptionalText(value.foto_updated_at)
  );
}

function isValidPortalSummary(value: unknown): value is PortalSummary {
  return (
    isRecord(value) &&
    [value.empresa_id, value.nome, value.cnpj].every(isText) &&
    typeof value.principal === 'boolean' &&
    isOptionalBoolean(value.atual)
  );
}

export function isValidSessionRecord(value: unknown): value is SessionRecord {
  return (
    isRecord(value) &&
    (value.session_id === undefined || isText(value.session_id)) &&
    [value.access_token, value.refresh_token, value.token_type].every(isText) &&
    isValidSessionUser(value.user) &&
    (value.portal === undefined || isValidPortalSummary(value.portal))
  );
}

/** Without storage nobody can stay signed in, and the person should know why. */
export class StorageBlockedError extends Error {
  constructor(cause: unknown) {
    super('Não foi possível guardar a sessão: o armazenamento está cheio ou bloqueado.', { cause });
  }
}

/** One for each page address and server. Fails while the server is being changed, as everything here does. */
function scope(): string {
  const absoluteApiUrl = new URL(apiBaseUrl(), location.origin).href.replace(/\/$/, '');
  return serverScopedKey(encodeURIComponent(`/|${absoluteApiUrl}`));
}

const sessionKey = () => `tovalin-session:v1:${scope()}`;
const isInBrowser = () => getSelectedServer() === null;

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function unwrap(stored: unknown): SessionRecord | null {
  return isRecord(stored) && stored.version === 1 && isValidSessionRecord(stored.session)
    ? stored.session
    : null;
}

function write(session: SessionRecord): void {
  const key = sessionKey();
  try {
    localStorage.setItem(key, JSON.stringify({ version: 1, session }));
  } catch (cause) {
    throw new StorageBlockedError(cause);
  }
  if (isInBrowser()) localStorage.removeItem(LEGACY_KEY);
}

function remove(): void {
  const key = sessionKey();
  try {
    localStorage.removeItem(key);
    if (isInBrowser()) localStorage.removeItem(LEGACY_KEY);
  } catch {
    // a browser that forbids storage holds no session to be removed
  }
}

function adoptLegacySession(): SessionRecord | null {
  const text = localStorage.getItem(LEGACY_KEY);
  if (text === null) return null;
  const stored = parse(text);
  const session = isValidSessionRecord(stored) ? stored : unwrap(stored);
  if (session) write(session);
  else localStorage.removeItem(LEGACY_KEY);
  return session;
}

export const SessionStore = {
  get key(): string {
    return sessionKey();
  },

  get scope(): string {
    return scope();
  },

  get(): SessionRecord | null {
    const key = sessionKey();
    try {
      const text = localStorage.getItem(key);
      if (text === null) return isInBrowser() ? adoptLegacySession() : null;
      const session = unwrap(parse(text));
      if (!session) remove();
      return session;
    } catch {
      // a browser may forbid storage altogether; nobody can stay signed in there
      return null;
    }
  },

  set(session: SessionRecord): void {
    if (!isValidSessionRecord(session)) throw new Error('Sessão inválida não pode ser persistida.');
    write(session);
    window.dispatchEvent(new Event(SESSION_EVENT));
  },

  clear(): void {
    remove();
    window.dispatchEvent(new Event(SESSION_EVENT));
  },

  /** Whether a storage event with this key may mean another session; null stands for all keys at once. */
  handlesStorageKey(key: string | null): boolean {
    return key === null || key === sessionKey();
  },
};
