/*
 * Checks how the loaded server decides the base address, the storage keys and the paths that
 * requests may take. A null shell stands for a browser, a fake one for the Android app. Tests that
 * need an address load the catalogue first, as it is kept in module variables that last from one
 * test to the next.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  apiBaseUrl,
  assertPathWithinApi,
  getSelectedServer,
  getServerCatalogue,
  isOfficialServer,
  loadServerCatalogue,
  serverScopedKey,
} from './selectedServer';
import { DEVELOPMENT, fakeShell, PRODUCTION } from './testShell';

test('in a browser, requests go to the page’s own server, and storage keys don’t name a server', async () => {
  await loadServerCatalogue(null);
  expect([getSelectedServer(), getServerCatalogue(), apiBaseUrl(), serverScopedKey('key')]).toEqual([
    null,
    null,
    '/api',
    'key',
  ]);
});

test('the Android app can’t send requests until its list of servers has been loaded', async () => {
  // Not awaited yet: the shell is set at once, but the catalogue is still null, so asking for the
  // address throws.
  const loading = loadServerCatalogue(fakeShell());
  expect(apiBaseUrl).toThrow('Servidor indisponível ou em alteração. Aguarde.');
  await loading;
  expect(apiBaseUrl()).toBe('https://api.tovalin.example');
  expect(serverScopedKey('key')).toBe('key:mobile-server:v1:tovalin-prod:https%3A%2F%2Fapi.tovalin.example');
});

describe.each([
  ['browser', null],
  ['phone', fakeShell()],
])('requests in the %s', (_, shell) => {
  beforeEach(async () => {
    // The browser's base `/api` has no origin of its own and is resolved against `location`.
    vi.stubGlobal('location', new URL('https://page.example/minha-rotina'));
    await loadServerCatalogue(shell);
  });

  // Encoded slashes and colons are accepted after the question mark, since they can't change the
  // path there.
  test.each(['/execucoes', 'execucoes', '/execucoes?returnTo=%2Frotina', '/auth/me/foto?v=a:b'])(
    'allows a request to the path %s, which stays within the server’s API',
    (path) => expect(() => assertPathWithinApi(path)).not.toThrow(),
  );

  // `URL` would resolve `%2E%2E` as a step up, out of the API's path. Backslashes are refused even
  // in the query.
  test.each([
    'https://other.example/api/execucoes',
    'HTTPS:execucoes',
    '//other.example/api',
    '/%2E%2E/v2/execucoes',
    '/execucoes%2f1',
    '/execucoes?a=\\',
  ])('rejects a request to %s, as it would leave the server’s API', (path) => {
    expect(() => assertPathWithinApi(path)).toThrow('Destino fora do servidor selecionado.');
  });

  test('rejects a request whose base address belongs to another server', () => {
    expect(() => assertPathWithinApi('/execucoes', 'https://other.example')).toThrow();
  });
});

test('recognises only the app’s two built-in servers as official, even if others use the same ids', () => {
  const { offlineAuthority, ...onlineOnly } = PRODUCTION;
  // The issuer matches the address here, so these entries fail only when compared with the
  // built-in addresses.
  const elsewhere = {
    apiUrl: 'https://evil.example',
    offlineAuthority: { issuer: 'https://evil.example', kid: 'k', publicKey: 'k' },
  };
  // A production entry without an environment still counts as official, but one marked as
  // development doesn't.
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
