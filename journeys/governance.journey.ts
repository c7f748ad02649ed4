import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import readSheets from 'read-excel-file/node';
import sharp from 'sharp';
import { DAY } from '../standins/backend/clock';
import { getPortalByName } from '../standins/backend/data/backendData';
import { changePortal, expect, signIn, test } from './harness';

const PORTAL = 'Mercados Sabiá';

test('a Portal’s new logo and vocabulary appear in the browser at once, and on phones after a sync', async ({
  page,
  phone,
  backend,
}) => {
  await phone.open('/login');
  await signIn(phone.page, backend, 'joao@sabia.example');
  // The phone must have finished its first sync here. Otherwise the new words could arrive with
  // that sync, and the wake-up at the end of the test would prove nothing.
  await phone.waitUntilIdle();
  const phoneBar = phone.page.getByRole('navigation').last();
  await expect(phoneBar).toContainText('Lojas');
  const phoneLogo = phone.page.getByRole('img', { name: 'Ícone do Portal' });
  const formerIcon = await phoneLogo.getAttribute('src');

  await signIn(page, backend, 'beatriz@sabia.example');
  await page.getByRole('link', { name: 'Personalização' }).click();
  await page.getByLabel('Alvo — singular').fill('Filial');
  await page.getByLabel('Alvos — plural').fill('Filiais');
  // Nothing has been saved yet: the tab takes its words from what is typed in the form.
  await expect(page.getByRole('tab', { name: 'Lista de Filiais' })).toBeVisible();
  // a colleague has changed another term since the page was opened
  const portal = getPortalByName(backend.data, PORTAL);
  // Changes the backend's data directly, so the open form still holds the old term. The link
  // "Conferências" expected after the save shows that saving the form did not put the old term
  // back.
  portal.vocabulario.revisao = { singular: 'Conferência', plural: 'Conferências' };

  // With the answer held, both clicks of the double click and the typing of "Visitas" happen
  // before the first save has ended. Waiting for `arrived` makes sure that the request has left
  // before the typing starts.
  const saved = backend.interference.holdResponse('PUT /nomenclaturas');
  const save = page.getByRole('button', { name: 'Salvar' });
  await save.dblclick();
  await saved.arrived;
  await page.getByLabel('Execuções — plural').fill('Visitas');
  saved.release();
  await expect(page.getByText('Personalização salva com sucesso.')).toBeVisible();
  // Has to be counted before the second save below, which sends a PUT of its own.
  expect(backend.log.matching('PUT /nomenclaturas')).toHaveLength(1);
  const menu = page.getByRole('navigation');
  await expect(menu.getByRole('link', { name: 'Filiais' })).toBeVisible();
  await expect(menu.getByRole('link', { name: 'Conferências' })).toBeVisible();
  // text typed while the first save was in flight can still be saved
  await save.click();
  await expect(menu.getByRole('link', { name: 'Visitas' })).toBeVisible();

  await page.getByRole('link', { name: 'Identidade visual' }).click();
  const menuLogo = page.getByRole('img', { name: 'Logo do Portal' }).first();
  const formerLogo = await menuLogo.getAttribute('src');
  const image = sharp({ create: { width: 300, height: 100, channels: 3, background: '#0f766e' } });
  const file = { name: 'nova.png', mimeType: 'image/png', buffer: await image.png().toBuffer() };
  await page.getByLabel('Logo principal').locator('input').setInputFiles(file);
  await expect(page.getByText('Logo do Portal atualizada.')).toBeVisible();
  // The address of the image must change, or the browser could go on showing the former picture.
  // The assertion polls, as the menu may follow a moment after the message.
  await expect(menuLogo).not.toHaveAttribute('src', formerLogo ?? '');
  const icon = page.getByLabel('Ícone compacto');
  await icon.getByRole('button', { name: 'Remover' }).click();
  // Two buttons are called "Remover" by now, so this one is looked up inside the dialog. The
  // "Adicionar ícone" button then tells that the removal is complete before the next upload
  // begins.
  await page.getByRole('dialog').getByRole('button', { name: 'Remover' }).click();
  await expect(icon.getByRole('button', { name: 'Adicionar ícone' })).toBeVisible();
  await icon.locator('input').setInputFiles(file);
  await expect(page.getByText('Ícone compacto atualizado.')).toBeVisible();

  // Triggers a sync at once by sending the page the wake-up event, instead of waiting for the
  // pause between two syncs to pass.
  await phone.page.evaluate(() => window.dispatchEvent(new Event('tovalin-background-sync-wakeup')));
  await expect(phoneBar).toContainText('Filiais');
  await expect(phoneLogo).not.toHaveAttribute('src', formerIcon ?? '');
});

test('an administrator cannot save a Portal’s vocabulary if the current one could not be loaded', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  // Waits until the first screen has its vocabulary. If the refusal were set up earlier, it could
  // be used up by this load instead of the one under test.
  await expect(page.getByRole('link', { name: 'Lojas', exact: true })).toBeVisible();
  backend.interference.refuse('GET /nomenclaturas', 503, 'UNAVAILABLE', 2);
  await page.goto('/configuracoes/nomenclaturas');
  await expect(page.getByRole('button', { name: 'Tentar novamente' })).toBeVisible();
  await expect(page.getByRole('link', { name: 'Lojas', exact: true })).toBeVisible();
  // A form that never received the current terms has nothing valid to send, and saving it could
  // overwrite the Portal's words. The retry below must bring the real values back first.
  await expect(page.getByRole('button', { name: 'Salvar' })).toBeHidden();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(page.getByLabel('Alvos — plural')).toHaveValue('Lojas');
});

/**
 * Opens the export menu and double-clicks the format. The second click must neither start another
 * export nor answer the question that may have opened under the pointer.
 */
const exportList = async (page: Page, kind: 'Excel' | 'PDF') => {
  await page.getByRole('button', { name: 'Exportar dados' }).click();
  await page.getByRole('button', { name: `Exportar ${kind}` }).dblclick();
};

test('an administrator can filter 100,000 audit events and export only those that match', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.getByRole('link', { name: 'Auditoria' }).click();
  // The last digit is left open because the log may hold a few events besides the 100,000, such as
  // those of this sign-in. The dot is the Brazilian thousands separator.
  await expect(page.getByText(/^1–25 de 100\.00\d$/)).toBeVisible();
  await exportList(page, 'Excel');
  await expect(page.getByText(/^O relatório possui 10000\d registros e 80000\d células/)).toBeVisible();
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Filtros' }).click();
  const beginning = page.getByLabel('Data inicial', { exact: true });
  // A date field accepts years of six digits, so typing on after "2026" can give the year 202620.
  // The program must empty the field rather than filter by it.
  await beginning.fill('202620-12-25T00:30');
  await expect(beginning).toHaveValue('');
  // A year typed with two digits reaches the field as 0026. It is completed to 2026 when the field
  // loses focus, hence the `blur` before the check.
  await beginning.fill('0026-12-25T00:30');
  await beginning.blur();
  await expect(beginning).toHaveValue('2026-12-25T00:30');
  await page.getByRole('button', { name: 'Limpar Data inicial' }).press('Enter');
  // The first 16 characters of the ISO text are the date, the "T", hours and minutes, which is the
  // format this field takes. The text is in UTC while the field reads local time, so the limit can
  // be some hours off.
  const lastWeek = new Date(Date.now() - 7 * DAY).toISOString().slice(0, 16);
  await page.getByLabel('Data final', { exact: true }).fill(lastWeek);
  await page.getByRole('combobox', { name: 'Resultado' }).click();
  await page.getByRole('option', { name: 'Sucesso' }).click();
  await page.getByRole('textbox', { name: 'Ação' }).fill('cancelar');
  await page.keyboard.press('Enter');
  await expect(page.getByText(/^1–25 de 1\.9\d\d$/)).toBeVisible();
  await page.getByRole('button', { name: 'Visualizar evento' }).first().dblclick();
  await expect(page.getByRole('dialog')).toContainText('POST /execucoes/:id/cancelar');
  await page.getByRole('button', { name: 'Fechar' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();

  // cancelled halfway, an export leaves neither a file nor a message
  let files = 0;
  // Counts from here on, and is compared with 0 before the successful export further down, which
  // triggers a download too.
  page.on('download', () => {
    files += 1;
  });
  await exportList(page, 'Excel');
  const question = page.getByRole('dialog', { name: 'Gerar relatório com grande volume?' });
  await expect(question).toContainText(/19\d\d registros e 15\d{3} células/);
  // Set up once the question is on screen: its record count has been read by then, so the hold
  // catches a request made after "Confirmar". The export is thus truly halfway when it is
  // cancelled.
  const secondPage = backend.interference.holdResponse('GET /auditoria/eventos');
  await question.getByRole('button', { name: 'Confirmar' }).click();
  await secondPage.arrived;
  await page.getByRole('button', { name: 'Cancelar' }).click();
  // Released after the cancellation, so that a late answer reaches an export that has already been
  // given up.
  secondPage.release();
  // Wait for this button first: the two checks below pass at once when nothing has appeared yet,
  // so they mean something only after the export has ended.
  await expect(page.getByRole('button', { name: 'Exportar Excel' })).toBeEnabled();
  await expect(page.getByRole('alert')).toBeHidden();
  expect(files).toBe(0);

  // an export that fails halfway shows an alert, which screen readers announce
  await page.getByRole('button', { name: 'Exportar Excel' }).click();
  // The refusal must wait for the question, or it would hit the reading that comes before it and
  // the export would not fail halfway.
  await expect(question).toBeVisible();
  backend.interference.refuse('GET /auditoria/eventos', 503, 'UNAVAILABLE');
  await question.getByRole('button', { name: 'Confirmar' }).click();
  await expect(page.getByRole('alert')).toContainText('Não foi possível exportar a planilha de Auditoria.');

  await page.getByRole('button', { name: 'Exportar Excel' }).click();
  // Starts listening before the click, as a quick download could otherwise be over before anyone
  // waits for it.
  const saving = page.waitForEvent('download');
  await question.getByRole('button', { name: 'Confirmar' }).click();
  const file = await saving;
  expect(file.suggestedFilename()).toMatch(/^auditoria_\d{4}-\d\d-\d\d_\d{4}\.xlsx$/);
  const [sheet] = await readSheets(await readFile(await file.path()));
  // The header row is subtracted: 1,951 rows give 1950, shown as "1.950" in the list. Equal
  // numbers mean that the file has as many events as the filter found. Without a sheet this is
  // NaN, and the next check fails.
  const exported = Number(sheet?.data.length) - 1;
  await expect(page.getByText(`1–25 de ${exported.toLocaleString('pt-BR')}`)).toBeVisible();
  expect(sheet?.data[0]).toEqual([
    'Data/Hora',
    'Ação',
    'Entidade',
    'Usuário',
    'Portal',
    'Resultado',
    'Mensagem',
  ]);
});

test('an export of audit events is cancelled if the user switches to another Portal', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', 'Ipê Manutenção Predial');
  await page.goto('/auditoria');
  await page.getByLabel('Busca geral').fill('PERMISSOES');
  await expect(page.getByText('1–25 de 150')).toBeVisible();
  // holds every such request, as the list itself may load again meanwhile
  const readings = backend.interference.holdResponse('GET /auditoria/eventos', Number.POSITIVE_INFINITY);
  await exportList(page, 'PDF');
  await readings.arrived;
  await page.keyboard.press('Escape');
  await changePortal(page, 'Ipê Manutenção Predial', PORTAL);
  // Expected while the readings are still held: the switch itself must end the export, without
  // waiting for an answer from the former Portal.
  await expect(page.getByText(/^O contexto de acesso mudou durante a exportação/)).toBeVisible();
  readings.release();
});

test('an administrator can end all sessions of a user, who is then signed out', async ({
  page,
  otherBrowser,
  backend,
}) => {
  // Signs in first, so that there is a session to end. This browser has its own storage and is not
  // affected by the administrator's sign-in.
  await signIn(otherBrowser, backend, 'thiago@sabia.example');
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.getByRole('link', { name: 'Sessões do Portal' }).click();
  await page.getByLabel('Buscar usuário').fill('thiago');
  await page.getByRole('button', { name: 'Encerrar todas deste usuário' }).first().click();
  const question = page.getByRole('dialog');
  await expect(question).toContainText('Todas as sessões de Thiago Rezende neste Portal serão encerradas.');
  await question.getByRole('button', { name: 'Encerrar' }).dblclick();
  await expect(page.getByText('Nenhuma sessão encontrada.')).toBeVisible();
  expect(backend.log.matching('POST /auth/portal/sessions/usuarios/*/encerrar')).toHaveLength(1);
  await page.getByLabel('Status').click();
  await page.getByRole('option', { name: 'Encerradas' }).click();
  await expect(page.getByText('Thiago Rezende').first()).toBeVisible();
  // The reload makes the page load anew with its stored session, which the server should no longer
  // accept.
  await otherBrowser.reload();
  await expect(otherBrowser).toHaveURL(/\/login/);

  await page.getByLabel('Status').click();
  await page.getByRole('option', { name: 'Ativas' }).click();
  await page.getByLabel('Buscar usuário').fill('beatriz');
  await expect(page.getByText('Esta sessão')).toBeVisible();
  // `exact` keeps "Encerrar todas deste usuário" from matching. Ending one's own session must lead
  // to the sign-in page without a reload, unlike in the other browser.
  await page.getByRole('button', { name: 'Encerrar', exact: true }).first().click();
  await question.getByRole('button', { name: 'Encerrar' }).click();
  await expect(page).toHaveURL(/\/login/);
});
