/** Starts a new backend for one test, on a free port and with a clock that the test can move forward. */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';
import { portalSelection, type SessionRecord, sessionRecord } from '../../../src/client/records/account';
import { parse } from '../../../src/text/data/schema';
import { type Backend, createBackend } from '../backend';
import { getPortalByName } from '../data/backendData';
import { SAMPLE_PASSWORD } from '../sample/people/roster';
import type { RequestPattern } from './requestPattern';

export interface TestResponse<T> {
  status: number;
  headers: Headers;
  /** The response body, or its `data` member if it has one. */
  data: T;
  /** Only in error responses. */
  code: string | undefined;
  details: unknown;
}

interface CallOptions {
  as?: SessionRecord;
  body?: unknown;
  headers?: object;
}

export interface TestServer {
  backend: Backend;
  url: string;
  call<T = unknown>(request: RequestPattern, options?: CallOptions): Promise<TestResponse<T>>;
  signIn(email: string, portal?: string): Promise<SessionRecord>;
  advanceClock(time: number): void;
}

interface ServerOptions {
  /**
   * Registers the function that ends the server. Performance measurements run outside tests, so they call it
   * themselves.
   */
  atEnd?: (end: () => Promise<void>) => void;
  serverId?: string;
  /**
   * For tests of the client: leaves out of responses what clients can do without. Tests of the backend need all of it.
   */
  isSparing?: boolean;
}

export async function startTestServer({
  atEnd = onTestFinished,
  serverId = 'tovalin-test',
  isSparing,
}: ServerOptions = {}): Promise<TestServer> {
  let waited = 0;
  const backend = await createBackend({
    serverId,
    publicApiUrl: 'https://api.tovalin.example',
    now: () => Date.now() + waited,
    isSparing,
  });
  const server = createServer((request, response) => backend.handle(request, response));
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  atEnd(async () => {
    server.closeAllConnections();
    server.close();
    await backend.close();
  });
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  async function call<T>(
    request: RequestPattern,
    { as, body, headers }: CallOptions = {},
  ): Promise<TestResponse<T>> {
    const [method, path] = request.split(' ');
    const isJson = body !== undefined && !(body instanceof FormData) && !Buffer.isBuffer(body);
    const response = await fetch(url + path, {
      method,
      body: isJson ? JSON.stringify(body) : (body as BodyInit | undefined),
      headers: {
        ...(isJson && { 'content-type': 'application/json' }),
        ...(as && { authorization: `Bearer ${as.access_token}` }),
        ...headers,
      },
    });
    const isText = response.headers.get('content-type')?.includes('json');
    const content = isText ? await response.json() : Buffer.from(await response.arrayBuffer());
    return {
      status: response.status,
      headers: response.headers,
      data: isText && 'data' in content ? content.data : content,
      code: content.error?.code,
      details: content.error?.details,
    };
  }

  return {
    backend,
    url,
    call,
    advanceClock: (time) => {
      waited += time;
    },
    signIn: async (email, portal) => {
      let { data } = await call('POST /auth/login', { body: { email, senha: SAMPLE_PASSWORD } });
      const selection = parse(portalSelection, data);
      if (selection) {
        const { selection_token } = selection;
        const empresa_id = getPortalByName(backend.data, portal ?? '').id;
        ({ data } = await call('POST /auth/selecionar-portal', { body: { selection_token, empresa_id } }));
      }
      const session = parse(sessionRecord, data);
      if (!session) throw new Error(`${email} can't sign in.`);
      return session;
    },
  };
}
