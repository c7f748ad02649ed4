import axios, { AxiosError, type InternalAxiosRequestConfig } from 'axios';
import { vi } from 'vitest';
import type { SessionRecord } from './records/account';

class MemoryStorage implements Storage {
  private readonly items = new Map<string, string>();

  get length() {
    return this.items.size;
  }
  key = (index: number) => [...this.items.keys()][index] ?? null;
  getItem = (key: string) => this.items.get(key) ?? null;
  setItem = (key: string, text: string) => void this.items.set(key, text);
  removeItem = (key: string) => void this.items.delete(key);
  clear = () => this.items.clear();
}

/** Replaces the browser features that the tested modules use. All tabs opened afterwards share them. */
export function stubBrowser(): void {
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('location', new URL('http://localhost'));
  vi.stubGlobal('localStorage', new MemoryStorage());
}

export function sampleSession(change: Partial<SessionRecord> = {}): SessionRecord {
  return {
    session_id: 'session',
    access_token: 'access-0',
    refresh_token: 'refresh-0',
    token_type: 'Bearer',
    user: {
      id: 'ana',
      nome: 'Ana',
      email: 'ana@example.com',
      perfil: 'Operação',
      empresa_id: 'portal',
      permissoes: [],
      papeis_globais: [],
      portal_admin: false,
      foto_url: null,
      foto_updated_at: null,
    },
    ...change,
  };
}

/** Loads the session store and client again, like another tab with the same storage. */
export async function openTab() {
  vi.resetModules();
  return { ...(await import('./apiClient')), ...(await import('./session/sessionStore')) };
}

interface FakeResponse {
  status: number;
  /** If missing, the usual body for this status is sent. */
  data?: unknown;
  headers?: Record<string, string>;
}

type ResponseOverride = (
  path: string,
  body: unknown,
) => FakeResponse | undefined | Promise<FakeResponse | undefined>;

/** Replaces the network for all tabs. Only the newest tokens are valid. */
export class FakeServer {
  /** Requested paths, each with the number of its access token. */
  readonly log: string[] = [];
  /** May return a response in place of the server's, delay it, or throw an error like a broken connection. */
  overrideResponse: ResponseOverride = () => undefined;
  private tokens = 0;

  constructor() {
    axios.defaults.adapter = async (request) => {
      const path = (request.url ?? '').replace(/^\/api/, '');
      const token = String(request.headers.get('Authorization') ?? '').replace('Bearer access-', '');
      const body: unknown = typeof request.data === 'string' ? JSON.parse(request.data) : request.data;
      this.log.push(`${path} ${token}`.trim());
      const response = (await this.overrideResponse(path, body)) ?? this.respond(path, token, body);
      return toAxiosResponse(request, response);
    };
  }

  /** The access token of `sampleSession` has expired; its refresh token is still valid. */
  private respond(path: string, token: string, body: unknown): FakeResponse {
    if (path !== '/auth/refresh') {
      return this.tokens > 0 && token === String(this.tokens)
        ? { status: 200, data: { path } }
        : { status: 401 };
    }
    const { refresh_token } = body as { refresh_token: string };
    if (refresh_token !== `refresh-${this.tokens}`) return { status: 401 };
    this.tokens += 1;
    const renewed = { access_token: `access-${this.tokens}`, refresh_token: `refresh-${this.tokens}` };
    return { status: 200, data: sampleSession(renewed) };
  }
}

function toAxiosResponse(config: InternalAxiosRequestConfig, { status, data, headers = {} }: FakeResponse) {
  const own = status < 300 ? {} : { error: { code: `CODE_${status}` } };
  const response = { status, data: data ?? own, statusText: '', headers, config };
  if (config.validateStatus?.(status)) return response;
  throw new AxiosError(`status ${status}`, undefined, config, null, response);
}
