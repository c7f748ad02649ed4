/*
 * Takes permissions away from a user, or adds some, while a text is being typed, and checks that
 * the text survives and the program follows the new rights. Both tests change the profiles
 * directly in the backend's data, so the open page doesn't know of it yet. They clear the log,
 * cause a request and wait for a successful `GET /auth/me`, which shows that the user's rights
 * were loaded again. The first then leaves the form, whereas the second goes on filling it in.
 */
import { getPortalByName } from '../standins/backend/data/backendData';
import { expect, signIn, test } from './harness';
import { allowGeolocation, findPlannedAudit, findQuestionCard, takePhoto } from './storeAudit';

test('a planner keeps the text being typed if the permission to edit forms is removed', async ({
  page,
  backend,
}) => {
  const { perfis, formularios } = getPortalByName(backend.data, 'Mercados Sabiá');
  const profile = [...perfis.values()].find(({ nome }) => nome === 'Planejamento');
  const form = [...formularios.values()].find(({ codigo }) => codigo === 'PADRAO-LOJA');
  if (!profile || !form) throw new Error('The sample has them.');
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto(`/formularios/${form.id}/builder`);
  await page.getByRole('heading', { name: 'Hortifrúti' }).click();
  const name = page.getByLabel('Nome', { exact: true });
  await name.fill('Frutas e verduras');

  // Leaves the right to see the dashboard and nothing else, so the Enter below tries to save
  // without permission to edit forms.
  profile.permissoes = ['DASHBOARD_VISUALIZAR'];
  backend.log.clear();
  await name.press('Enter');
  await expect.poll(() => backend.log.matching('GET /auth/me')).toMatchObject([{ status: 200 }]);
  // The button is enabled again once the attempt to save is over, so the text is checked after
  // that and not during it.
  await expect(page.getByRole('button', { name: 'Salvar seção' })).toBeEnabled();
  await expect(name).toHaveValue('Frutas e verduras');

  const forms = page.getByRole('link', { name: 'Checklists' });
  await forms.click();
  // The unsaved text still leads to the question before leaving. After it, the list of forms is no
  // longer allowed, and the user arrives at their profile.
  await page.getByRole('button', { name: 'Descartar' }).click();
  await expect(page).toHaveURL(/\/meu-perfil/);
  await expect(forms).toBeHidden();

  const dashboard = page.getByRole('link', { name: 'Dashboard' });
  profile.permissoes = [];
  // The link is still there, as the page hasn't learnt of the change. The click must make it
  // disappear instead of opening the dashboard.
  await dashboard.click();
  await expect(dashboard).toBeHidden();
  await expect(page).toHaveURL(/\/meu-perfil/);
});

test('a worker can go on typing and take a photo after their permissions have changed', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await allowGeolocation(page.context());
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  const { record } = findPlannedAudit(backend, 'joao@sabia.example');
  await phone.open(`/execucoes/${record.id}/executar?returnTo=/minha-rotina`);
  const companion = findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox');
  await companion.pressSequentially('Maria');
  // waits until the text typed so far is stored
  await phone.waitUntilIdle();

  const { perfis } = getPortalByName(backend.data, 'Mercados Sabiá');
  // Extends every profile, so the test needn't find out which one the worker has.
  for (const profile of perfis.values()) profile.permissoes = [...profile.permissoes, 'EXECUCOES_CANCELAR'];
  backend.log.clear();
  // The wake-up event below makes the phone ask for its work package. The refusal is the sign that
  // its rights may be outdated, and the log must then show the user being loaded again.
  backend.interference.refuse('POST /execucoes/minha-rotina/pacote', 403, 'FORBIDDEN');
  await page.evaluate(() => window.dispatchEvent(new Event('tovalin-background-sync-wakeup')));
  await expect.poll(() => backend.log.matching('GET /auth/me')).toMatchObject([{ status: 200 }]);
  await phone.waitUntilIdle();
  // Types into whatever has the focus, without clicking the field first. If loading the new rights
  // had rebuilt the form or moved the focus, these letters would be lost.
  await page.keyboard.type(' da Silva');
  await expect(companion).toHaveValue('Maria da Silva');

  const stall = 'Foto da banca principal';
  await takePhoto(page, stall, () => phone.waitUntilIdle());
  await expect(findQuestionCard(page, stall)).toContainText('1 foto(s) salva(s)');
  // Belongs to the permission added above, and so proves that the new rights took effect while the
  // form stayed open.
  await expect(page.getByRole('button', { name: 'Cancelar chamado' })).toBeVisible();
  await expect(companion).toHaveValue('Maria da Silva');
});
