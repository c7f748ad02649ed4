/*
 * Goes through the page of classifications as its users do: editing, choosing columns, filtering,
 * exporting, and reading without the right to edit. Most tests open it through
 * `openClassifications` and find its table through `grid`. Where timing matters, a test holds,
 * loses or refuses a response of the backend before the click that causes the request. The
 * backend's log then shows how many requests were really made.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import readSheets from 'read-excel-file/node';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { changePortal, expect, setSoniasPermissions, signIn, test } from './harness';

const grid = (page: Page) => page.getByRole('table', { name: 'Formatos' });

async function openClassifications(page: Page, backend: Backend, email = 'beatriz@sabia.example') {
  await signIn(page, backend, email);
  await page.goto('/classificacoes');
}

/**
 * Call it before the page loads its list. The ids are made from the number, so 7 gives one that
 * ends in 000000000007, and a second call would replace the same entries instead of adding more.
 */
function addClassifications(backend: Backend, count: number) {
  const { classificacoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  for (let number = 1; number <= count; number += 1) {
    const id = `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`;
    classificacoes.set(id, { id, nome: `Região ${number}`, cor: '#1976D2', ativo: true });
  }
}

test('an administrator can create, rename and deactivate a classification', async ({ page, backend }) => {
  await openClassifications(page, backend);
  await page.getByRole('button', { name: 'Criar Formato' }).click();
  const name = page.getByLabel('Nome — Formato');
  await expect(name).toBeFocused();

  await page.getByRole('button', { name: 'Roxo' }).click();
  // Saves without a name. The focus must move from the button to the field that needs correcting.
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Informe um nome para Formato.')).toBeVisible();
  await expect(name).toBeFocused();

  // The sample already has this name, so the server refuses it. The dialog must stay open with the
  // chosen colour, which is checked again further down.
  await name.fill('Atacado');
  await name.press('Enter');
  const refusal = page.getByRole('alert').filter({ hasText: 'Já existe uma classificação com este nome.' });
  await expect(refusal).toBeVisible();
  await expect(name).toBeFocused();
  await name.fill('Quiosque');
  await name.press('Enter');
  // The pattern also matches "Quiosque de rua", so the same locator still finds the row after it
  // has been renamed.
  const row = grid(page).getByRole('row', { name: /Quiosque/ });
  await expect(row).toContainText('0 lojas');
  // The short limit makes sure that the old refusal goes away along with the successful save,
  // rather than lingering beside the new row.
  await expect(refusal).toBeHidden({ timeout: 1000 });

  // The second click of the double click must neither close the dialog nor open another one.
  await row.getByRole('button', { name: 'Editar formato' }).dblclick();
  await expect(page.getByRole('button', { name: 'Roxo — Selecionada' })).toBeVisible();
  await name.fill('Quiosque de rua');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(grid(page).getByText('Quiosque de rua')).toBeVisible();

  await row.getByRole('button', { name: 'Inativar formato' }).click();
  // Holding the response keeps the deletion running, so the second click on "Confirmar" falls into
  // it. The log must still contain a single request.
  const response = backend.interference.holdResponse('DELETE /alvos/classificacoes/*');
  await page.getByRole('button', { name: 'Confirmar' }).dblclick();
  await response.arrived;
  await expect(page.getByRole('button', { name: 'Cancelar' })).toBeDisabled();
  response.release();
  await expect(grid(page).getByText('Quiosque de rua')).toBeHidden();
  expect(backend.log.matching('DELETE /alvos/classificacoes/*')).toHaveLength(1);
  // The row that the user worked on is gone. The focus has to move to a remaining one, or a
  // keyboard user would have to start again from the top of the page.
  await expect(grid(page).getByRole('row', { name: /Supermercado/ })).toBeFocused();
});

test('the program asks before the user leaves a classification that is still being saved', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  // Arrives through a link, so that going back below leads to another page of the program.
  await page.getByRole('link', { name: 'Formatos' }).click();
  await page.getByRole('button', { name: 'Criar Formato' }).click();
  await page.getByLabel('Nome — Formato').fill('Quiosque');
  const response = backend.interference.holdResponse('POST /alvos/classificacoes');
  await page.keyboard.press('Enter');
  // Going back only once the request has reached the backend makes sure that the save is really
  // under way when the program asks.
  await response.arrived;
  await page.goBack();
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  response.release();
  await expect(grid(page).getByText('Quiosque')).toBeVisible();
});

test('a new classification appears in the list although the response to its creation got lost', async ({
  page,
  backend,
}) => {
  await openClassifications(page, backend);
  await page.getByRole('button', { name: 'Criar Formato' }).click();
  await page.getByLabel('Nome — Formato').fill('Quiosque');
  // The server creates the classification, but the page gets an error. It can't know which of the
  // two happened, so the list must be loaded again even though the user discards the form.
  backend.interference.loseResponse('POST /alvos/classificacoes');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('Não foi possível comunicar com o servidor.');
  await page.getByRole('button', { name: 'Cancelar' }).click();
  await page.getByRole('button', { name: 'Descartar' }).click();
  await expect(grid(page).getByText('Quiosque')).toBeVisible();
});

test('the list of classifications shows an error and a retry button if it cannot be loaded', async ({
  page,
  backend,
}) => {
  // Refuses two requests and answers later ones, so the retry button can lead to a filled list.
  backend.interference.refuse('GET /alvos/classificacoes', 503, 'UNAVAILABLE', 2);
  await openClassifications(page, backend);
  await expect(page.getByText('Não foi possível concluir a operação.')).toBeVisible();
  // A failed load must not look like an empty list.
  await expect(page.getByText('Não há registros para exibir.')).toBeHidden();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(grid(page).getByText('Atacado')).toBeVisible();
});

test('a user’s choice of table columns also applies in another browser', async ({
  page,
  otherBrowser,
  backend,
}) => {
  const preference = '/ui-preferences/classificacoes-grid/columns' as const;
  // The user chooses columns before the stored choice has arrived. When it does arrive, it must
  // not undo what was just clicked.
  const stored = backend.interference.holdResponse(`GET ${preference}`);
  await openClassifications(page, backend);
  await stored.arrived;
  await page.getByRole('button', { name: 'Colunas' }).click();
  // These are three of the four data columns. Unchecking them leaves "Lojas ativas" beside the
  // column of actions.
  const chosen = page.getByRole('checkbox', { name: /Lojas inativas|Status|Formato/ });
  // two columns are named by the Portal's vocabulary, which may still be loading
  await expect(chosen).toHaveCount(3);
  // clicks all at once: on a slow machine, single clicks would be saved in several requests
  await chosen.evaluateAll((columns: HTMLElement[]) => {
    for (const column of columns) column.click();
  });
  stored.release();
  await expect.poll(() => backend.log.matching(`PUT ${preference}`)).toHaveLength(1);
  await page.keyboard.press('Escape');
  await expect(grid(page).getByRole('columnheader')).toHaveText(['Ações', 'Lojas ativas']);

  await openClassifications(otherBrowser, backend);
  await expect(grid(otherBrowser).getByRole('columnheader')).toHaveText(['Ações', 'Lojas ativas']);
  await otherBrowser.getByRole('button', { name: 'Colunas' }).click();
  // Switches off the last data column, which leaves nothing to export.
  await otherBrowser.getByRole('checkbox', { name: 'Lojas ativas' }).click();
  await expect(otherBrowser.getByLabel('Exportar dados')).toBeDisabled();
  await otherBrowser.getByRole('button', { name: 'Restaurar padrão' }).click();
  await otherBrowser.keyboard.press('Escape');
  // The four data columns and the one with the actions.
  await expect(grid(otherBrowser).getByRole('columnheader')).toHaveCount(5);

  await page.getByRole('button', { name: 'Colunas' }).click();
  // Click and reload happen in the same task of the page, so there is no pause in which the change
  // could be saved first. It must survive all the same, together with this page's earlier choice,
  // although the other browser has gone back to the default.
  await page.getByRole('checkbox', { name: 'Status' }).evaluate((column: HTMLElement) => {
    column.click();
    window.location.reload();
  });
  await expect(grid(page).getByRole('columnheader')).toHaveText(['Ações', 'Lojas ativas', 'Status']);
});

test('a keyboard user can filter the list so that it includes inactive classifications', async ({
  page,
  backend,
}) => {
  await openClassifications(page, backend);
  // Waits for a row that must be there. Without this, the next check would also pass on a list
  // that is still loading.
  await expect(grid(page).getByText('Atacado')).toBeVisible();
  await expect(grid(page).getByText('Loja conceito')).toBeHidden();

  await page.getByRole('button', { name: 'Filtros', exact: true }).press('Enter');
  await page.getByRole('combobox', { name: 'Status' }).press('Enter');
  await expect(page.getByRole('option', { name: 'Ativo', exact: true })).toBeFocused();
  const selectAll = page.getByRole('button', { name: 'Marcar todos', exact: true });
  // The focus starts on the first option. Two steps back lead out of the options to the button
  // that marks them all.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Shift+Tab');
  await expect(selectAll).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(page.getByRole('option', { name: 'Inativo' })).toHaveAttribute('aria-selected', 'true');
  // The first Escape closes the options, the second the filters. The focus must then be back on
  // the button that opened them.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('button', { name: 'Filtros', exact: true })).toBeFocused();
  await expect(grid(page).getByText('Loja conceito')).toBeVisible();
});

test('the exported spreadsheet contains the rows and columns that the screen shows', async ({
  page,
  backend,
}) => {
  await openClassifications(page, backend);
  await page.getByLabel('Busca geral').fill('ataca');
  // The heading and one match.
  await expect(grid(page).getByRole('row')).toHaveCount(2);
  await page.getByRole('button', { name: 'Exportar dados' }).click();
  // Starts waiting before the click, as a quick download could otherwise be over before anyone
  // listens.
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Exportar Excel' }).click();
  const file = await saving;
  expect(file.suggestedFilename()).toMatch(/^formatos_\d{4}-\d\d-\d\d_\d{4}\.xlsx$/);
  const [sheet] = await readSheets(await readFile(await file.path()));
  expect(sheet?.sheet).toBe('Formatos');
  // The column of actions is left out, as it holds buttons and no data.
  expect(sheet?.data[0]).toEqual(['Formato', 'Lojas ativas', 'Lojas inativas', 'Status']);
  expect(sheet?.data[1]?.[0]).toBe('Atacado');
});

test('a user can export 1,111 classifications as a PDF report, but is told that 2,100 are too many', async ({
  page,
  backend,
}) => {
  addClassifications(backend, 2100);
  await openClassifications(page, backend);
  await expect(grid(page).getByText('Aberta 24 horas')).toBeVisible();
  // The table creates rows only around the visible part, so 2,100 entries must not lead to as many
  // elements.
  expect(await grid(page).getByRole('row').count()).toBeLessThan(60);
  await grid(page).hover();
  // Far more than the height of the list, to reach its end. "Supermercado" sorts after each
  // "Região" and so isn't rendered before that.
  await page.mouse.wheel(0, 500_000);
  await expect(grid(page).getByText('Supermercado')).toBeVisible();

  const exportPdf = page.getByRole('button', { name: 'Exportar PDF' });
  await page.getByRole('button', { name: 'Exportar dados' }).click();
  await exportPdf.click();
  await expect(page.getByText(/^O relatório é muito grande/)).toBeVisible();

  await page.keyboard.press('Escape');
  // Matches the numbers that begin with 1: one with a single digit, 10 from 10 to 19, 100 from 100
  // to 199 and 1,000 from 1000 to 1999, which makes 1,111.
  await page.getByLabel('Busca geral').fill('Região 1');
  await page.getByRole('button', { name: 'Exportar dados' }).click();
  await exportPdf.click();
  await expect(page.getByText(/^O relatório contém 1111 registros/)).toBeVisible();
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Confirmar' }).click();
  expect((await saving).suggestedFilename()).toMatch(/^formatos_.*\.pdf$/);
});

test('a PDF report is not saved if the user switches to another Portal while it is generated', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  await page.goto('/classificacoes');
  await expect(grid(page).getByText('Atacado')).toBeVisible();
  // A tab in the same context shares the session, so changing the Portal there affects the first
  // page, too.
  const otherTab = await context.newPage();
  await otherTab.goto('/dashboard');

  let saved = false;
  page.on('download', () => {
    saved = true;
  });
  const logo = '**/brand/tovalin-logo.png';
  // Replaced at once, as a promise runs its function while it is being created. The empty function
  // only gives the variable a value until then.
  let sendLogo = () => {};
  const portalChanged = new Promise<void>((resolve) => {
    sendLogo = resolve;
  });
  // The report needs the logo, so holding it back stops the generation halfway for as long as the
  // test wants.
  await page.route(logo, async (route) => {
    await portalChanged;
    await route.continue();
  });
  const logoAsked = page.waitForRequest(logo);
  await page.getByRole('button', { name: 'Exportar dados' }).click();
  await page.getByRole('button', { name: 'Exportar PDF' }).click();
  await logoAsked;
  await changePortal(otherTab, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  // The heading shows that the first tab has taken over the new Portal. The logo is released only
  // then, so the report is certain to finish after the change.
  await expect(page.getByRole('heading', { name: 'Classificações' })).toBeVisible();
  sendLogo();
  await expect(page.getByText(/^O Portal foi alterado durante a geração/)).toBeVisible();
  // Checked after the message has appeared. Earlier, `false` might just mean that the report
  // wasn't finished yet.
  expect(saved).toBe(false);
});

test('the list of classifications has no edit buttons for a user with read permission only', async ({
  page,
  backend,
}) => {
  setSoniasPermissions(backend, 'TIPOS_LOCAIS_VISUALIZAR');
  await openClassifications(page, backend, 'sonia@sabia.example');
  // The first column is the one for actions. A dash there means that the row offers none.
  await expect(
    grid(page)
      .getByRole('row', { name: /Atacado/ })
      .getByRole('cell')
      .first(),
  ).toHaveText('—');
  await expect(page.getByRole('button', { name: 'Criar Formato' })).toBeHidden();
  // Exporting needs no right to edit, so it must remain possible.
  await expect(page.getByRole('button', { name: 'Exportar dados' })).toBeEnabled();
});
