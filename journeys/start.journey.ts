/*
 * Checks what happens when the app starts: the phone app with an invalid list of servers, and
 * browser tabs whose access token has expired. The first test alters the setup before the app
 * reads it, and the second lets two tabs renew their session at the same time. Both judge the
 * result by the requests in the backend's log as well as by the page.
 */
import type { PhoneSetup } from '../standins/phone/setup';
import { expect, signIn, test } from './harness';

test('the app shows an error and sends no request if the phone’s list of servers is invalid', async ({
  phone,
  backend,
}) => {
  // Has to be registered before `open`, as it must run ahead of the page's own scripts. The
  // accessor then catches the assignment of the setup and replaces each server's address with an
  // unencrypted one.
  await phone.page.addInitScript(() => {
    let setup: PhoneSetup;
    Object.defineProperty(window, 'tovalinPhoneSetup', {
      get: () => setup,
      set: (sound: PhoneSetup) => {
        setup = {
          ...sound,
          servers: sound.servers.map((entry) => ({ ...entry, webUrl: 'http://open.example' })),
        };
      },
    });
  });
  await phone.open();
  await expect(phone.page.locator('body')).toHaveText(
    'Não foi possível validar a configuração segura do servidor. Dados locais preservados. Feche e reabra o aplicativo ou contate o suporte.',
  );
  expect(backend.log.entries).toEqual([]);
});

test('two tabs with an expired access token share a single token refresh', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  const tabs = [page, await context.newPage()];
  await tabs[1]?.goto('/');
  // leaves both pages, as anything still loading would renew the access token
  for (const tab of tabs) await tab.goto('about:blank');

  backend.expireAccessTokens();
  backend.log.clear();
  await Promise.all(tabs.map((tab) => tab.goto('/')));
  // Counts successful reads only, one per tab. Reads refused because of the expired token don't
  // matter.
  await expect
    .poll(() => backend.log.matching('GET /auth/me').filter(({ status }) => status === 200))
    .toHaveLength(2);
  expect(backend.log.matching('POST /auth/refresh')).toHaveLength(1);

  backend.expireAccessTokens();
  // refuses both tabs, as either may ask first
  backend.interference.refuse('POST /auth/refresh', 401, 'INVALID_REFRESH_TOKEN', tabs.length);
  await page.reload();
  for (const tab of tabs) await expect(tab).toHaveURL(/\/login/);
});
