/** A fresh backend behind a real web server on a free port, for one test, with a clock that can be moved on. */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { onTestFinished } from 'vitest';
import type { PortalSelection, SessionRecord } from '../../../src/client/records/account';
import { type Backend, createBackend } from '../backend';
import { portalNamed } from '../data/backendData';
import { SAMPLE_PASSWORD } from '../sample/people/roster';
import type { RequestPattern } from './requestPattern';

export interface Answer<T> {
  status: number;
  headers: Headers;
  /** What a success holds, out of its envelope where there is one. */
  data: T;
  /** Of a failure. */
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
  call<T = unknown>(request: RequestPattern, options?: CallOptions): Promise<Answer<T>>;
  signIn(email: string, portal?: string): Promise<SessionRecord>;
  wait(time: number): void;
}

/** Measures run outside any test, and end the server themselves. */
export async function startTestServer(
  atEnd: (end: () => Promise<void>) => void = onTestFinished,
  serverId = 'tovalin-test',
): Promise<TestServer> {
  let waited = 0;
  const backend = await createBackend({
    serverId,
    publicApiUrl: 'https://api.tovalin.example',
    now: () => Date.now() + waited,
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
  ): Promise<Answer<T>> {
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
    const answer = isText ? await response.json() : Buffer.from(await response.arrayBuffer());
    return {
      status: response.status,
      headers: response.headers,
      data: isText && 'data' in answer ? answer.data : answer,
      code: answer.error?.code,
      details: answer.error?.details,
    };
  }

  return {
    backend,
    url,
    call,
    wait: (time) => {
      waited += time;
    },
    signIn: async (email, portal) => {
      const { data } = await call<SessionRecord | PortalSelection>('POST /auth/login', {
        body: { email, senha: SAMPLE_PASSWORD },
      });
      if (!('requires_portal_selection' in data)) return data;
      const empresa_id = portalNamed(backend.data, portal ?? '').id;
      const { selection_token } = data;
      const chosen = await call<SessionRecord>('POST /auth/selecionar-portal', {
        body: { selection_token, empresa_id },
      });
      return chosen.data;
    },
  };
}
