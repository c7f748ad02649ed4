/*
 * Plays a planner's work with the list of executions in a browser: filtering, paging, editing,
 * starting, deleting and cancelling in batches, on the desktop and on the phone. Tests read an
 * execution's number from a row and use it to find the same record in the backend's data, either
 * to check what was stored or to change it as a colleague would. Many also make the backend lose
 * or hold back a response, and this has to be set up before the click that sends the request. Row
 * positions refer to the list as it is shown at that moment, so numbers are read before an action
 * that removes or moves the row.
 */
import type { Page } from '@playwright/test';
import { formatExecutionNumber } from '../src/text/executionNumbers';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { listAccessibilityFaults } from './accessibilityFaults';
import { aimAt, changePortal, expect, setSoniasPermissions, signIn, test } from './harness';

const THIAGO = 'thiago@sabia.example';

/**
 * Role locators ignore hidden elements, so toBeHidden() holds both when the table is hidden by the
 * layout and when another page has replaced it.
 */
const executionTable = (page: Page) => page.getByRole('table', { name: 'Chamados' });
/** Returns the rendered rows without the header. */
const rows = (page: Page) =>
  executionTable(page)
    .getByRole('row')
    .filter({ has: page.getByRole('cell') });
const cards = (page: Page) => page.locator('[id^=execution-mobile-card]');

/**
 * The query is appended as it is and must bring its own question mark, as in '?status=PENDENTE'.
 */
async function openExecutionList(page: Page, backend: Backend, query = '') {
  await signIn(page, backend, THIAGO);
  await page.goto(`/execucoes${query}`);
}

/**
 * Compares as numbers, so the shown "000128" finds the record with the number 128. The result is
 * the backend's own record and not a copy: tests write to it to change what the server knows. It
 * is undefined once the execution is deleted.
 */
const findExecutionRecord = (backend: Backend, number: string) =>
  [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].find(
    ({ record }) => Number(record.numero_execucao) === Number(number),
  )?.record;

/** Returns the number as it is shown, such as "000128". */
const readExecutionNumber = async (page: Page, row: number) =>
  (
    await rows(page)
      .nth(row)
      .getByText(/^\d{6}$/)
      .innerText()
  ).trim();

/** Opens the editor of the first planned execution, and returns its number. */
async function openFirstExecutionEditor(page: Page, backend: Backend) {
  await openExecutionList(page, backend, '?status=PENDENTE');
  // Read before the editor opens, because a dialog can hide the table from role locators. Tests
  // need the number later to find the record, even when the row has left the list.
  const number = await readExecutionNumber(page, 0);
  await rows(page).first().getByRole('button', { name: 'Editar registro' }).click();
  const editor = page.getByRole('dialog', { name: 'Editar registro' });
  return { number, editor, executor: editor.getByRole('combobox', { name: 'Executor' }) };
}

/**
 * Switches the list to choosing executions for cancellation. Tests call it before they tick
 * checkboxes in the rows.
 */
async function startBatchCancellation(page: Page) {
  // the second click of a double click must not close the menu again
  await page.getByRole('button', { name: 'Ações em lote' }).dblclick();
  await page.getByRole('menuitem', { name: 'Cancelar em lote' }).click();
}

test('the list of executions keeps its filters and page when a planner returns from an execution', async ({
  page,
  backend,
}) => {
  // Works out the expected list from the backend's data. The numbers are padded to six digits, so
  // sorting them as strings gives the numeric order.
  const open = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()]
    .filter(({ record }) => ['PENDENTE', 'EM_ANDAMENTO'].includes(record.status))
    .map(({ record }) => formatExecutionNumber(record.numero_execucao))
    .sort();
  const secondPage = page.getByRole('button', { name: 'Ir para a página 2', exact: true });
  await openExecutionList(page, backend);
  // Leaves the first page before filtering, so that the range "1–25" below proves that the filters
  // have reset the page.
  await secondPage.click();
  await page.getByRole('button', { name: 'Filtros' }).click();
  await page.getByRole('combobox', { name: 'Status' }).click();
  await page.getByRole('option', { name: 'Pendente' }).click();
  await page.getByRole('option', { name: 'Em andamento' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Fechar filtros' }).click();
  // new filters show their first page
  await expect(page.getByText(`1–25 de ${open.length}`)).toBeVisible();
  // Sorts by number, which puts the rows in the order of the expected list.
  await executionTable(page).getByText('ID', { exact: true }).click();
  await secondPage.click();
  // Pages hold 25 rows, so the second one shows the indexes 25 to 49. With an array, toHaveText()
  // also checks the count and the order.
  await expect(executionTable(page).getByText(/^\d{6}$/)).toHaveText(open.slice(25, 50));
  // The sixth row of the second page, which is open[30].
  const number = await readExecutionNumber(page, 5);

  await rows(page).nth(5).getByText(number).click();
  await expect(page).toHaveURL(/execucoes\/[\da-f-]+\?returnTo=/);
  await page.goBack();
  await expect(page.getByText('26–50 de')).toBeVisible();
  await expect(executionTable(page).getByText(number)).toBeVisible();
  // turns a tablet to portrait and back
  await page.setViewportSize({ width: 820, height: 1180 });
  // The narrow screen doesn't show the table. Turning back has to bring up the same page of it,
  // with the same number.
  await expect(executionTable(page)).toBeHidden();
  await page.setViewportSize({ width: 1180, height: 820 });
  await expect(executionTable(page).getByText(number)).toBeVisible();

  const search = page.getByLabel('Busca geral');
  // Number() drops the leading zeros, so "000128" is searched as "#128". The URL must carry the
  // plain number next to the status filter, which stays in force.
  await search.fill(`#${Number(number)}`);
  await expect(page.getByRole('status').filter({ hasText: /^1–1 de 1$/ })).toBeVisible();
  await expect(page).toHaveURL(new RegExp(`numero_execucao=${Number(number)}&status=`));
  // Zero isn't a valid number. The message appears, and the result of the last valid search stays
  // in the table.
  await search.fill('#0');
  await expect(page.getByText('Informe um ID inteiro positivo')).toBeVisible();
  await expect(executionTable(page).getByText(number)).toBeVisible();

  // a mistake in a closed filter panel is reported, and the list doesn't change
  await search.fill('');
  await page.getByRole('button', { name: 'Filtros' }).click();
  await page.getByLabel('Identificador').fill('12a');
  // Pressing a key on the button first moves the focus there, so the field with the mistake is
  // left before the panel closes.
  await page.getByRole('button', { name: 'Fechar filtros' }).press('Enter');
  await expect(page.getByRole('alert')).toContainText('Informe um ID inteiro positivo');
});

test('a planner who returns to the list finds the same page and search text, and can change them', async ({
  page,
  backend,
}) => {
  await openExecutionList(page, backend);
  const openAndReturn = async (row: number) => {
    await rows(page)
      .nth(row)
      .getByText(/^\d{6}$/)
      .click();
    // Waits until the execution has replaced the list. Going back earlier could leave the list
    // itself instead of the execution.
    await expect(executionTable(page)).toBeHidden();
    await page.goBack();
    await expect(executionTable(page)).toBeVisible();
  };
  await page.getByRole('button', { name: 'Ir para a página 2', exact: true }).click();
  await openAndReturn(3);
  await expect(page.getByText('26–50 de')).toBeVisible();
  // Visits the same execution again through the history, so that a second return is tested as well
  // as the first.
  await page.goForward();
  await expect(executionTable(page)).toBeHidden();
  await page.goBack();
  await expect(page.getByText('26–50 de')).toBeVisible();
  // The restored page must not be fixed: the planner can still move to another one.
  await page.getByRole('button', { name: 'Ir para a página 1', exact: true }).click();
  const [first, second] = [await readExecutionNumber(page, 0), await readExecutionNumber(page, 1)];
  // Leaves and comes back through links in the page, not through the history. This starts the list
  // afresh on its first page.
  await page.locator('a[href="/alvos"]').click();
  await expect(executionTable(page)).toBeHidden();
  await page.locator('a[href="/execucoes"]').click();
  await expect(executionTable(page)).toBeVisible();
  await expect(page.getByText('1–25 de')).toBeVisible();

  const search = page.getByLabel('Busca geral');
  await search.fill(`#${first}`);
  await expect(page.getByText('1–1 de 1')).toBeVisible();
  // The search leaves one row, so row 0 is the execution that was searched. After the return, the
  // field must accept another search and the table must follow it.
  await openAndReturn(0);
  await search.fill(`#${second}`);
  await expect(executionTable(page).getByText(second)).toBeVisible();
});

test('cancelling several executions skips and reports one that was finished after it was selected', async ({
  page,
  backend,
}) => {
  const { number, editor, executor } = await openFirstExecutionEditor(page, backend);
  await executor.click();
  await expect(page.getByRole('option').first()).toBeVisible();
  await executor.fill('João Batista');
  await page.getByRole('option', { name: /João Batista/ }).click();
  // The backend carries out the change, but the browser doesn't get the answer. The second click
  // on 'Salvar' therefore repeats a change that is already stored, and must succeed all the same.
  backend.interference.loseResponse('PATCH /execucoes/*');
  await editor.getByRole('button', { name: 'Salvar' }).click();
  await expect(editor.getByRole('alert').filter({ hasText: 'Não foi possível comunicar' })).toBeVisible();
  await editor.getByRole('button', { name: 'Salvar' }).click();
  await expect(editor).toBeHidden();
  await expect(rows(page).filter({ hasText: number })).toContainText('João Batista Ferreira');

  await startBatchCancellation(page);
  // Selects four executions. Row 1 is finished and row 3 is deleted before the confirmation, so
  // rows 0 and 2 remain to be cancelled.
  for (const row of [0, 1, 2, 3]) await rows(page).nth(row).getByRole('checkbox').click();
  const done = findExecutionRecord(backend, await readExecutionNumber(page, 1));
  const deleted = findExecutionRecord(backend, await readExecutionNumber(page, 3));
  const cancel = page.getByRole('button', { name: 'Cancelar selecionados' });
  // selected executions are cancelled even if the list no longer shows them
  await page.getByLabel('Busca geral').fill(`#${number}`);
  await expect(rows(page)).toHaveCount(1);
  await cancel.click();
  // Changes the records after the dialog has opened, so the page still takes all four for open
  // executions.
  if (done) done.status = 'FINALIZADA';
  getPortalByName(backend.data, 'Mercados Sabiá').execucoes.delete(deleted?.id ?? '');
  const confirm = page.getByRole('button', { name: 'Confirmar cancelamento' });
  // Three characters are typed, but only two remain without the trailing space, and that is too
  // short for a reason.
  await page.getByLabel('Motivo do cancelamento').fill('ab ');
  await expect(confirm).toBeDisabled();
  await page.getByLabel('Motivo do cancelamento').fill('Loja em reforma');
  backend.interference.loseResponse('POST /execucoes/cancelar-em-lote');
  await confirm.click();
  await expect(page.getByRole('alert').filter({ hasText: 'Não foi possível comunicar' })).toBeVisible();
  // the planner checks the list before trying again
  await page.getByRole('button', { name: 'Voltar' }).click();
  await cancel.click();
  await page.getByLabel('Motivo do cancelamento').fill('Loja em reforma');
  await confirm.click();
  const result = page.getByRole('dialog', { name: 'Resultado do Cancelamento em Lote' });
  // The second attempt sends the same selection again. Rows 0 and 2 count as cancelled even if the
  // first attempt, whose response was lost, has already cancelled them. The finished and the
  // deleted one are reported by number.
  await expect(result).toContainText('2 chamados foram cancelados.');
  await expect(result).toContainText(`Chamado #${done?.numero_execucao}:`);
  await expect(result).toContainText(`Chamado #${deleted?.numero_execucao}:`);
  await result.getByRole('button', { name: 'Fechar' }).click();
  expect(findExecutionRecord(backend, number)?.status).toBe('CANCELADA');
  await page.getByLabel('Busca geral').fill('');
  // Waits for rows first, since the number would also be missing from a table that is still empty.
  // The list is filtered by PENDENTE, so a cancelled execution must not come back.
  await expect(rows(page)).not.toHaveCount(0);
  await expect(executionTable(page).getByText(number)).toBeHidden();

  const started = await readExecutionNumber(page, 0);
  backend.interference.loseResponse('POST /execucoes/*/iniciar');
  await rows(page).first().getByRole('button', { name: 'Iniciar' }).click();
  await expect(page.getByRole('alert').filter({ hasText: 'Não foi possível comunicar' })).toBeVisible();
  // Despite the error message, the execution was started on the server. The list has to load again
  // and drop it, as it is no longer PENDENTE.
  await expect(executionTable(page).getByText(started)).toBeHidden();
});

test('a planner can assign an execution back to its worker even if the response to the first change got lost', async ({
  page,
  backend,
}) => {
  const { number, editor, executor } = await openFirstExecutionEditor(page, backend);
  const choose = async (name: string) => {
    await executor.click();
    await expect(page.getByRole('option').first()).toBeVisible();
    await executor.fill(name);
    await page.getByRole('option', { name }).click();
  };
  // The editor fills in the worker with a delay. Reading the value at once could give an empty
  // name, which couldn't be chosen again later.
  await expect(executor).not.toHaveValue('');
  const before = await executor.inputValue();
  // The id is taken before the first save, because afterwards the record holds that of the other
  // worker.
  const planned = findExecutionRecord(backend, number)?.usuario_id;
  await choose('João Batista');
  backend.interference.loseResponse('PATCH /execucoes/*');
  await editor.getByRole('button', { name: 'Salvar' }).click();
  await expect(editor.getByRole('alert').filter({ hasText: 'Não foi possível comunicar' })).toBeVisible();
  // Proves that the first save reached the backend although the planner saw an error.
  expect(findExecutionRecord(backend, number)?.usuario_id).not.toBe(planned);
  // Now the editor shows the worker it was opened with, while the server has another one. If it
  // compared only with its initial values, it would find nothing to save and the wrong worker
  // would stay.
  await choose(before);
  await editor.getByRole('button', { name: 'Salvar' }).click();
  await expect(editor).toBeHidden();
  expect(findExecutionRecord(backend, number)?.usuario_id).toBe(planned);
});

test('editing an execution saves a typed worker if only one matches, and else asks for a choice', async ({
  page,
  backend,
}) => {
  const { number, editor, executor } = await openFirstExecutionEditor(page, backend);
  // One letter matches several workers, so leaving the field picks none of them and asks for a
  // choice.
  await executor.fill('a');
  await executor.press('Tab');
  await expect(editor.getByText('Selecione o executor.')).toBeVisible();
  await editor.getByRole('combobox', { name: 'Loja' }).fill('LJ-0125');
  await page.getByRole('option', { name: 'LJ-0125' }).click();
  await executor.click();
  // users responsible for the chosen target come first
  await expect(page.getByRole('option').first()).toContainText('Aline Pacheco');
  await expect(page.getByRole('option').nth(1)).toContainText('Rafael Monteiro');
  // The text matches João Batista without accents or capitals. As he is the only match, leaving
  // the field with Tab is enough to choose him.
  await executor.fill('joao batista');
  await executor.press('Tab');
  await editor.getByRole('button', { name: 'Salvar' }).click();
  await expect(editor).toBeHidden();
  const { id: usuario_id } = getAccountByEmail(backend.data, 'joao@sabia.example');
  // Compares these two fields and ignores the rest of the record.
  expect(findExecutionRecord(backend, number)).toMatchObject({ alvo_codigo_externo: 'LJ-0125', usuario_id });
});

test('editing an execution saves a target and a worker that are typed without waiting for the options', async ({
  page,
  backend,
}) => {
  const { number, editor, executor } = await openFirstExecutionEditor(page, backend);
  const target = editor.getByRole('combobox', { name: 'Loja' });
  await expect(target).toBeEnabled();
  await expect(executor).toBeEnabled();
  const typeTarget = async (code: string) => {
    // Holds back the workers of the new target, so that the test can type while the options are
    // still missing. It is set up before the code is entered, because Tab sends the request.
    const workers = backend.interference.holdResponse('GET /execucoes/alvos/*/executores-disponiveis');
    // pastes the code over the chosen target
    await target.click({ button: 'right' });
    await page.keyboard.insertText(code);
    await page.keyboard.press('Tab');
    // Resolves when the request has reached the backend, which shows that the target was accepted.
    await workers.arrived;
    return workers;
  };
  const workers = await typeTarget('LJ-0125');
  // if the field were disabled, this would press the button behind it
  await page.keyboard.type('Batista F');
  // Enter is pressed while no options have arrived. The choice must be remembered and made when
  // the response is released.
  await page.keyboard.press('Enter');
  workers.release();
  await expect(executor).toHaveValue(/João Batista/);

  const others = await typeTarget('LJ-0126');
  await executor.dblclick();
  await page.keyboard.type('Luana');
  // Starts listening before the release, since the response could otherwise pass unnoticed and the
  // test would wait in vain.
  const areShown = page.waitForResponse(/executores-disponiveis/);
  others.release();
  await areShown;
  // Completes the text after the options have arrived. "Luana" and " R" must join to "Luana R", so
  // the new options may not discard what was typed before them.
  await page.keyboard.type(' R');
  await page.keyboard.press('Tab');
  await editor.getByRole('button', { name: 'Salvar' }).click();
  await expect(editor).toBeHidden();
  expect(findExecutionRecord(backend, number)).toMatchObject({
    alvo_codigo_externo: 'LJ-0126',
    usuario_nome: 'Luana Ribeiro',
  });
});

test('editing an execution shows the worker whom a colleague has just assigned to it', async ({
  page,
  backend,
}) => {
  await openExecutionList(page, backend, '?status=PENDENTE');
  const { id: usuario_id, nome: usuario_nome } = getAccountByEmail(backend.data, 'luana@sabia.example');
  // Changes the record after the list has loaded, so the row still shows the former worker and the
  // editor has to get the current one. If there were no record, the values would go to a throwaway
  // object and the expectations below would fail.
  Object.assign(findExecutionRecord(backend, await readExecutionNumber(page, 0)) ?? {}, {
    usuario_id,
    usuario_nome,
  });
  await rows(page).first().getByRole('button', { name: 'Editar registro' }).click();
  await expect(page.getByRole('combobox', { name: 'Executor' })).toHaveValue(/Luana Ribeiro/);
  // Saving without any change must keep the colleague's choice and not write back the worker from
  // the outdated row.
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(rows(page).first()).toContainText('Luana Ribeiro');
});

test('a planner who has left the list is still told the result of cancelling several executions', async ({
  page,
  backend,
}) => {
  // Has to come before the page loads, so that the page's timers run on the clock that is moved
  // forward below.
  await page.clock.install();
  await signIn(page, backend, THIAGO);
  // Uses the link and not goto(), so that goBack() later moves within the running app. A fresh
  // page load would lose the pending request.
  await page.locator('a[href="/execucoes"]').click();
  await startBatchCancellation(page);
  await rows(page).first().getByRole('checkbox').click();
  await page.getByRole('button', { name: 'Cancelar selecionados' }).click();
  await page.getByLabel('Motivo do cancelamento').fill('Loja em reforma');
  const slow = backend.interference.holdResponse('POST /execucoes/cancelar-em-lote');
  await page.getByRole('button', { name: 'Confirmar cancelamento' }).click();
  // Makes sure that the request is on its way before the planner leaves the list.
  await slow.arrived;
  await page.goBack();
  await expect(executionTable(page)).toBeHidden();
  slow.release();
  const result = page.getByRole('dialog', { name: 'Resultado do Cancelamento em Lote' });
  await expect(result).toContainText('Sucesso!');
  await result.getByRole('button', { name: 'Fechar' }).click();

  // selects other executions while the server is still cancelling the first
  await page.goForward();
  await startBatchCancellation(page);
  // Keeps the record itself, so its status can be checked after the row has changed or gone.
  const next = findExecutionRecord(backend, await readExecutionNumber(page, 1));
  await rows(page).nth(1).getByRole('checkbox').click();
  const cancel = page.getByRole('button', { name: 'Cancelar selecionados' });
  await cancel.click();
  const reason = page.getByLabel('Motivo do cancelamento');
  await reason.fill('Loja em reforma');
  const busy = backend.interference.holdResponse('POST /execucoes/cancelar-em-lote');
  await page.getByRole('button', { name: 'Confirmar cancelamento' }).click();
  await busy.arrived;
  // Lets half a minute pass at once for the page, after which the planner can choose not to wait.
  await page.clock.fastForward(30_000);
  await page.getByRole('button', { name: 'Não aguardar' }).click();
  // Row 1 is still being cancelled on the server. The planner picks row 3 and begins a second
  // cancellation before the first has answered.
  await rows(page).nth(3).getByRole('checkbox').click();
  await cancel.click();
  await reason.fill('Feriado');
  busy.release();
  await expect(result).toContainText('Sucesso!');
  await result.getByRole('button', { name: 'Fechar' }).click();
  expect(next?.status).toBe('CANCELADA');
  // The late result must not disturb the new dialog: it still counts one execution, the one from
  // row 3, and keeps the reason typed so far.
  await expect(page.getByRole('dialog')).toContainText('Cancelar 1 chamado em lote');
  await expect(reason).toHaveValue('Feriado');
});

test('a click right beside a checkbox in the list does not open the execution', async ({ page, backend }) => {
  await openExecutionList(page, backend, '?status=PENDENTE,FINALIZADA');
  await startBatchCancellation(page);
  // Finds the first cell of the first row that contains the status, which is the cell around the
  // checkbox.
  const boxOf = (status: string) => rows(page).filter({ hasText: status }).first().getByRole('cell').first();
  // the tooltip of this checkbox covers the one in the first row
  await executionTable(page).getByRole('checkbox').first().hover();
  await expect(page.getByRole('tooltip')).toBeVisible();
  // Clicks the corner of the cell, two pixels from its edges and thus outside the checkbox.
  await boxOf('Pendente').click({ position: { x: 2, y: 2 } });
  await page.getByLabel('Busca geral').fill('finalizada');
  await boxOf('Finalizada').click({ position: { x: 2, y: 2 } });
  // With force, Playwright clicks without checking that the checkbox can be used, so the press is
  // made even if it is disabled.
  await boxOf('Finalizada').getByRole('checkbox').click({ force: true });
  // One execution is selected after the clicks in both rows. That the count can be read also shows
  // that the list is still open.
  await expect(page.getByText('1 selecionado')).toBeVisible();

  // the selected row appears above, and takes the place of the one that the planner aims at
  const press = await aimAt(boxOf('Finalizada').getByRole('checkbox'));
  await page.getByLabel('Busca geral').fill('');
  // The pending row has to be back before the press, or the press would meet the old layout.
  await boxOf('Pendente').waitFor();
  await press();
  // The count stays at one, so the press has not unselected the row that moved under the pointer.
  await expect(page.getByText('1 selecionado')).toBeVisible();
});

test('a planner can delete an execution although the first response got lost', async ({ page, backend }) => {
  const { number } = await openFirstExecutionEditor(page, backend);
  await page.getByRole('button', { name: 'Excluir' }).click();
  const confirm = page.getByRole('button', { name: 'Confirmar exclusão' });
  // The first request deletes the execution without the browser learning of it. The second one
  // then asks for something that is already gone, and the page must treat this as done.
  backend.interference.loseResponse('DELETE /execucoes/*');
  await confirm.click();
  await expect(page.getByRole('alert').filter({ hasText: 'Não foi possível comunicar' })).toBeVisible();
  await confirm.click();
  // No dialog may remain, neither the confirmation nor the editor behind it.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(executionTable(page).getByText(number)).toBeHidden();
});

test('on the phone, the list returns to the same card after a planner has opened an execution', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, THIAGO);
  // the first visit scrolls to today, even if there are earlier days
  await phone.open('/execucoes');
  // Scrolling happens some time after loading, so the position is polled.
  await expect.poll(() => page.evaluate(() => window.scrollY)).toBeGreaterThan(0);
  await expect(page.getByRole('button', { name: /^Hoje, / })).toBeInViewport();

  // the button scrolls to the top of the day before, even if that renders slowly
  const device = await page.context().newCDPSession(page);
  // Makes the processor seem ten times slower. The rate is set back to 1 below, so that the rest
  // of the test runs at normal speed.
  await device.send('Emulation.setCPUThrottlingRate', { rate: 10 });
  await page.getByRole('button', { name: 'Data anterior com chamados' }).click();
  const yesterday = page.getByRole('button', { name: /^Ontem, / });
  // The distance is measured from the top of the screen. While the heading isn't rendered there is
  // no box, and polling goes on.
  await expect.poll(async () => (await yesterday.boundingBox())?.y).toBeLessThan(100);
  await device.send('Emulation.setCPUThrottlingRate', { rate: 1 });

  // Moves all executions to one day in the past, which makes that day long enough to scroll far
  // and to have a hundredth card.
  for (const { record } of getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()) {
    record.data_programada_data = '2020-02-03';
  }
  await phone.open('/execucoes?data_mobile=2020-02-03');
  // a user who scrolls before the day has loaded completely isn't taken back to its top
  await page.waitForFunction(() => {
    // Runs again and again until the scrolling takes effect, because the page is too short for it
    // at first. It waits for a card, so that it scrolls the list and not an empty page.
    if (document.querySelector('[id^=execution-mobile-card]')) window.scrollTo(0, 21_000);
    return window.scrollY > 0;
  });
  await expect(cards(page).first()).toBeVisible();
  expect(await listAccessibilityFaults(page)).toEqual([]);

  // Names the card by its position in the whole day, which stays the same whichever cards are
  // rendered.
  const card = page.locator('[aria-posinset="100"]');
  // the cards around it get their real heights only when they are rendered
  await expect(() => card.scrollIntoViewIfNeeded()).toPass();
  const topOf = () => card.evaluate((element) => Math.round(element.getBoundingClientRect().top));
  const opener = card.getByText(/^ID \d/);
  // waits until the card accepts presses: until then, Playwright scrolls the page to try again
  await opener.click({ trial: true });
  // Measured after the trial press, which may still have scrolled the page. The value is rounded,
  // so fractions of a pixel don't matter when it is compared after the return.
  const top = await topOf();
  await opener.click();
  await expect(page).toHaveURL(/execucoes\/[\da-f-]+/);
  await phone.pressBack();
  await expect(card).toBeVisible();
  await expect.poll(topOf).toBe(top);

  await page.getByRole('button', { name: 'toque para voltar para Hoje' }).click();
  const today = page.getByRole('button', { name: 'Hoje selecionado' });
  const evening = await today.innerText();
  // the page stays open until the next day
  await page.clock.setSystemTime(Date.now() + 24 * 60 * 60_000);
  await expect(today).not.toHaveText(evening);
});

test('after switching to another Portal, the list of executions ignores late responses from the former one', async ({
  page,
  backend,
}) => {
  const link = '/execucoes?status=PENDENTE&alvos=x';
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  await page.goto(link);
  // No target matches the filter, so the list in this Portal is empty. Rows that appear later
  // can't come from this search.
  await expect(page.getByText('Nenhum resultado para os filtros selecionados.')).toBeVisible();
  const late = backend.interference.holdResponse('GET /execucoes');
  // Typing sends a new request, which stays unanswered while the planner changes the Portal.
  await page.getByLabel('Busca geral').fill('loja');
  await late.arrived;
  await changePortal(page, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  await expect(page).toHaveURL(/dashboard/);
  await page.locator('a[href="/execucoes"]').click();
  const shown = page.getByRole('main').getByRole('row');
  // These rows include the header, so the one with index 1 is the first below it.
  await expect(shown.nth(1)).toBeVisible();
  const before = await shown.allInnerTexts();
  late.release();
  // Compares with the texts taken before the release. They were read as inner texts, and
  // toHaveText() would by default compare the text content, which can differ in white space.
  await expect(shown).toHaveText(before, { useInnerText: true });

  // opens a link that was copied in the other Portal
  await page.locator('a[href="/dashboard"]').click();
  await changePortal(page, 'Ipê Manutenção Predial', 'Mercados Sabiá');
  await expect(page.getByRole('button', { name: 'Mercados Sabiá' })).toBeVisible();
  await page.goto(link);
  // Both filters of the link, the status and the target, must be gone from the address.
  await expect(page).toHaveURL(/\/execucoes$/);
  await expect(rows(page)).not.toHaveCount(1);
});

test('the list of executions has no batch actions after the planner has lost the permission', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, THIAGO);
  // Takes the permissions away after signing in, so the session began with them. The pattern
  // matches the end of a code: EXECUCOES_CANCELAR is removed, while EXECUCOES_CRIAR_INDIVIDUAL
  // stays.
  for (const profile of getPortalByName(backend.data, 'Mercados Sabiá').perfis.values()) {
    profile.permissoes = profile.permissoes.filter((code) => !/_(CANCELAR|CRIAR_LOTE)$/.test(code));
  }
  await page.getByRole('link', { name: 'Chamados', exact: true }).click();
  // Waits for the rows, since the button would also be absent while the list is loading.
  await expect(rows(page).first()).toBeVisible();
  await expect(page.getByRole('button', { name: 'Ações em lote' })).toBeHidden();
});

test('a user who may start, but not fill executions stays on the list after starting one', async ({
  page,
  backend,
}) => {
  // EXECUCOES_RESPONDER, which allows continuing an execution, is left out on purpose. The
  // permissions are set before signing in, so the session starts with them.
  setSoniasPermissions(backend, 'EXECUCOES_VISUALIZAR', 'EXECUCOES_ESCOPO_TODAS', 'EXECUCOES_INICIAR');
  await signIn(page, backend, 'sonia@sabia.example');
  await page.goto('/execucoes?status=PENDENTE');
  const started = await readExecutionNumber(page, 0);
  await rows(page).first().getByRole('button', { name: 'Iniciar' }).click();
  await expect(page.getByText('Registro de chamado iniciado.')).toBeVisible();
  // The list still shows what is PENDENTE, so the started execution leaves it.
  await expect(executionTable(page).getByText(started)).toBeHidden();
});
