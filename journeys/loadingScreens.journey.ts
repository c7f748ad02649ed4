/*
 * Intercepts the script files that screens are loaded from, to stretch the moment between choosing
 * a screen and seeing it. A file is either left unanswered or cut off on command, while the tests
 * use the menu, the back button or a filter of the screen still shown. The address and the visible
 * elements tell which screen has won.
 */
import { expect, signIn, test } from './harness';

test('the menu stays usable if the next screen loads slowly or cannot be loaded', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  const shown = page.getByRole('heading', { name: 'Dashboard' });
  await expect(shown).toBeVisible();
  const menu = page.getByRole('navigation', { name: 'Menu principal' });
  // The empty function satisfies the compiler. The promise below runs its callback at once, so the
  // real one is in place before anything can call it.
  let breakConnection = () => {};
  const isBroken = new Promise<void>((resolve) => {
    breakConnection = resolve;
  });
  // One handler plays both cases: the request hangs like a slow connection until `breakConnection`
  // is called, and is then aborted.
  await page.route('**/assets/ClassificationsGrid-*.js', (route) => isBroken.then(() => route.abort()));
  await menu.getByRole('link', { name: 'Formatos' }).click();
  await expect(page.getByRole('progressbar', { name: 'Carregando...' })).toBeVisible();
  await expect(shown).toBeVisible();

  breakConnection();
  await expect(page.getByRole('alert')).toContainText('Não foi possível abrir esta tela.');
  await menu.getByRole('link', { name: 'Lojas' }).click();
  await expect(page).toHaveURL('/alvos');
  await expect(page.getByRole('alert')).toBeHidden();

  // The script can be fetched again from here on, but the screen must still offer "Recarregar"
  // after going back.
  await page.unrouteAll();
  await page.goBack();
  await page.getByRole('button', { name: 'Recarregar' }).click();
  await expect(page.getByRole('heading', { name: 'Formatos' })).toBeVisible();
});

test('the phone’s back button cancels the opening of a screen that is still loading', async ({
  phone,
  backend,
}) => {
  await phone.open('/login');
  await signIn(phone.page, backend, 'joao@sabia.example');
  await expect(phone.page).toHaveURL(/\/minha-rotina$/);
  // the screen lock covers the app after the sign-in, which would count as leaving it below
  await phone.waitUntilIdle();
  // A handler that does nothing leaves the request pending, so the profile screen keeps loading
  // until the test ends.
  await phone.page.route('**/assets/ProfilePage-*.js', () => {});
  await phone.page.getByRole('button', { name: 'Meu perfil' }).click();
  await phone.page.getByRole('menuitem', { name: 'Meu perfil' }).click();
  await expect(phone.page.getByRole('progressbar', { name: 'Carregando...' })).toBeVisible();
  // Turns an event that nobody could see into text on the page. If the back button left the app
  // instead of cancelling, this text would give it away.
  await phone.page.evaluate(() => {
    window.addEventListener('tovalin-connectivity', () => document.body.append('Fora do aplicativo'));
  });
  await phone.pressBack();
  await expect(phone.page).toHaveURL(/\/minha-rotina$/);
  await expect(phone.page.getByRole('progressbar', { name: 'Carregando...' })).toBeHidden();
  await expect(phone.page.getByText('Fora do aplicativo')).toBeHidden();
});

test('a filter tapped while a form or target is opening does not replace the parameters of its address', async ({
  phone,
  backend,
}) => {
  // Taking `page` out once is fine as long as the test doesn't call `killAndReopen`, which
  // replaces it.
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  await page.route(/\/assets\/(ExecutionRunnerRoute|TargetDetailPage)-/, () => {});

  await page
    .getByText(/^Chamado #/)
    .nth(1)
    .tap();
  await expect(page).toHaveURL(/\/executar\?/);
  // Read after the wait above, when the address already belongs to the form although the list is
  // still on screen and can be tapped.
  const form = page.url();
  await page.getByRole('button', { name: /^Em atraso/ }).tap();
  expect(page.url()).toBe(form);

  // A full page load drops the form that is still opening. The route stays in force, so the
  // target's screen will hang in the same way.
  await phone.open('/alvos');
  await page.getByRole('button', { name: 'Sabiá' }).first().tap();
  await expect(page).toHaveURL(/\/alvos\/.+\?/);
  const target = page.url();
  await page.getByRole('searchbox', { name: 'Buscar lojas' }).press('a');
  expect(page.url()).toBe(target);
});
