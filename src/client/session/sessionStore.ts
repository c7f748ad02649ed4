/**
 * Stores the session in local storage, so that all tabs of a browser share it. Each server has its own. Invalid data is
 * removed, never repaired.
 */
import { apiBaseUrl, getSelectedServer, serverScopedKey } from '../../boot/selectedServer';
import { parse, record, required } from '../../text/data/schema';
import { type SessionRecord, sessionRecord } from '../records/account';

/** Window event after every change made by this tab; other tabs get a `storage` event. */
export const SESSION_EVENT = 'tovalin-session';

/** Key that browsers used before each server had its own session. */
const LEGACY_KEY = 'tovalin-session';

/** Users can't stay signed in without storage, so they are told the reason. */
export class StorageBlockedError extends Error {
  constructor(cause: unknown) {
    super('Não foi possível guardar a sessão: o armazenamento está cheio ou bloqueado.', { cause });
  }
}

/**
 * Identifies page address and server in storage keys. Throws while the server is being switched, like all functions of
 * this file.
 */
function buildStorageScope(): string {
  const absoluteApiUrl = new URL(apiBaseUrl(), location.origin).href.replace(/\/$/, '');
  return serverScopedKey(encodeURIComponent(`/|${absoluteApiUrl}`));
}

const sessionKey = () => `tovalin-session:v1:${buildStorageScope()}`;
const isInBrowser = () => getSelectedServer() === null;

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

const envelope = record({ version: required.number, session: sessionRecord });

function parseStoredSession(stored: unknown): SessionRecord | null {
  const { version, session = null } = parse(envelope, stored) ?? {};
  return version === 1 ? session : null;
}

function writeSession(session: SessionRecord): void {
  const key = sessionKey();
  try {
    localStorage.setItem(key, JSON.stringify({ version: 1, session }));
  } catch (cause) {
    throw new StorageBlockedError(cause);
  }
  if (isInBrowser()) localStorage.removeItem(LEGACY_KEY);
}

function removeStoredSession(): void {
  const key = sessionKey();
  try {
    localStorage.removeItem(key);
    if (isInBrowser()) localStorage.removeItem(LEGACY_KEY);
  } catch {
    // if the browser blocks storage, there is no session to remove
  }
}

function migrateLegacySession(): SessionRecord | null {
  const text = localStorage.getItem(LEGACY_KEY);
  if (text === null) return null;
  const stored = parseJson(text);
  const session = parse(sessionRecord, stored) ?? parseStoredSession(stored);
  if (session) writeSession(session);
  else localStorage.removeItem(LEGACY_KEY);
  return session;
}

export const SessionStore = {
  get key(): string {
    return sessionKey();
  },

  get scope(): string {
    return buildStorageScope();
  },

  get(): SessionRecord | null {
    const key = sessionKey();
    try {
      const text = localStorage.getItem(key);
      if (text === null) return isInBrowser() ? migrateLegacySession() : null;
      const session = parseStoredSession(parseJson(text));
      if (!session) removeStoredSession();
      return session;
    } catch {
      // browsers may block local storage; users can't stay signed in then
      return null;
    }
  },

  set(session: SessionRecord): void {
    if (!parse(sessionRecord, session)) throw new Error('Sessão inválida não pode ser persistida.');
    writeSession(session);
    window.dispatchEvent(new Event(SESSION_EVENT));
  },

  clear(): void {
    removeStoredSession();
    window.dispatchEvent(new Event(SESSION_EVENT));
  },

  /** Whether a `storage` event with this key may mean another session. Null means that all keys were removed. */
  handlesStorageKey(key: string | null): boolean {
    return key === null || key === sessionKey();
  },
};
