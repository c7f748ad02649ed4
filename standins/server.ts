/**
 * One web server with everything that the pages need: the backend under /api and, on the phone's host, the Android
 * shell. Each server that the phone can select has its own backend, with other data and sessions. Phones reach the
 * backends at another origin.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import packageJson from '../package.json' with { type: 'json' };
import { type Backend, createBackend } from './backend/backend';
import {
  bundlePhoneShell,
  createBuiltPages,
  createDevelopmentPages,
  type Pages,
  readCrossOriginHeaders,
} from './pages';
import type { PhoneSetup } from './phone/setup';

const CATALOGUE = [
  {
    id: 'tovalin-prod',
    name: 'Produção',
    environment: 'production',
    apiUrl: process.env.VITE_API_PRODUCTION ?? 'https://api.tovalin.example',
  },
  {
    id: 'tovalin-dev',
    name: 'Homologação',
    environment: 'development',
    apiUrl: process.env.VITE_API_DEVELOPMENT ?? 'https://api-dev.tovalin.example',
  },
] as const;

export type ServerId = (typeof CATALOGUE)[number]['id'];

const PHONE_HOST = 'phone.localhost';
const PHONE_SHELL_PATH = '/phone-shell.js';

interface ServerOptions {
  /** 0 for any free port. */
  port: number;
  pages: 'development' | 'built';
  size?: 'normal' | 'large';
}

export interface StandInServer {
  url: string;
  phoneUrl: string;
  backend(id?: ServerId): Promise<Backend>;
  /** Deletes all data: the next request starts new backends. */
  resetBackends(): Promise<void>;
  close(): Promise<void>;
}

export async function startServer(options: ServerOptions): Promise<StandInServer> {
  const backends = new Map<ServerId, Promise<Backend>>();
  let pages: Pages;
  let builtShell: Promise<string> | undefined;

  function backend(id: ServerId = 'tovalin-prod'): Promise<Backend> {
    const running = backends.get(id);
    if (running) return running;
    const entry = CATALOGUE.find((server) => server.id === id);
    if (!entry) return Promise.reject(new Error(`There is no server "${id}".`));
    const started = createBackend({
      serverId: id,
      publicApiUrl: entry.apiUrl,
      size: options.size,
      // "whole" shows screens with complete responses, for comparison
      isSparing: process.env.STANDIN_RESPONSES !== 'whole',
    });
    backends.set(id, started);
    return started;
  }

  async function resetBackends() {
    const ended = [...backends.values()];
    backends.clear();
    await Promise.all(ended.map(async (running) => (await running).close()));
  }

  /** Addresses of the backends for phones, with another origin than the pages. */
  const standIns = () =>
    CATALOGUE.map(({ id, apiUrl }) => ({ apiUrl, url: `http://${id}.localhost:${port()}/api` }));

  async function phoneSetup(): Promise<PhoneSetup> {
    const servers = await Promise.all(
      CATALOGUE.map(async (entry) => ({
        ...entry,
        webUrl: entry.apiUrl.replace('//api', '//app'),
        offlineAuthority: (await backend(entry.id)).authority,
      })),
    );
    return { appVersion: packageJson.version, servers, selectedId: CATALOGUE[0].id, standIns: standIns() };
  }

  async function entryPage(url: string, isPhone: boolean): Promise<string> {
    const html = await pages.entryHtml(url);
    if (!isPhone) return html;
    return html.replace('<head>', `<head><script src="${PHONE_SHELL_PATH}"></script>`);
  }

  /** The same policy as for browsers, but with the stand-ins instead of the real APIs. */
  function phonePolicy(): string {
    let policy = pages.securityPolicy;
    for (const { apiUrl, url } of standIns()) policy = policy.replace(apiUrl, new URL(url).origin);
    return policy;
  }

  async function respond(request: IncomingMessage, response: ServerResponse) {
    const { url = '/', headers } = request;
    const isPhone = headers.host?.startsWith(PHONE_HOST) ?? false;
    if ((url === '/api' || url.startsWith('/api/')) && !isPhone) {
      const calledByPhone = CATALOGUE.find(({ id }) => headers.host?.startsWith(`${id}.localhost`));
      if (calledByPhone) response.setHeaders(crossOriginHeaders);
      if (request.method === 'OPTIONS') {
        response.writeHead(204).end();
        return;
      }
      request.url = url.slice('/api'.length) || '/';
      (await backend(calledByPhone?.id)).handle(request, response);
      return;
    }
    if (url === PHONE_SHELL_PATH) {
      if (options.pages === 'development') builtShell = undefined;
      builtShell ??= bundlePhoneShell();
      const setup = `window.tovalinPhoneSetup = ${JSON.stringify(await phoneSetup())};`;
      response
        .writeHead(200, { 'content-type': 'text/javascript; charset=utf-8', 'cache-control': 'no-cache' })
        .end(setup + (await builtShell));
      return;
    }
    const { accept = '*/*' } = request.headers;
    const isNavigation = accept.includes('text/html');
    if (!isNavigation && (await pages.serveFile(request, response))) return;
    // command-line tools get a page, too; missing scripts, which have a file extension, get a 404
    const takesPage = accept === '*/*' && /^\/(?!api\/)[^.]*$/.test(url);
    if (!isNavigation && !takesPage) {
      response.writeHead(404).end();
      return;
    }
    response
      .writeHead(200, {
        'content-type': 'text/html; charset=utf-8',
        'cache-control': 'no-cache',
        'content-security-policy': isPhone ? phonePolicy() : pages.securityPolicy,
        'cross-origin-opener-policy': 'same-origin',
      })
      .end(await entryPage(url, isPhone));
  }

  const crossOriginHeaders = await readCrossOriginHeaders();
  // Node.js aborts requests after five minutes, but a photo takes longer on a slow connection
  const server = createServer({ requestTimeout: 0 }, (request, response) => {
    respond(request, response).catch((failure: unknown) => {
      console.error(failure);
      if (!response.headersSent) response.writeHead(500);
      response.end();
    });
  });
  pages = options.pages === 'development' ? await createDevelopmentPages(server) : await createBuiltPages();
  const port = () => (server.address() as AddressInfo).port;
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(options.port, '127.0.0.1', resolve);
  });

  return {
    url: `http://localhost:${port()}`,
    phoneUrl: `http://${PHONE_HOST}:${port()}`,
    backend,
    resetBackends,
    close: async () => {
      await pages.close();
      await resetBackends();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
