import { expect, test } from 'vitest';
import {
  apiBaseUrl,
  assertWithinSelectedServer,
  getSelectedServer,
  getServerCatalogue,
  isOfficialServer,
  loadServerCatalogue,
  serverScopedKey,
} from './selectedServer';
import { DEVELOPMENT, fakeShell, PRODUCTION } from './testShell';

test('a browser speaks to its own origin and keeps plain keys', async () => {
  await loadServerCatalogue(null);
  expect([getSelectedServer(), getServerCatalogue(), apiBaseUrl(), serverScopedKey('key')]).toEqual([
    null,
    null,
    '/api',
    'key',
  ]);
});

test('the phone speaks to nobody until its catalogue is checked, then to the selected server', async () => {
  const loading = loadServerCatalogue(fakeShell());
  expect(apiBaseUrl).toThrow('Servidor indisponível ou em alteração. Aguarde.');
  await loading;
  expect(apiBaseUrl()).toBe('https://api.tovalin.example');
  expect(serverScopedKey('key')).toBe('key:mobile-server:v1:tovalin-prod:https%3A%2F%2Fapi.tovalin.example');
});

const server = { ...PRODUCTION, apiUrl: 'https://api.example/v1' };

test.each(['/execucoes', 'execucoes', '/execucoes?returnTo=%2Frotina', '/auth/me/foto?v=a:b'])(
  'a request may go to %s',
  (path) => expect(() => assertWithinSelectedServer(server, path)).not.toThrow(),
);

test.each([
  'https://other.example/v1/execucoes',
  'HTTPS:execucoes',
  '//other.example/v1',
  '/../v2/execucoes',
  '/%2E%2E/v2/execucoes',
  '/execucoes%2f1',
  '/execucoes?a=\\',
])('a request may not go to %s', (path) => {
  expect(() => assertWithinSelectedServer(server, path)).toThrow('Destino fora do servidor selecionado.');
});

test('a request may not bring a base of its own', () => {
  expect(() => assertWithinSelectedServer(server, '/execucoes', 'https://api.example')).toThrow();
});

test('only the two servers of the build are official', () => {
  const { offlineAuthority, ...onlineOnly } = PRODUCTION;
  const elsewhere = {
    apiUrl: 'https://evil.example',
    offlineAuthority: { issuer: 'https://evil.example', kid: 'k', publicKey: 'k' },
  };
  const official = [PRODUCTION, DEVELOPMENT, { ...PRODUCTION, environment: undefined }];
  const others = [
    onlineOnly,
    { ...PRODUCTION, ...elsewhere },
    { ...DEVELOPMENT, ...elsewhere },
    { ...PRODUCTION, id: 'customer' },
    { ...PRODUCTION, environment: 'development' as const },
  ];
  expect(official.map(isOfficialServer)).toEqual([true, true, true]);
  expect(others.map(isOfficialServer)).toEqual([false, false, false, false, false]);
});
