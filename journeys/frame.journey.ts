/*
 * Checks what surrounds the pages: the menu in wide and narrow windows, switching Portals, the
 * keyboard focus, the tab's title and the phone's banner. Tests that need special data or slow,
 * refused or held responses arrange them before the step concerned, then examine the menu, the
 * bottom navigation and the content through shared locators. A second browser shows what a device
 * without local copies gets, and the phone shows what is left without a connection.
 */
import type { Page } from '@playwright/test';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { Gate } from '../standins/backend/testing/gate';
import { changePortal, expect, signIn, signOut, test } from './harness';

const mainMenu = (page: Page) => page.getByRole('navigation', { name: 'Menu principal' });
const bottomNavigation = (page: Page) => page.getByRole('navigation', { name: 'Navegação mobile' });
const content = (page: Page) => page.getByRole('main');

test('after switching to another Portal, the menu uses that Portal’s vocabulary', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  await expect(mainMenu(page).getByRole('link', { name: 'Lojas' })).toBeVisible();
  await expect(mainMenu(page).getByRole('link', { name: 'Chamados' })).toBeVisible();

  await changePortal(page, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  await expect(page.getByText('Portal alterado com sucesso.')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Ipê Manutenção Predial' })).toBeVisible();
  await expect(mainMenu(page).getByRole('link', { name: 'Lojas' })).toBeHidden();
  // A menu that is still empty would also lack the old term, so this entry proves that the new
  // menu has been drawn.
  await expect(mainMenu(page).getByRole('link', { name: 'Usuários' })).toBeVisible();
});

test('the menu shows no default terms while the Portal’s vocabulary is loading', async ({
  page,
  otherBrowser,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  const targets = mainMenu(page).getByRole('link', { name: 'Lojas' });
  await expect(targets).toBeVisible();
  let words = backend.interference.holdResponse('GET /nomenclaturas');
  await page.reload();
  await words.arrived;
  // The vocabulary is still held back at this point, so the name has to come from the copy that
  // this browser kept from its first load.
  await expect(targets.locator('.MuiListItemText-root')).toHaveCSS('opacity', '1');
  words.release();

  // another device has no copy of the vocabulary yet
  words = backend.interference.holdResponse('GET /nomenclaturas');
  // A playback rate of 0 freezes CSS animations, so the names can't fade in merely because time
  // passes. It is set before signing in, so it already applies when the menu first appears.
  const devtools = await otherBrowser.context().newCDPSession(otherBrowser);
  await devtools.send('Animation.enable');
  await devtools.send('Animation.setPlaybackRate', { playbackRate: 0 });
  await signIn(otherBrowser, backend, 'beatriz@sabia.example');
  await words.arrived;
  // Picked by position, the fourth link counted from 0, because its name isn't known while the
  // vocabulary is missing. The last assertion confirms that it was the right entry.
  const nameOfTargets = mainMenu(otherBrowser).getByRole('link').nth(3).locator('.MuiListItemText-root');
  const awaiting = [nameOfTargets, content(otherBrowser)];
  for (const named of awaiting) await expect(named).toHaveCSS('opacity', '0');
  words.release();
  for (const named of awaiting) await expect(named).toHaveCSS('opacity', '1');
  await expect(nameOfTargets).toHaveText('Lojas');
});

test('the sign-out button stays visible if the Portal and the user have very long names', async ({
  page,
  backend,
}) => {
  // The names are lengthened in the backend's data before signing in, so the page receives only
  // the long ones.
  for (const portal of backend.data.portals.values()) portal.nome += ' e Serviços Gerais do Nordeste Ltda.';
  for (const account of backend.data.accounts.values()) account.nome += ' de Albuquerque Cavalcanti';
  await signIn(page, backend, 'fernanda@sabia.example', 'Ipê');
  const logo = await page.getByAltText('Logo do Portal').boundingBox();
  const firstPlace = await mainMenu(page).getByRole('link').first().boundingBox();
  // The logo must end above the first entry of the menu: with y = 16 and a height of 40, that
  // entry has to start below 56.
  expect((logo?.y ?? 0) + (logo?.height ?? 0)).toBeLessThan(firstPlace?.y ?? 0);
  for (const width of [900, 620, 320]) {
    await page.setViewportSize({ width, height: 600 });
    // A ratio of 1 requires the whole button to be in the viewport, so one that is partly pushed
    // out fails. The window is resized without a reload, so the layout has to adapt by itself.
    await expect(page.getByRole('button', { name: 'Sair' })).toBeInViewport({ ratio: 1 });
  }
});

test('in a low window, the menu scrolls to the entry of the current page', async ({ page, backend }) => {
  await page.setViewportSize({ width: 1280, height: 500 });
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/auditoria');
  await expect(page.getByAltText('Logo do Portal')).toBeVisible();
  // This assertion doesn't scroll anything itself, so it passes only if the menu has already moved
  // to the entry.
  await expect(mainMenu(page).getByRole('link', { name: 'Auditoria' })).toBeInViewport({ ratio: 1 });
});

test('the user stays on the same page if the server refuses to switch to another Portal', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  await mainMenu(page).getByRole('link', { name: 'Lojas' }).click();
  backend.interference.refuse('POST /auth/trocar-portal', 403, 'FORBIDDEN');
  await changePortal(page, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  await expect(page.getByRole('alert')).toBeVisible();
  // The button still shows the first Portal and can be used again, so a refused switch leaves the
  // user free to try once more.
  await expect(page.getByRole('button', { name: 'Mercados Sabiá' })).toBeEnabled();
  await expect(page).toHaveURL(/\/alvos$/);
});

test('a user at the session limit of another Portal can enter it by ending a session there', async ({
  page,
  backend,
}) => {
  const [priscila, fernanda] = ['priscila@ipe.example', 'fernanda@sabia.example'].map(
    (email) => getAccountByEmail(backend.data, email).id,
  );
  // Handing the sessions of one account to the other makes the second one reach its limit in the
  // Portal it will switch to. This has to happen before the switch is tried.
  for (const session of backend.data.sessions.values()) {
    if (session.usuario_id === priscila) session.usuario_id = fernanda ?? '';
  }
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  await changePortal(page, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  // Several sessions may be offered, and ending one is enough. The switch then has to complete
  // without the user choosing the Portal again.
  await page.getByRole('button', { name: 'Desconectar e entrar' }).first().click();
  await expect(page.getByText('Portal alterado com sucesso.')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByRole('button', { name: 'Ipê Manutenção Predial' })).toBeVisible();
});

test('a menu that the user has collapsed is also collapsed in another browser', async ({
  page,
  otherBrowser,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.getByRole('button', { name: 'Recolher menu lateral' }).click();
  await expect(mainMenu(page).getByText('Lojas')).toBeHidden();
  // a collapsed entry keeps its accessible name
  await expect(mainMenu(page).getByRole('link', { name: 'Lojas' })).toBeVisible();
  // The other browser can only learn of the collapsed menu from the server, so the test waits
  // until the preference has been sent before signing in there. Exactly one request is expected
  // for the one click.
  await expect
    .poll(() => backend.log.matching('PUT /ui-preferences/layout/sidebar-collapsed'))
    .toHaveLength(1);

  await signIn(otherBrowser, backend, 'beatriz@sabia.example');
  await expect(otherBrowser.getByRole('button', { name: 'Expandir menu lateral' })).toBeVisible();
});

test('a keyboard user can skip the menu, and gets the focus in the content of a new page', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  // The reload drops the focus left over from signing in, so the first Tab starts at the top of
  // the page, where the button for skipping the menu has to come first.
  await page.reload();
  await expect(mainMenu(page)).toBeVisible();
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Ir para o conteúdo' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(content(page)).toBeFocused();

  // Focusing the link takes the focus out of the content, so the last check can't pass on what the
  // skip button did before.
  await mainMenu(page).getByRole('link', { name: 'Lojas' }).focus();
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/\/alvos$/);
  await expect(content(page)).toBeFocused();
});

test('the browser tab shows the heading of the current page, and only the program’s name after signing out', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await mainMenu(page).getByRole('link', { name: 'Lojas' }).click();
  await expect(page).toHaveTitle('Lojas – Tovalin');
  const target = page.getByRole('cell', { name: /^Atacado Sabiá/ }).first();
  // Read before the click, since the click leaves the list, and the title of the next page is
  // compared with this name.
  const name = await target.innerText();
  await target.click();
  await expect(page).toHaveTitle(`${name} – Tovalin`);
  await page.goBack();
  await expect(page).toHaveTitle('Lojas – Tovalin');
  await signOut(page);
  await expect(page).toHaveTitle('Tovalin');
});

test('on a narrow screen, the menu closes after the user has opened a page from it', async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.getByRole('button', { name: 'Abrir menu lateral' }).click();
  await page.getByRole('button', { name: 'Fechar menu' }).press('Enter');
  await expect(mainMenu(page)).toBeHidden();
  await page.getByRole('button', { name: 'Abrir menu lateral' }).click();
  // In a narrow window, this entry is left out of the menu, because the bottom navigation offers
  // it, as the click further down shows.
  await expect(mainMenu(page).getByRole('link', { name: 'Lojas' })).toBeHidden();
  await mainMenu(page).getByRole('link', { name: 'Usuários' }).click();
  await expect(page).toHaveURL(/\/usuarios$/);
  await expect(mainMenu(page)).toBeHidden();
  await bottomNavigation(page).getByRole('button', { name: 'Lojas' }).click();
  await expect(page).toHaveURL(/\/alvos$/);

  // the menu can be opened while a page is loading, and stays open when that is shown
  const files = new Gate();
  // Holding back the scripts keeps the next page loading after its link has been clicked. That
  // click closes the menu, so it can be opened again before the page is there.
  await page.route('**/assets/*.js', (route) => files.opened.then(() => route.continue()));
  await page.getByRole('button', { name: 'Abrir menu lateral' }).click();
  await mainMenu(page).getByRole('link', { name: 'Auditoria' }).click();
  await page.getByRole('button', { name: 'Abrir menu lateral' }).click();
  await mainMenu(page).getByRole('link', { name: 'Usuários' }).focus();
  files.open();
  await expect(page.getByText('Consulta somente leitura dos eventos')).toBeVisible();
  // A new page normally takes the focus into its content. It must not do so here, as the user is
  // already busy in the menu that was opened in the meantime.
  await expect(mainMenu(page).getByRole('link', { name: 'Usuários' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByText('Usuários do Portal, perfis de acesso')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Consulta somente leitura dos eventos')).toBeVisible();
  await expect(mainMenu(page)).toBeHidden();
});

test('the phone announces new executions in a banner, and shows the Portal’s logo offline', async ({
  phone,
  backend,
}) => {
  await phone.open('/login');
  await signIn(phone.page, backend, 'joao@sabia.example');
  const places = bottomNavigation(phone.page);
  await places.getByRole('button', { name: 'Lojas' }).click();
  await expect(phone.page).toHaveURL(/\/alvos$/);
  // the list of executions hides the banner until the next screen has replaced it
  await expect(phone.page.getByRole('searchbox', { name: 'Buscar lojas' })).toBeVisible();

  const { id: portalId } = getPortalByName(backend.data, 'Mercados Sabiá');
  const { id: userId } = getAccountByEmail(backend.data, 'joao@sabia.example');
  // The function runs in the phone's browser and can't see the test's variables, so the key is
  // passed in as an argument. The two events report 2 and 1 executions, and the banner has to add
  // them up to 3 instead of showing only the latest count.
  await phone.page.evaluate((contextKey) => {
    for (const count of [2, 1]) {
      const detail = { contextKey, count };
      window.dispatchEvent(new CustomEvent('tovalin-new-executions-banner', { detail }));
    }
  }, `tovalin-prod:${portalId}:${userId}`);
  await expect(phone.page.getByTestId('new-executions-banner')).toContainText('3 novos chamados atribuídos');
  await phone.page.getByRole('button', { name: 'Ver' }).click();
  await expect(phone.page).toHaveURL(/\/minha-rotina$/);
  await expect(phone.page.getByTestId('new-executions-banner')).toBeHidden();

  // Each route differs from the page that is open, so both must cause a navigation. The path is
  // opened as it is; from the full address on another host, only the path is used, and the phone
  // stays on its own host.
  for (const [route, page] of [
    ['/alvos', /alvos$/],
    ['https://elsewhere.example/minha-rotina', /phone\.localhost:\d+\/minha-rotina$/],
  ] as const) {
    await phone.page.evaluate((opened) => {
      window.dispatchEvent(new CustomEvent('tovalin-notification-open', { detail: { route: opened } }));
    }, route);
    await expect(phone.page).toHaveURL(page);
  }

  // The connection is cut only when the phone has become idle, so that nothing the page needs
  // offline is still being loaded. The reload then has to manage with what the phone has kept.
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await phone.page.reload();
  await expect(phone.page.getByText('Mercados Sabiá')).toBeVisible();
  await expect(phone.page.getByAltText('Ícone do Portal')).toBeVisible();

  // what the page couldn't load offline is loaded as soon as there is a connection
  await phone.setFlightMode(false);
  await expect(places.getByRole('button', { name: 'Lojas' })).toBeVisible();
});
