/*
 * Drives the list of forms and its dialogs through lost responses, refused requests and results
 * that arrive after the user has moved on. The backend's interference is set up just before the
 * step it should hit, and the page is then judged by what it shows, in one test also by the number
 * of logged requests. Small helpers find a form's row and open its menu, so the tests can act on
 * forms by name.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { getPortalByName } from '../standins/backend/data/backendData';
import type { RequestPattern } from '../standins/backend/testing/requestPattern';
import { expect, signIn, test } from './harness';

const PLANNER = 'thiago@sabia.example';

/**
 * The pattern may match anywhere in the row's name, so one for an original also finds its copies.
 * Playwright refuses to click if several rows match, which is why a copy is addressed with its
 * suffix.
 */
const row = (page: Page, name: RegExp) =>
  page.getByRole('table', { name: 'Checklists' }).getByRole('row', { name });

const connectionError = (page: Page) => page.getByText(/^Não foi possível comunicar com o servidor/);

/**
 * The pattern must match a single row. The menu item is double-clicked, so each journey that uses
 * this helper also exposes the action to an impatient second click.
 */
async function chooseMenuAction(page: Page, form: RegExp, action: string) {
  await row(page, form)
    .getByRole('button', { name: /^Mais ações de/ })
    .click();
  await page.getByRole('menuitem', { name: action }).dblclick();
}

test('forms are created, copied and imported only once although responses get lost', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, PLANNER);
  await page.getByRole('link', { name: 'Checklists' }).click();
  await page.getByRole('button', { name: 'Gerenciar categorias' }).click();
  const used = page.getByRole('row', { name: /Rotina/ });
  // A category that still has forms can't be deleted. The new one below starts with 0 forms.
  await expect(used.getByRole('button', { name: 'Excluir categoria' })).toBeDisabled();
  await page.getByRole('button', { name: 'Nova categoria' }).click();
  await page.getByRole('textbox', { name: 'Nome' }).fill('Brigada');
  backend.interference.loseResponse('POST /formularios/categorias');
  await page.keyboard.press('Enter');
  await expect(connectionError(page)).toBeVisible();
  await page.getByRole('button', { name: 'Salvar' }).dblclick();
  // Saving was tried once with a lost response and then double-clicked. A duplicate category would
  // give a second matching row, and the assertion would fail because it needs exactly one.
  await expect(page.getByRole('row', { name: /Brigada/ })).toContainText('0 modelos');
  await page.getByRole('button', { name: 'Voltar à lista de modelos' }).click();

  // The response is held until the category and the name have been filled in, so the suggested
  // code has to appear in a dialog that is already being edited.
  const code = backend.interference.holdResponse('GET /formularios/proximo-codigo');
  await page.getByRole('button', { name: 'Novo modelo' }).click();
  await page.getByLabel('Categoria de Checklists').click();
  await page.getByRole('option', { name: 'Brigada' }).click();
  await page.getByRole('textbox', { name: 'Modelo de Checklist' }).fill('Extintores');
  await code.arrived;
  code.release();
  await expect(page.getByRole('textbox', { name: 'Código' })).toHaveValue(/^FORM-/);
  backend.interference.loseResponse('POST /formularios');
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(connectionError(page)).toBeVisible();
  await page.getByRole('button', { name: 'Salvar' }).dblclick();
  await page.waitForURL(/\/formularios\/[^/]+\/builder$/);
  // One entry is expected even though the form was submitted, its response lost, and the button
  // then double-clicked.
  expect(backend.log.matching('POST /formularios')).toHaveLength(1);
  await page.goBack();

  backend.interference.loseResponse('POST /formularios/*/duplicar');
  await chooseMenuAction(page, /Extintores/, 'Duplicar');
  await expect(page.getByText(/Confira na lista se a cópia já existe/)).toBeVisible();
  await page.keyboard.press('Escape');
  // The original and one copy: the copy was made although its response was lost, and the double
  // click on the menu item must not have made another.
  await expect(row(page, /Extintores/)).toHaveCount(2);
  // The wait starts before the click, as a download that begins earlier than the wait would be
  // missed.
  const saving = page.waitForEvent('download');
  await chooseMenuAction(page, /Extintores \(cópia\)/, 'Exportar');
  const saved = await saving;
  const bytes = await readFile(await saved.path());

  await page.getByRole('button', { name: 'Importar checklist' }).click();
  const choose = (buffer: Buffer) =>
    page
      .getByLabel('Pacote')
      .setInputFiles({ name: saved.suggestedFilename(), mimeType: 'text/html', buffer });
  // the focused button disappears while the file is checked, which must not count as leaving the dialog
  await page.getByRole('button', { name: 'Procurar no computador' }).focus();
  // Renaming the form inside the exported file breaks its signature, so the package is rejected.
  // The untouched bytes are chosen afterwards in the same dialog and have to be accepted.
  await choose(Buffer.from(bytes.toString().replaceAll('Extintores', 'Hidrantes')));
  await expect(page.getByText(/^O pacote XML foi adulterado/)).toBeVisible();
  // a form can be imported even if the options for its automation can't be loaded
  backend.interference.refuse('GET /formularios/automacoes/opcoes', 503, 'UNAVAILABLE');
  backend.interference.refuse('GET /alvos/classificacoes', 503, 'UNAVAILABLE');
  await choose(bytes);
  await expect(page.getByText('Assinatura válida')).toBeVisible();
  await expect(page.getByLabel('Categoria de Checklists')).toHaveValue('Brigada');
  // This code belongs to a form that exists already, so the first import fails and leads back to
  // the review. That is why the step to the confirmation is taken a second time further down.
  await page.getByLabel('Código do novo modelo').fill('ABERTURA');
  await page.getByRole('button', { name: 'Voltar' }).click();
  await page.getByRole('button', { name: 'Avançar para revisão' }).click();
  await page.getByRole('button', { name: 'Avançar para confirmação' }).dblclick();
  await page.getByRole('button', { name: 'Importar formulário' }).click();
  await expect(page.getByText(/^O código anterior já está em uso/)).toBeVisible();
  await page.getByRole('button', { name: 'Avançar para confirmação' }).click();
  backend.interference.loseResponse('POST /formularios/importar');
  await page.getByRole('button', { name: 'Importar formulário' }).click();
  await expect(connectionError(page)).toBeVisible();
  await page.getByRole('button', { name: 'Importar formulário' }).dblclick();
  await expect(page.getByText('Formulário importado com sucesso!')).toBeVisible();
  await page.getByRole('button', { name: 'Fechar' }).last().click();
  await expect(
    page.getByText('Modelo de checklist "Extintores (cópia)" importado com sucesso.'),
  ).toBeVisible();
  // The original, its copy and the imported form, which carries the name of the copy.
  await expect(row(page, /Extintores/)).toHaveCount(3);
  // The two entries are the attempt with the code already in use and the one whose response was
  // lost. The double click after that must not add a third.
  expect(backend.log.matching('POST /formularios/importar')).toHaveLength(2);
});

test('a planner who deactivates a form can also cancel its pending executions', async ({
  page,
  otherBrowser,
  backend,
}) => {
  // The clock has to be installed before the page loads, so that the page's timers are under its
  // control when the test skips 30 seconds. Until then, time runs on normally.
  await page.clock.install();
  await signIn(page, backend, PLANNER);
  await page.goto('/formularios');
  await expect(row(page, /Anotação de visita/)).toContainText(/\d+ pendente\(s\)/);
  // The second browser deactivates the form and keeps its pending executions. The first page isn't
  // told, so its own attempt works on outdated data and must still lead to the question about
  // those executions.
  await signIn(otherBrowser, backend, 'beatriz@sabia.example');
  await otherBrowser.goto('/formularios');
  await chooseMenuAction(otherBrowser, /Anotação de visita/, 'Desativar');
  await otherBrowser.getByRole('button', { name: 'Manter pendentes' }).click();
  await expect(row(otherBrowser, /Anotação de visita/)).toBeHidden();
  // the focus moves to the next row, as the deactivated form and its menu are gone
  await expect(row(otherBrowser, /Auditoria de padrão/)).toBeFocused();

  // this page still shows the form as active
  await chooseMenuAction(page, /Anotação de visita/, 'Desativar');
  backend.interference.refuse('POST /formularios/*/cancelar-pendentes', 503, 'UNAVAILABLE');
  // A locator is looked up again at each use, so this one also serves the later dialogs. Here the
  // question has to stay open through a refusal and a lost response until the third attempt
  // succeeds.
  const cancel = page.getByRole('button', { name: 'Cancelar pendentes' });
  await cancel.click();
  await expect(page.getByText('Não foi possível concluir a operação.')).toBeVisible();
  backend.interference.loseResponse('POST /formularios/*/cancelar-pendentes');
  await cancel.click();
  await expect(connectionError(page)).toBeVisible();
  await cancel.dblclick();
  await expect(page.getByText('Chamados pendentes cancelados.').last()).toBeVisible();
  await page.goto('/formularios?status=inativo');
  // Waiting for the executions to be mentioned at all keeps the negative check after it from
  // passing on a row that has no such text yet.
  await expect(row(page, /Anotação de visita/)).toContainText('chamados');
  await expect(row(page, /Anotação de visita/)).not.toContainText('pendente');

  // after a lost response, the page must not claim that the executions are still pending
  await page.goto('/formularios');
  await chooseMenuAction(page, /Auditoria de padrão/, 'Desativar');
  backend.interference.loseResponse('POST /formularios/*/cancelar-pendentes');
  await cancel.click();
  await expect(connectionError(page)).toBeVisible();
  await page.getByRole('button', { name: 'Manter pendentes' }).click();
  await expect(page.getByText(/Confira na lista se ainda há chamados pendentes/).last()).toBeVisible();

  await chooseMenuAction(page, /Pesquisa de preços/, 'Desativar');
  const slow = backend.interference.holdResponse('POST /formularios/*/cancelar-pendentes');
  await cancel.click();
  await slow.arrived;
  // Skips the waiting time after which the page offers to stop waiting. The request must have
  // arrived first, or there would be no slow action to give up on.
  await page.clock.fastForward(30_000);
  await page.getByRole('button', { name: 'Não aguardar' }).click();
  await chooseMenuAction(page, /Abertura de loja/, 'Excluir');
  slow.release();
  // The result arrives while the dialog for deleting another form is open, so the message names
  // the form it belongs to. The focus must stay on that dialog's cancel button.
  await expect(page.getByText(/^Pesquisa de preços.*: Chamados pendentes cancelados: /)).toBeVisible();
  await expect(page.getByRole('button', { name: 'Cancelar' })).toBeFocused();
  // The refusal leaves the dialog open with an alert, so the user can confirm again. The second
  // attempt gets a final answer, that the form has a history, and closes the dialog.
  backend.interference.refuse('DELETE /formularios/*', 503, 'UNAVAILABLE');
  const confirm = page.getByRole('button', { name: 'Confirmar' });
  await confirm.click();
  await expect(page.getByRole('dialog').getByRole('alert')).toBeVisible();
  await confirm.click();
  await expect(page.getByText(/^Este checklist já possui histórico/)).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('a planner who does not wait for a slow action on a form can start the next one undisturbed', async ({
  page,
  backend,
}) => {
  await page.clock.install();
  await signIn(page, backend, PLANNER);
  await page.goto('/formularios');
  // Starts an action, gives up waiting after 30 seconds and returns the function that lets the
  // response through, so the caller decides when the late result arrives. The function is handed
  // over without its object and must work when called on its own.
  const chooseAndGoOn = async (request: RequestPattern, action: string) => {
    const slow = backend.interference.holdResponse(request);
    await chooseMenuAction(page, /Anotação de visita/, action);
    await slow.arrived;
    await page.clock.fastForward(30_000);
    await page.getByRole('button', { name: 'Não aguardar' }).click();
    return slow.release;
  };
  // Both actions concern the same form and are unanswered at the same time. The file is released
  // first, and its message must appear although the deactivation is still under way.
  const sendFile = await chooseAndGoOn('GET /formularios/*/exportar', 'Exportar');
  const release = await chooseAndGoOn('PUT /formularios/*', 'Desativar');
  sendFile();
  await expect(page.getByText(/exportado com sucesso/)).toBeVisible();

  await chooseMenuAction(page, /Abertura de loja/, 'Excluir');
  release();
  await expect(row(page, /Anotação de visita/)).toHaveCount(0);
  await page
    .getByRole('dialog', { name: 'Excluir modelo' })
    .getByRole('button', { name: 'Cancelar' })
    .click();
  // The deactivation finished behind the dialog for deleting another form. Its question about
  // pending executions can still be answered once that dialog has been cancelled.
  await page.getByRole('button', { name: 'Manter pendentes' }).click();

  // The form deactivated above is now among the inactive ones. Activating it here also puts it
  // back into the list that the last part starts from.
  await page.goto('/formularios?status=inativo');
  const switchOn = await chooseAndGoOn('PUT /formularios/*', 'Ativar');
  switchOn();
  await expect(page.getByText('Anotação de visita: Checklist ativado com sucesso.')).toBeVisible();

  // on another screen, the user sees the result, but no question about pending executions
  await page.goto('/formularios');
  const switchOff = await chooseAndGoOn('PUT /formularios/*', 'Desativar');
  await page.getByRole('link', { name: 'Dashboard' }).click();
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible();
  // Released only after the heading of the other screen is visible, as a response that came
  // earlier could still find the list of forms open.
  switchOff();
  await expect(page.getByText('Anotação de visita: Checklist inativado com sucesso.')).toBeVisible();
});

test('the dialog for a new form links to the page for categories if the Portal has none', async ({
  page,
  backend,
}) => {
  // The categories are removed before the user signs in, so the page can't have loaded them
  // earlier.
  getPortalByName(backend.data, 'Mercados Sabiá').categorias_formularios.clear();
  await signIn(page, backend, PLANNER);
  await page.goto('/formularios');
  await page.getByRole('button', { name: 'Novo modelo' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Gerenciar categorias' }).click();
  await expect(page.getByRole('button', { name: 'Nova categoria' })).toBeVisible();
});

test('the list of forms has a retry button if it cannot be loaded', async ({ page, backend }) => {
  await signIn(page, backend, PLANNER);
  // A single click on the retry button has to be enough to get past both refusals.
  backend.interference.refuse('GET /formularios', 503, 'UNAVAILABLE', 2);
  await page.goto('/formularios');
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(row(page, /Abertura de loja/)).toBeVisible();
});

test('a form that has just been copied can be chosen for a new execution', async ({ page, backend }) => {
  const planned = page.getByRole('combobox', { name: 'Checklist' });
  const copy = /Abertura de loja \(cópia\)/;
  await signIn(page, backend, PLANNER);
  await page.getByRole('link', { name: 'Chamados', exact: true }).click();
  await page.getByRole('button', { name: 'Novo Registro' }).click();
  // Opening the options once before copying makes the page load them. The test then moves only
  // through links, without a reload, so an outdated list kept in memory would lack the copy and
  // fail the last check.
  await planned.click();
  await expect(page.getByRole('option', { name: 'Abertura de loja' })).toBeVisible();
  await planned.press('Escape');

  await page.getByRole('link', { name: 'Checklists' }).click();
  await chooseMenuAction(page, /Abertura de loja/, 'Duplicar');
  await expect(row(page, copy)).toBeVisible();
  await page.getByRole('link', { name: 'Chamados', exact: true }).click();
  await page.getByRole('button', { name: 'Novo Registro' }).click();
  await planned.click();
  await expect(page.getByRole('option', { name: copy })).toBeVisible();
});
