/*
 * Exercises the page of a target in the browser and on the phone: its files and history, the
 * dialog for an execution, and what it shows when the data are outdated, slow, out of reach or not
 * permitted. Most tests pick a target from the backend's data, open its page and then compare the
 * page with that same record. As the records are the server's own, a test can also change one
 * directly to play another user. Held, lost and refused responses have to be arranged before the
 * step that sends the request.
 */
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import type { Target } from '../standins/backend/data/targets';
import { changePortal, expect, setSoniasPermissions, signIn, test } from './harness';

const listTargets = (backend: Backend) => [...getPortalByName(backend.data, 'Mercados Sabiá').alvos.values()];

/** Returns a target with more than five executions. */
function findBusyTarget(backend: Backend): Target {
  const { execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const count = (target: Target) =>
    [...execucoes.values()].filter(({ record }) => record.alvo_id === target.id).length;
  // More than five, so that the table on the page has more executions than it shows at once.
  const target = listTargets(backend).find((candidate) => count(candidate) > 5);
  if (!target) throw new Error('No target of the sample data has several executions.');
  return target;
}

async function openTarget(page: Page, backend: Backend, target: Target, email = 'beatriz@sabia.example') {
  await signIn(page, backend, email);
  await page.goto(`/alvos/${target.id}`);
  // Waits for the name, so that a test starts only when the target has loaded.
  await expect(page.getByRole('heading', { name: target.nome })).toBeVisible();
}

/**
 * Makes a real PNG of one colour, so the page can display it in the viewer. It is a promise, as
 * encoding is asynchronous.
 */
const photo = async (name: string) => ({
  name,
  mimeType: 'image/png',
  buffer: await sharp({ create: { width: 400, height: 300, channels: 3, background: '#0a7' } })
    .png()
    .toBuffer(),
});
const plan = { name: 'planta.txt', mimeType: 'text/plain', buffer: Buffer.from('Térreo') };

const fileInput = (page: Page) => page.locator('input[type=file]');
const historySection = (page: Page) => page.getByRole('region', { name: 'Histórico' });

test('the history of a target lists the files that a user has added and removed', async ({
  page,
  backend,
}) => {
  const target = findBusyTarget(backend);
  await openTarget(page, backend, target);
  // Only one request is refused, so one of the three files fails and the others are stored. The
  // check for the resend button relies on this, as it accepts a single match only.
  backend.interference.refuse('POST /alvos/*/anexos', 503, 'UNAVAILABLE');
  await fileInput(page).setInputFiles([await photo('frente.png'), await photo('fundos.png'), plan]);
  await expect(page.getByRole('button', { name: 'Reenviar' })).toBeVisible();
  // An upload that still has to be repeated counts as unsaved work: leaving raises a question, and
  // staying has to keep the file ready for resending.
  await page.getByRole('button', { name: 'Voltar', exact: true }).click();
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  await page.getByRole('button', { name: 'Reenviar' }).click();
  await expect(page.getByRole('button', { name: 'Reenviar' })).toBeHidden();
  await expect(page.getByText('planta.txt', { exact: true })).toBeVisible();
  // The three uploads form one entry, 2 photos + 1 file = 3 items, although one of them needed a
  // second attempt.
  await expect(historySection(page)).toContainText('2 fotos · 1 arquivo por Beatriz Andrade.');
  await historySection(page).getByRole('button', { name: 'Ver itens (3)' }).click();
  await expect(historySection(page)).toContainText('Foto: fundos.png');

  await page.getByRole('button', { name: 'Abrir foto frente.png' }).click();
  const viewer = page.getByRole('dialog', { name: 'Fotos da loja' });
  await expect(viewer.getByRole('img', { name: 'Fotos da loja' })).toBeVisible();
  await page.keyboard.press('+');
  await expect(viewer).toContainText('150%');
  // The next photo starts at its normal size again, so the zoom of 150% must not carry over.
  await page.keyboard.press('ArrowRight');
  await expect(viewer).toContainText('100%');
  // Listens before the click, as the download could otherwise start unnoticed.
  const saving = page.waitForEvent('download');
  await viewer.getByRole('button', { name: 'Baixar arquivo' }).click();
  // Accepts both names, as the test doesn't settle which photo is on display after the arrow key.
  expect((await saving).suggestedFilename()).toMatch(/^(frente|fundos)\.png$/);
  await page.keyboard.press('Escape');
  await expect(viewer).toBeHidden();

  // The handler has to be in place before the click. Without one, Playwright dismisses the
  // browser's question, and the photo would stay.
  page.once('dialog', (question) => question.accept());
  await page.getByRole('button', { name: 'Remover foto frente.png' }).click();
  await expect(historySection(page)).toContainText('Foto removida');
  await expect(page.getByRole('button', { name: 'Abrir foto frente.png' })).toBeHidden();
});

test('a user can repeat uploads to a target after the connection was lost, without duplicates', async ({
  page,
  context,
  backend,
}) => {
  const target = findBusyTarget(backend);
  await openTarget(page, backend, target);
  // Remembers a number, not the list, as the list itself grows with the uploads.
  const before = target.anexos.length;
  // Both disturbances are set before the files are chosen, as choosing them starts the uploads.
  backend.interference.loseResponse('POST /alvos/*/anexos');
  const late = backend.interference.holdResponse('POST /alvos/*/anexos');
  await fileInput(page).setInputFiles([plan, { ...plan, name: 'telhado.txt' }]);
  await late.arrived;
  // an upload in flight can't be removed, as the server stores it anyway
  await expect(page.getByRole('button', { name: 'Remover', exact: true }).last()).toBeDisabled();
  // Cuts the connection while a response is still held. Parts that depend on the server disappear,
  // but the main data stay readable.
  await context.setOffline(true);
  await expect(historySection(page)).toBeHidden();
  await expect(page.getByRole('button', { name: 'Editar' })).toBeHidden();
  await expect(page.getByText('Dados principais')).toBeVisible();
  late.release();
  await context.setOffline(false);

  const resend = page.getByRole('button', { name: 'Reenviar' });
  await expect(resend.first()).toBeVisible();
  // Counts again in each round, as a button disappears once its file has been sent. The loop ends
  // when none is left.
  while (await resend.count()) await resend.first().click();
  await expect(historySection(page)).toContainText('2 arquivos por Beatriz Andrade.');
  // Two files were chosen, so there are two more, although they were sent repeatedly. With 3 files
  // before, the server must end up with 5: a repeated upload has to be recognised and not stored
  // again.
  expect(target.anexos).toHaveLength(before + 2);
});

test('an execution opens in a dialog above the target’s page, and the back button closes it', async ({
  page,
  backend,
}) => {
  const target = findBusyTarget(backend);
  await signIn(page, backend, 'beatriz@sabia.example');
  // The address leads to another host although it starts with a slash. The button at the end has
  // to ignore it and go to the list of targets.
  await page.goto(`/alvos/${target.id}?returnTo=${encodeURIComponent('//outro.example')}`);
  const table = page.getByRole('table', { name: /^Tabela de/ });
  // One row of headings and five executions, although the target has more.
  await expect(table.getByRole('row')).toHaveCount(6);
  const result = page.getByRole('dialog');
  // a dialog that is still loading can be closed, too
  const late = backend.interference.holdResponse('GET /execucoes/*/estrutura');
  await table.getByRole('button').first().click();
  await late.arrived;
  await result.getByRole('button', { name: 'Fechar' }).click();
  await expect(result).toBeHidden();
  // Released only after closing, so the response arrives for a dialog that is gone. The next click
  // has to open it normally.
  late.release();

  await table.getByRole('button').first().click();
  await expect(result).toBeVisible();
  // Opening the dialog adds a step to the browser's history, so going back closes it and stays on
  // the target's page.
  await page.goBack();
  await expect(result).toBeHidden();
  await page.goForward();
  // After a reload the dialog can come only from the address. Closing it must therefore remove
  // `execucao` from there too, or it would open again.
  await page.reload();
  await result.getByRole('button', { name: 'Fechar' }).click();
  await expect(result).toBeHidden();
  await expect(page).not.toHaveURL(/execucao=/);
  await page.getByRole('button', { name: 'Voltar', exact: true }).click();
  await expect(page).toHaveURL('/alvos');
});

test('the page of a target shows its current data when the user returns to it', async ({ page, backend }) => {
  const target = findBusyTarget(backend);
  await openTarget(page, backend, target);
  await page.getByRole('button', { name: 'Voltar', exact: true }).click();
  await expect(page.getByRole('table', { name: 'Lojas' })).toBeVisible();
  // Changes the server's record without telling the page, as if another user had renamed the
  // target.
  target.nome = 'Loja Renovada';
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Loja Renovada' })).toBeVisible();

  await page.goForward();
  await expect(page.getByRole('table', { name: 'Lojas' })).toBeVisible();
  // Now the target is gone altogether. The page has to report that and must not go on showing what
  // it loaded earlier.
  getPortalByName(backend.data, 'Mercados Sabiá').alvos.delete(target.id);
  await page.goBack();
  await expect(page.getByText('Não foi possível carregar a loja. Registro não encontrado.')).toBeVisible();
});

test('the page of a target says that there is no connection, and loads after reconnecting', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/alvos');
  const row = page.getByRole('table', { name: 'Lojas' }).getByRole('cell', { name: /^LJ/ }).first();
  // Visits the first target while connected. The second one, opened below without a connection,
  // has never been loaded.
  await row.click();
  await page.getByRole('button', { name: 'Voltar', exact: true }).click();
  // The list has to be on display before the connection goes, as its rows are still needed
  // offline.
  await expect(row).toBeVisible();
  await context.setOffline(true);
  await page.getByRole('table', { name: 'Lojas' }).getByRole('cell', { name: /^LJ/ }).nth(1).click();
  await expect(
    page.getByText('Não foi possível carregar a loja. Loja indisponível sem conexão.'),
  ).toBeVisible();
  await context.setOffline(false);
  // Nothing is pressed after reconnecting: the page has to load the target by itself.
  await expect(page.getByText('Dados principais')).toBeVisible();
});

test('a user can add a file to a target on the phone', async ({ phone, backend }) => {
  // The app has to be open before `signIn`, which works on the phone's current page.
  await phone.open('/login');
  await signIn(phone.page, backend, 'beatriz@sabia.example');
  await phone.open(`/alvos/${findBusyTarget(backend).id}`);
  await fileInput(phone.page).setInputFiles(plan);
  await expect(historySection(phone.page)).toContainText('planta.txt por Beatriz Andrade.');
});

test('a user who cancels the screen lock prompt is asked again only when opening another target', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const timesAsked = () => page.evaluate(() => window.phone.screenLock.timesAsked());
  const targets = page.getByRole('button', { name: /LJ-/ });
  await phone.open('/login');
  await signIn(page, backend, 'thiago@sabia.example');
  await phone.open('/alvos');
  await expect(targets.first()).toBeVisible({ timeout: 30_000 });
  // Lets the phone finish its loading first, as it has only its own copy once flight mode is on.
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  // Locks the stored data and makes the next prompt fail, as if the user had cancelled it. Later
  // prompts succeed again.
  await page.evaluate(() => {
    window.phone.screenLock.engage();
    window.phone.lockVault();
    window.phone.screenLock.refuseNext();
  });
  // The count is compared with this value, as the phone may have asked before.
  const askedBefore = await timesAsked();

  await targets.first().tap();
  await expect(page.getByText('Loja indisponível sem conexão.')).toBeVisible();
  // Waits until nothing is going on, so that a repeated prompt would be included in the count.
  // With 1 before, it has to be exactly 2 here, and 3 after the next target.
  await phone.waitUntilIdle();
  expect(await timesAsked()).toBe(askedBefore + 1);

  await page.getByRole('button', { name: 'Voltar para lojas' }).tap();
  await targets.nth(1).tap();
  await expect(page.getByText('Dados principais')).toBeVisible();
  expect(await timesAsked()).toBe(askedBefore + 2);

  // while the server doesn't respond, the page shows the phone's copy
  await phone.pressBack();
  await phone.setFlightMode(false);
  await phone.waitUntilIdle();
  // Reads the code from the button's text, such as `LJ-12`, to find the server's record of the
  // very target that is tapped below.
  const code = (await targets.nth(2).textContent())?.match(/LJ-\d+/)?.[0];
  const target = listTargets(backend).find(({ codigo_externo }) => codigo_externo === code);
  if (!target) throw new Error(`There is no target ${code}.`);
  // Keeps the old name, which the phone's copy still has after the server's record is renamed.
  const copied = target.nome;
  target.nome = 'Sabiá do Porto';
  const late = backend.interference.holdResponse(`GET /alvos/${target.id}`);
  await targets.nth(2).tap();
  await expect(page.getByRole('heading', { name: copied })).toBeVisible();
  // The new name must replace the copy on the open page as soon as the response arrives.
  late.release();
  await expect(page.getByRole('heading', { name: 'Sabiá do Porto' })).toBeVisible();

  // sections that need the server appear as soon as it responds, without reopening the page
  backend.interference.loseResponse(`GET /alvos/${target.id}`);
  // Together with the lost response, this makes up to 1 + 2 = 3 attempts fail. The history can
  // appear only once the page has tried often enough by itself.
  backend.interference.refuse(`GET /alvos/${target.id}`, 503, 'UNAVAILABLE', 2);
  await phone.open(`/alvos/${target.id}`);
  await expect(page.getByText('Dados principais')).toBeVisible();
  await expect(historySection(page)).toBeHidden();
  await expect(historySection(page)).toBeVisible();
});

test('a target that loads slowly is not shown if the user has switched to another Portal', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  const target = findBusyTarget(backend);
  // Matches the read of any target, and is set before the page opens, as loading sends the request
  // at once.
  const late = backend.interference.holdResponse('GET /alvos/*');
  await page.goto(`/alvos/${target.id}`);
  await late.arrived;
  const otherTab = await context.newPage();
  await otherTab.goto('/dashboard');
  await changePortal(otherTab, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  // The button names clients instead of stores, so this tab has followed the switch made in the
  // other one. Releasing the response earlier would not test a late arrival.
  await expect(page.getByRole('button', { name: 'Voltar para clientes' })).toBeVisible();
  late.release();
  await expect(page.getByText(target.nome)).toBeHidden();
});

test('the page of a target has no edit buttons for a user with read permission only', async ({
  page,
  backend,
  otherBrowser,
}) => {
  const target = findBusyTarget(backend);
  // Another user adds a file in a separate browser, so the page has something that could wrongly
  // offer a button for removal.
  await openTarget(otherBrowser, backend, target);
  await fileInput(otherBrowser).setInputFiles(plan);
  await expect(historySection(otherBrowser)).toContainText('planta.txt');

  // Set before she signs in, so her session starts with these two permissions.
  setSoniasPermissions(backend, 'LOCAIS_VISUALIZAR', 'LOCAIS_ANEXOS_VISUALIZAR');
  await openTarget(page, backend, target, 'sonia@sabia.example');
  await expect(page.getByText('planta.txt', { exact: true })).toBeVisible();
  // Counted only after the file is visible, as an empty page would have no buttons either.
  await expect(page.getByRole('button', { name: /Adicionar|Remover|Editar/ })).toHaveCount(0);
  // no error for sections that this user can't see
  await expect(page.getByRole('alert')).toHaveCount(0);
});
