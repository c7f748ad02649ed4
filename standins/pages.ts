import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { extname, join, normalize, sep } from 'node:path';
import { build, createServer as createViteServer } from 'vite';

const projectRoot = join(import.meta.dirname, '..');

/** Serves the client's pages, from the sources during development or from the build. */
export interface Pages {
  securityPolicy: string;
  entryHtml(url: string): Promise<string>;
  /** Resolves to false if there is no such file. */
  serveFile(request: IncomingMessage, response: ServerResponse): Promise<boolean>;
  close(): Promise<void>;
}

const readReadme = () => readFile(join(projectRoot, 'README.md'), 'utf8');

const CROSS_ORIGIN_HEADERS = [
  'Access-Control-Allow-Methods',
  'Access-Control-Allow-Headers',
  'Access-Control-Expose-Headers',
];

/**
 * Reads the CORS headers from the README, where they are documented for web servers. The stand-in sends exactly these,
 * so a header that the README lacks shows up here and not on a customer's phone.
 */
export async function readCrossOriginHeaders(): Promise<Map<string, string>> {
  const lines = (await readReadme()).matchAll(/^(Access-Control-[\w-]+): (.+)$/gm);
  const headers = new Map(Array.from(lines, ([, name = '', value = '']) => [name, value]));
  const missing = CROSS_ORIGIN_HEADERS.filter((name) => !headers.has(name));
  if (missing.length > 0) throw new Error(`The README doesn't list the CORS headers ${missing.join(', ')}.`);
  return headers.set('Access-Control-Allow-Origin', '*').set('Access-Control-Max-Age', '600');
}

/** The content security policy that the README requires of web servers, so that everything is tested with it. */
async function readSecurityPolicy(): Promise<string> {
  const readme = await readReadme();
  const [policy] = /^default-src [^`]+/m.exec(readme) ?? [];
  if (!policy) throw new Error('The README names no content security policy.');
  return policy.trim().replaceAll('\n', ' ');
}

/** Serves the sources with Vite, and reloads the page when they change. */
export async function createDevelopmentPages(server: Server): Promise<Pages> {
  // allows the scripts that Vite adds to the page
  const nonce = randomBytes(16).toString('base64');
  const vite = await createViteServer({
    root: projectRoot,
    appType: 'custom',
    html: { cspNonce: nonce },
    server: { middlewareMode: true, hmr: { server }, allowedHosts: ['phone.localhost'] },
  });
  return {
    securityPolicy: `${await readSecurityPolicy()}; script-src 'self' 'nonce-${nonce}'`,
    entryHtml: async (url) =>
      vite.transformIndexHtml(url, await readFile(join(projectRoot, 'index.html'), 'utf8')),
    serveFile: (request, response) =>
      new Promise((resolve) => {
        response.once('finish', () => resolve(true));
        vite.middlewares(request, response, () => resolve(false));
      }),
    close: () => vite.close(),
  };
}

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
};

/** Serves the files of `npm run build`, as any web server would. */
export async function createBuiltPages(): Promise<Pages> {
  const folder = join(projectRoot, 'dist');
  return {
    securityPolicy: await readSecurityPolicy(),
    entryHtml: () => readFile(join(folder, 'index.html'), 'utf8'),
    serveFile: async (request, response) => {
      const path = normalize(join(folder, new URL(request.url ?? '/', 'http://localhost').pathname));
      const type = CONTENT_TYPES[extname(path)];
      if (!path.startsWith(folder + sep) || !type) return false;
      const content = await readFile(path).catch(() => null);
      if (!content) return false;
      const kept = path.startsWith(join(folder, 'assets'))
        ? 'public, max-age=31536000, immutable'
        : 'no-cache';
      response.writeHead(200, { 'content-type': type, 'cache-control': kept }).end(content);
      return true;
    },
    close: async () => {},
  };
}

/** The stand-in shell as one classic script, so that it runs before the page's first module. */
export async function bundlePhoneShell(): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    build: {
      write: false,
      minify: false,
      rolldownOptions: {
        input: join(projectRoot, 'standins/phone/shell.ts'),
        output: { format: 'iife' },
      },
    },
  });
  const bundle = Array.isArray(result) ? result[0] : result;
  const script =
    bundle && 'output' in bundle ? bundle.output.find((file) => file.type === 'chunk') : undefined;
  if (script?.type !== 'chunk') throw new Error('The phone shell could not be bundled.');
  return script.code;
}
