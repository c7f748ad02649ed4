/** Phones and servers that respond differently from the usual stand-ins, but correctly: users must notice nothing. */
import { getPortalByName } from '../standins/backend/data/backendData';
import { expect, signIn, submitCredentials, test } from './harness';

// Set before each test opens its first page, so sign-in already gets the varied responses.
test.beforeEach(({ backend }) => {
  backend.variesResponses = true;
});

test('offline answers are sent even if the Android app returns its results in other valid formats', async ({
  phone,
  backend,
}) => {
  await phone.open('/login');
  // Needs an open page, as window.phone lives there, and must precede sign-in so that the calls
  // made from then on are answered in the other formats.
  await phone.page.evaluate(() => window.phone.respondInOtherWays(true));
  await signIn(phone.page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  const calls = await phone.page.evaluate(() => window.phone.calls().map(({ operation }) => operation));
  // A result that the app failed to understand could make it ask for the permission again.
  expect(calls.filter((operation) => operation === 'requestNotificationPermission')).toHaveLength(1);

  await phone.setFlightMode(true);
  // Restarting without a connection means that the list can only come from what the phone has
  // stored.
  await phone.killAndReopen('/minha-rotina');
  const { page } = phone;
  const note = page.getByRole('button', { name: /#\d/ }).filter({ hasText: 'Anotação de visita' }).first();
  // Drops the leading zeros: “#0042” gives 42. Without a match the result is NaN, which equals no
  // number, so the search below finds nothing and the poll fails.
  const number = Number(/#0*(\d+)/.exec(await note.innerText())?.[1]);
  await note.tap();
  await page.getByRole('textbox', { name: 'Com quem você falou?' }).fill('Gerente');
  await page.getByRole('textbox', { name: 'Assunto principal' }).fill('Escala');
  await page.getByRole('button', { name: 'Finalizar' }).tap();
  await expect(page.getByRole('button', { name: 'Fila de envio 1' })).toBeVisible();

  await phone.setFlightMode(false);
  const executions = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()];
  // Looked up once. The poll below rereads the status of this same record, so it relies on the
  // backend changing the record in place.
  const sent = executions.find(({ record }) => record.numero_execucao === number)?.record;
  await expect.poll(() => sent?.status, { timeout: 30_000 }).toBe('FINALIZADA');
});

test('an owner of the platform who belongs to no Portal can open every page of the menu', async ({
  page,
  backend,
}) => {
  // if only one Portal is active, users aren't asked to choose one
  getPortalByName(backend.data, 'Ipê Manutenção Predial').ativo = false;
  await page.goto('/login');
  await submitCredentials(page, backend, 'helena@tovalin.example');
  const places = page.getByRole('navigation', { name: 'Menu principal' }).getByRole('link');
  await expect(places.filter({ hasText: 'Plataforma' })).toBeVisible();
  // all() doesn't wait for links to appear, so the check above that the menu is visible has to
  // come first.
  for (const place of await places.all()) {
    await place.click();
    await expect(place).toHaveAttribute('aria-current', 'page');
    await expect(page.getByRole('main').getByRole('heading').first()).toBeVisible();
    await expect(page.getByRole('main').getByText(/^Carregando/)).toHaveCount(0);
    await expect(page.getByRole('alert').filter({ hasText: /Não foi possível/ })).toHaveCount(0);
  }
  await page.reload();
  await expect(page.getByRole('banner')).toContainText('Helena Vasconcelos');
});

test('saving a form keeps a setting whose value this version of the program does not know', async ({
  page,
  backend,
}) => {
  const { formularios } = getPortalByName(backend.data, 'Mercados Sabiá');
  const form = [...formularios.values()].find(({ codigo }) => codigo === 'ABERTURA');
  if (!form) throw new Error('There is no such form.');
  // Written straight into the backend's data before the editor loads the form.
  form.geolocalizacao_modo = 'A_CADA_HORA';
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto(`/formularios/${form.id}/builder`);
  await page.getByLabel('Modelo de checklist').fill('Abertura da loja');
  await page.getByRole('button', { name: 'Salvar alterações' }).click();
  // The new name proves that the save has arrived. Without this wait the next check could pass
  // merely because nothing had been saved yet.
  await expect.poll(() => form.nome).toBe('Abertura da loja');
  expect(form.geolocalizacao_modo).toBe('A_CADA_HORA');
});
