import { expect, signIn, test } from './harness';

test('on a slow line the screen stays and a line shows that the next one comes; when it cannot, the frame still leads on', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  const menu = page.getByRole('navigation', { name: 'Menu principal' });
  let breakConnection = () => {};
  await page.route('**/assets/ClassificationsGrid-*.js', (route) => {
    breakConnection = () => route.abort();
  });
  await menu.getByRole('link', { name: 'Formatos' }).click();
  await expect(page.getByRole('progressbar', { name: 'Carregando...' })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Esta tela ainda não está disponível.' })).toBeVisible();

  breakConnection();
  await expect(page.getByRole('alert')).toContainText('Não foi possível abrir esta tela.');
  await menu.getByRole('link', { name: 'Lojas' }).click();
  await expect(page).toHaveURL('/alvos');
  await expect(page.getByRole('alert')).toBeHidden();

  await page.unrouteAll();
  await page.goBack();
  await page.getByRole('button', { name: 'Recarregar' }).click();
  await expect(page.getByRole('heading', { name: 'Formatos' })).toBeVisible();
});
