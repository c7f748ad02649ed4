/**
 * The one place that holds the signed-in session: local storage, so that all tabs of a browser share it. Each
 * server has its own. Whatever cannot be read as a session is removed, never repaired.
 */
import { apiBaseUrl, getSelectedServer, serverScopedKey } from '../../boot/selectedServer';
import { parse, record, required } from '../../text/data/schema';
import { type SessionRecord, sessionRecord } from '../records/account';

/** Fired on the window after every change made by this tab; other tabs get the storage event. */
export const SESSION_EVENT = 'tovalin-session';

/** Before sessions belonged to a server, browsers kept them here. */
const LEGACY_KEY = 'tovalin-session';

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

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

const envelope = record({ version: required.number, session: sessionRecord });

function unwrap(stored: unknown): SessionRecord | null {
  const { version, session = null } = parse(envelope, stored) ?? {};
  return version === 1 ? session : null;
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
  const stored = parseJson(text);
  const session = parse(sessionRecord, stored) ?? unwrap(stored);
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
      const session = unwrap(parseJson(text));
      if (!session) remove();
      return session;
    } catch {
      // a browser may forbid storage altogether; nobody can stay signed in there
      return null;
    }
  },

  set(session: SessionRecord): void {
    if (!parse(sessionRecord, session)) throw new Error('Sessão inválida não pode ser persistida.');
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
