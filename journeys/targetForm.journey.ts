import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { changePortal, expect, signIn, test } from './harness';

/**
 * Answers requests for map tiles once the background map may load, so that the map needs no
 * outside server.
 */
const TILE = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64');

/**
 * The targets are the backend's own objects, so a change to one of them reaches the page with its
 * next load. The first journey plays a colleague that way.
 */
const targets = (backend: Backend) => getPortalByName(backend.data, 'Mercados Sabiá').alvos;
/**
 * A locator looks for its element when it is used, so this may be called before the dialog opens.
 */
const form = (page: Page, name = 'Criar Loja') => page.getByRole('dialog', { name });

async function openNewTargetDialog(page: Page, backend: Backend) {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/alvos');
  await page.getByRole('button', { name: 'Criar Loja' }).click();
  // Typing with `page.keyboard` goes to whatever has the focus. Without this wait, the first
  // characters could land elsewhere.
  await expect(form(page).getByLabel('Nome/descrição')).toBeFocused();
}

/** Uses only the keyboard. */
async function addResponsibleUser(page: Page, name: string) {
  await form(page).getByRole('button', { name: 'Adicionar Responsável' }).press('Enter');
  // No field is named here: the text reaches the search because opening the list moves the focus
  // there. ArrowDown then goes to a match, and Enter adds it.
  await page.keyboard.type(name);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(form(page).getByRole('listitem').filter({ hasText: name })).toBeVisible();
}

test('a target is created only once although the response got lost, and can then be edited', async ({
  page,
  backend,
}) => {
  // Its code is already in use, so the first attempt to save has to be refused.
  const [taken] = targets(backend).values();
  await openNewTargetDialog(page, backend);
  await page.keyboard.type('Sabiá da Praça');
  await page.keyboard.press('Tab');
  await page.keyboard.type(taken?.codigo_externo ?? '');
  await addResponsibleUser(page, 'Cristiane');
  await addResponsibleUser(page, 'Fábio');
  // Fábio is added second but made the principal one, so finding him first after reopening can't
  // be due to the order of adding.
  await form(page)
    .getByRole('button', { name: /^Definir principal .*Fábio/ })
    .press('Enter');
  // Lower case and both decimal signs are accepted: "sp" is stored as "SP", "-23,5505" as the
  // number -23.5505.
  await form(page).getByLabel('UF').fill('sp');
  await form(page).getByLabel('Latitude').fill('-23,5505');
  await form(page).getByLabel('Longitude').fill('-46.6333');
  await form(page).getByRole('combobox', { name: 'Adicionar formato' }).press('Enter');
  await page.getByRole('option', { name: 'Atacado' }).press('Enter');
  await form(page).getByRole('button', { name: 'Adicionar', exact: true }).press('Enter');

  const code = form(page).getByLabel('Código de identificação — Loja');
  await form(page).getByRole('button', { name: 'Gravar' }).click();
  await expect(code).toHaveAccessibleDescription(/^Já existe uma Loja com este código/);
  await expect(code).toBeFocused();
  await code.fill('LJ-PRAÇA');
  // Entered after the refusal, so finding Osasco in the stored target shows that the next attempt
  // sent the current values.
  await form(page).getByLabel('Cidade').fill('Osasco');
  backend.interference.loseResponse('POST /alvos');
  await form(page).getByRole('button', { name: 'Gravar' }).click();
  await expect(form(page).getByText(/^Não foi possível comunicar com o servidor/)).toBeVisible();
  // the retry finds the target that the lost request created; the list may load, too
  const held = backend.interference.holdResponse('GET /alvos', Number.POSITIVE_INFINITY);
  await form(page).getByRole('button', { name: 'Gravar' }).dblclick();
  // Escape must come while the save is pending: the dialog then has to stay open, with "Cancelar"
  // disabled, until the outcome is known.
  await held.arrived;
  await page.keyboard.press('Escape');
  await expect(form(page).getByRole('button', { name: 'Cancelar' })).toBeDisabled();
  held.release();
  await expect(page.getByText('Loja “Sabiá da Praça” criada com sucesso.')).toBeVisible();
  await expect(form(page)).toBeHidden();
  // Covers the whole journey up to here. A retry that blindly created the target again, or once
  // per click of the double click, would raise the count.
  expect(backend.log.matching('POST /alvos')).toHaveLength(2);

  await page.getByLabel('Busca geral').fill('LJ-PRAÇA');
  await expect(page.getByRole('row', { name: /Sabiá da Praça/ })).toBeVisible();
  // At this width the targets are cards in a list instead of table rows. The search has left a
  // single card, which matters because Playwright refuses to click when a locator matches several
  // elements.
  await page.setViewportSize({ width: 390, height: 800 });
  const card = page.getByRole('list', { name: 'Lojas' }).getByRole('listitem');
  await card.getByRole('button', { name: 'Editar' }).click();
  const edited = form(page, 'Editar Loja');
  await expect(edited.getByRole('listitem')).toHaveText([/Fábio/, /Cristiane/]);
  await expect(edited.getByLabel('Latitude')).toHaveValue('-23.5505');
  await expect(edited.getByText('Atacado')).toBeVisible();
  await edited.getByRole('button', { name: /^Remover .*Cristiane/ }).click();
  await edited.getByLabel('Nome/descrição').fill('Sabiá da Matriz');
  // a classification chosen in the menu is saved even if "Adicionar" isn't pressed
  await edited.getByRole('combobox', { name: 'Adicionar formato' }).click();
  await page.getByRole('option', { name: 'Express' }).click();
  const stored = [...targets(backend).values()].find(({ codigo_externo }) => codigo_externo === 'LJ-PRAÇA');
  // a colleague edits the same target meanwhile
  if (stored) stored.contato_telefone = '11 3333-0000';
  const [colleague] = [...backend.data.accounts.values()].filter(({ nome }) => nome === 'Aline Pacheco');
  // The open dialog knows nothing of Aline or the new phone number. Saving must therefore leave
  // alone what the user didn't touch: writing back the whole form would drop both.
  stored?.responsaveis.push({ usuario_id: colleague?.id ?? '', papel: 'CORRESPONSAVEL', vigente_ate: null });
  await edited.getByRole('button', { name: 'Gravar' }).click();
  await expect(card).toContainText('Sabiá da Matriz');
  await expect(card).toContainText('Express');
  // The radius wasn't entered in this journey, so 100 is the default of a new target.
  expect(stored).toMatchObject({
    contato_telefone: '11 3333-0000',
    cidade: 'Osasco',
    estado: 'SP',
    latitude: -23.5505,
    longitude: -46.6333,
    raio_tolerancia_metros: 100,
  });
  await card.getByRole('button', { name: 'Editar' }).click();
  await expect(edited.getByRole('listitem')).toHaveText([/Fábio/, /Aline/]);
});

test('a target can be saved even if the list of possible responsible users cannot be loaded', async ({
  page,
  backend,
}) => {
  backend.interference.refuse('GET /alvos/responsaveis', 503, 'UNAVAILABLE', 2);
  await openNewTargetDialog(page, backend);
  // Waiting for the alert makes sure that the list has failed before the form is filled in.
  await expect(form(page).getByRole('alert')).toHaveText('Não foi possível concluir a operação.');
  await form(page).getByLabel('Nome/descrição').fill('Sabiá da Praça');
  await form(page).getByLabel('Código de identificação — Loja').fill('LJ-PRAÇA');
  await page.keyboard.press('Enter');
  await expect(form(page)).toBeHidden();
});

test('a latitude typed while the device is being located is not replaced by the late position', async ({
  page,
  backend,
}) => {
  // Init scripts run before the page's own scripts at each navigation, so this has to precede
  // opening the dialog. The callback waits for a "located" event, which lets the test decide when
  // the position arrives. The listeners stay registered: the second event also calls the callback
  // of the first capture again.
  await page.addInitScript(() => {
    navigator.geolocation.getCurrentPosition = (succeed) => {
      addEventListener('located', () =>
        succeed({ coords: { latitude: 1, longitude: 2 } } as GeolocationPosition),
      );
    };
  });
  const locate = () => page.evaluate(() => dispatchEvent(new Event('located')));
  await openNewTargetDialog(page, backend);
  const latitude = form(page).getByLabel('Latitude');
  const capture = form(page).getByRole('button', { name: 'Captar geolocalização' });
  await capture.click();
  await expect(form(page).getByRole('button', { name: 'Captando...' })).toBeDisabled();
  await latitude.fill('-20');
  // Typing a latitude ends the capture. The button gets back the name by which `capture` finds it,
  // although the device hasn't answered yet.
  await expect(capture).toBeEnabled();
  await locate();
  await expect(latitude).toHaveValue('-20');

  await capture.click();
  await form(page).getByLabel('Nome/descrição').fill('Sabiá da Praça');
  await form(page).getByLabel('Código de identificação — Loja').fill('LJ-PRAÇA');
  await form(page).getByRole('button', { name: 'Gravar' }).click();
  await expect(form(page).getByText(/^A localização ainda está sendo captada/)).toBeInViewport();
  await locate();
  await expect(form(page).getByText(/^Localização GPS captada no dispositivo/)).toBeVisible();
  await expect(latitude).toHaveValue('1');
  // The attempt to save during the capture was held back, and the arrival of the position must not
  // send it belatedly.
  expect(backend.log.matching('POST /alvos')).toHaveLength(0);
});

test('the map shows the position of an address even if the background map cannot be loaded', async ({
  page,
  backend,
}) => {
  await page.route('https://tile.openstreetmap.org/**', (route) => route.abort());
  await openNewTargetDialog(page, backend);
  const look = form(page).getByRole('button', { name: 'Abrir mapa — Loja' });
  await expect(look).toBeDisabled();
  await form(page).getByLabel('Cidade').fill('São Paulo');
  await form(page).getByLabel('UF').fill('SP');
  await look.click();
  const dialog = form(page, 'Mapa da loja');
  await expect(dialog.getByText(/^Localização aproximada por endereço/)).toBeVisible();
  const notice = dialog.getByText('Não foi possível carregar o mapa-base do provedor.');
  await expect(notice).toBeVisible();
  await dialog.getByRole('application').getByRole('button', { name: 'Alvo' }).press('Enter');
  await expect(dialog.getByRole('application')).toContainText('São Paulo, SP');

  await page.unrouteAll();
  await page.route('https://tile.openstreetmap.org/**', (route) =>
    route.fulfill({ body: TILE, contentType: 'image/gif' }),
  );
  await dialog.getByRole('button', { name: 'Tentar' }).click();
  await expect(dialog.locator('img.leaflet-tile-loaded').first()).toBeVisible();
  await expect(notice).toBeHidden();
  await page.context().setOffline(true);
  await expect(dialog.getByText(/^Mapa-base indisponível sem conexão/)).toBeVisible();
  await expect(dialog.locator('img')).toHaveCount(0);
  // The connection has to be back before the address is changed below, as that search needs the
  // server.
  await page.context().setOffline(false);

  await page.keyboard.press('Escape');
  await expect(look).toBeFocused();
  await look.click();
  await expect(dialog.getByRole('application')).toBeVisible();
  // Still one request after opening the map twice: the position of an unchanged address is reused.
  // A changed address is searched anew, which makes it two.
  expect(backend.log.matching('POST /alvos/geocodificacao')).toHaveLength(1);
  await page.keyboard.press('Escape');
  await form(page).getByLabel('Cidade').fill('Curitiba');
  await form(page).getByLabel('UF').fill('PR');
  await look.click();
  await expect.poll(() => backend.log.matching('POST /alvos/geocodificacao').length).toBe(2);
});

test('switching to another Portal cancels a pending address search without an error message', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  await page.goto('/alvos');
  await page.getByRole('button', { name: 'Criar Loja' }).click();
  await form(page).getByLabel('CEP').fill('01000-000');
  const late = backend.interference.holdResponse('POST /alvos/geocodificacao');
  await form(page).getByRole('button', { name: 'Abrir mapa — Loja' }).press('Enter');
  await late.arrived;
  await expect(page.getByText('Localizando endereço...')).toBeVisible();

  // Pages of one context share cookies and storage, so the switch made in this tab also affects
  // the first one.
  const otherTab = await context.newPage();
  await otherTab.goto('/dashboard');
  await changePortal(otherTab, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  late.release();
  // The table is called "Clientes" in the other Portal. Waiting for it ensures that the switch is
  // complete before the absence of an alert is checked.
  await expect(page.getByRole('table', { name: 'Clientes' })).toBeVisible();
  await expect(page.getByRole('alert')).toHaveCount(0);
});

test('a target renamed on the phone can be found there by its new name without a connection', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, 'beatriz@sabia.example');
  await phone.open('/alvos');
  const search = page.getByRole('searchbox', { name: 'Buscar lojas' });
  const shop = page.getByRole('button', { name: 'Mooca 286' });
  await expect(page.getByRole('button', { name: 'Sabiá' }).first()).toBeVisible();
  await phone.waitUntilIdle();
  await search.fill('mooca 286');
  await shop.tap();
  await page.getByRole('button', { name: 'Editar' }).tap();
  await page.getByLabel('Nome/descrição').fill('Sabiá da Praça');
  await page.getByRole('button', { name: 'Gravar' }).tap();
  await expect(page.getByRole('heading', { name: 'Sabiá da Praça' })).toBeVisible();
  // Going offline earlier could cut off requests that still bring the new name to the device.
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await phone.pressBack();
  await search.fill('da praça');
  await expect(page.getByRole('button', { name: 'Sabiá da Praça' })).toBeVisible();
});
