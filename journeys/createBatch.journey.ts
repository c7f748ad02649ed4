/*
 * Drives the page for creating twenty executions at once in a real browser, while the tests read
 * and change the backend's data directly. A batch passes through three stages: the form is filled
 * in, the page's button opens a confirmation dialog, and the button in that dialog sends the
 * request. Between these stages the tests deactivate targets or hold or lose the response, then
 * compare the page's messages with the executions that the backend holds. The shared helpers
 * follow the same stages, so they have to be called in that order. sendWithoutWaiting also needs a
 * page clock that was installed beforehand.
 */
import type { Page } from '@playwright/test';
import { isoDateToBr } from '../src/text/time/dates';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { COMING_DAY } from '../standins/backend/testing/comingDay';
import { Gate } from '../standins/backend/testing/gate';
import { expect, signIn, test } from './harness';

test('a planner can repeat a partly failed batch of executions without creating any of them twice', async ({
  page,
  backend,
}) => {
  const { alvos, execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  // Reads the backend again on every call, so each assertion sees the state of that moment.
  // Executions of other days give an empty array, which flatMap drops, and a target created twice
  // would appear twice.
  const created = () =>
    [...execucoes.values()].flatMap(({ record }) =>
      record.data_programada_data === COMING_DAY ? [record.alvo_codigo_externo] : [],
    );
  const message = (text: string) => expect(page.getByRole('alert').filter({ hasText: text })).toBeVisible();
  // The button on the page and the one in the dialog have the same name. This one opens the
  // confirmation, whereas `create` below is looked up inside the dialog and sends the batch.
  const confirm = page.getByRole('button', { name: 'Confirmar criação' });
  const confirmation = page.getByRole('dialog', { name: 'Confirmar criação dos registros?' });
  const create = confirmation.getByRole('button', { name: 'Confirmar criação' });

  await signIn(page, backend, 'thiago@sabia.example');
  await page.locator('a[href="/execucoes"]').click();
  await page.getByRole('button', { name: 'Ações em lote' }).click();
  await page.getByRole('menuitem', { name: 'Criar em lote' }).click();
  await expect(page).toHaveURL(/nova\/lote/);
  // after the reload, the chunk of the list isn't loaded any more
  await page.reload();
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.getByRole('option', { name: 'Abertura de loja' }).click();
  await page.getByLabel('Data *').fill(COMING_DAY);
  await page.getByRole('radio', { name: 'Escolher executor por Loja' }).check();
  await page.getByRole('button', { name: 'Selecionar Lojas' }).click();
  const dialog = page.getByRole('dialog', { name: 'Selecionar Lojas' });
  await dialog.getByRole('checkbox', { name: 'Selecionar página atual' }).check();
  // Page Down keeps scrolling after the focused row has left the viewport
  const inUse = dialog.getByRole('row').nth(1);
  await inUse.focus();
  await page.keyboard.press('PageDown');
  // Both checks are needed: the row must have left the viewport, which proves that the key
  // scrolled, and must still hold the focus, so that further keys keep working.
  await expect(inUse).not.toBeInViewport();
  await expect(inUse).toBeFocused();
  // a click on the checkbox while the next page is loading must not deselect anything
  const nextPage = backend.interference.holdResponse('GET /execucoes/lotes/alvos-disponiveis');
  // The hold is set up before this click, which causes the request. Waiting for `arrived` then
  // makes sure that the page is still loading when the checkbox is clicked.
  await dialog.getByRole('button', { name: 'Ir para a página 2', exact: true }).click();
  await nextPage.arrived;
  // With `force`, Playwright skips its checks of whether the element can be clicked. Otherwise it
  // could wait until the page has loaded, and the moment to be tested would be over.
  await dialog.locator('thead input').click({ force: true });
  nextPage.release();
  await expect(dialog.getByRole('checkbox', { name: 'Selecionar página atual' })).not.toBeChecked();
  // with an empty search field, Escape closes the dialog, which asks first
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  // The number in the button's name is the size of the selection. It would be below 20 if the
  // click during loading had deselected the first page, and above 20 if it had added targets of
  // the second.
  await dialog.getByRole('button', { name: 'Confirmar (20)' }).click();
  // No executor is chosen yet, so this click must lead to the message below instead of the
  // confirmation dialog.
  await confirm.click();
  await expect(page.getByText('Escolha um executor para cada Loja selecionada.')).toBeVisible();
  await page.getByRole('button', { name: 'Usar o principal de cada Loja' }).click();
  // a target without a responsible user
  await page.getByRole('listitem').filter({ hasText: 'Sem responsáveis' }).getByRole('combobox').click();
  await page.getByRole('option', { name: 'João Batista Ferreira' }).click();
  await expect(page.getByText('20 prontos para criar')).toBeVisible();
  await confirm.click();

  // another user deactivates two of the targets while the confirmation is open
  const codes = await page
    .getByRole('table', { includeHidden: true })
    .getByText(/^LJ-\d+$/)
    .allTextContents();
  // `slice(1, 3)` takes the second and third code of the table, so the refused targets lie between
  // accepted ones. The codes are read with `includeHidden`, as the open dialog hides the table
  // from the accessibility tree.
  const closed = [...alvos.values()].filter(({ codigo_externo }) =>
    codes.slice(1, 3).includes(codigo_externo),
  );
  // These are the backend's own objects, so the change counts for the next request, and the same
  // references serve to reactivate the targets later.
  for (const target of closed) target.ativo = false;
  // The batch is sent twice from the same dialog, first with a lost response and then with a
  // delayed one. The backend must still end up with 18 executions, which is 20 less the two
  // deactivated targets, and not with 36.
  backend.interference.loseResponse('POST /execucoes/lotes');
  await create.click();
  await expect(confirmation.getByRole('alert')).toContainText('confira na lista se o lote');
  const slow = backend.interference.holdResponse('POST /execucoes/lotes');
  await create.click();
  await slow.arrived;
  // the page asks before leaving, as the refusals would never be seen
  await page.goBack();
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  slow.release();
  await message('Resultado do lote: 18 registros de chamado criados, 2 falhas.');
  const problems = page.getByRole('list', { name: 'Problemas encontrados' });
  for (const { codigo_externo } of closed) await expect(problems).toContainText(codigo_externo);
  expect(created()).toHaveLength(18);

  // the page asks before leaving, as the list of refused targets would be lost
  await page.getByRole('button', { name: 'Fechar', exact: true }).first().click();
  await page.getByRole('button', { name: 'Continuar editando' }).click();

  // only the two refused targets are left to be created
  for (const target of closed) target.ativo = true;
  // The refused batch can't simply be sent again: the button stays disabled until the form
  // changes. Filling in the hour is that change, and it also marks the two late executions, as the
  // first 18 were planned without an hour.
  await expect(confirm).toBeDisabled();
  await page.getByRole('textbox', { name: 'Hora' }).fill('08:30');
  await expect(page.getByText('2 prontos para criar')).toBeVisible();
  // The route has to be in place before the batch is sent, as success leads to the list at once.
  // Each matching request then waits until the gate is opened below.
  const listFiles = new Gate();
  await page.route('**/assets/ExecutionsRoute-*.js', async (route) => {
    await listFiles.opened;
    await route.continue();
  });
  await confirm.click();
  await create.click();
  await message('2 registros de chamado criados com sucesso.');
  // the page stays until the chunk of the list has loaded
  await expect(page.getByRole('button', { name: 'Criando...' })).toBeDisabled();
  listFiles.open();
  // The size of the set proves that 20 different targets have an execution, and the length proves
  // that none has two: 18 from the first batch and 2 from the second.
  expect(new Set(created()).size).toBe(20);
  expect(created()).toHaveLength(20);

  await expect(page).toHaveURL(({ pathname }) => pathname === '/execucoes');
  // Searches for one of the two targets that were refused at first. Its row must show 08:30, the
  // hour entered only for the second attempt.
  await page.getByLabel('Busca geral').fill(closed[0]?.codigo_externo ?? '');
  await expect(page.getByRole('row').filter({ hasText: `${isoDateToBr(COMING_DAY)} - 08:30` })).toBeVisible();
});

/**
 * Expects the empty form to be open and leaves it complete but unconfirmed. One executor serves
 * all targets, and the first page of the dialog supplies exactly 20 of them.
 */
async function fillInTwentyExecutions(page: Page, hour: string) {
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.getByRole('option', { name: 'Abertura de loja' }).click();
  await page.getByLabel('Data *').fill(COMING_DAY);
  await page.getByRole('textbox', { name: 'Hora' }).fill(hour);
  await page.getByRole('radio', { name: 'Mesmo executor para todos' }).check();
  await page.getByRole('combobox', { name: 'Executor' }).click();
  await page.getByRole('option', { name: 'João Batista Ferreira' }).click();
  await page.getByRole('button', { name: 'Selecionar Lojas' }).click();
  const choice = page.getByRole('dialog', { name: 'Selecionar Lojas' });
  await choice.getByRole('checkbox', { name: 'Selecionar página atual' }).check();
  await choice.getByRole('button', { name: 'Confirmar (20)' }).click();
}

/**
 * Ends with the confirmation dialog open and nothing sent, so that a caller can still change the
 * backend's data or its responses.
 */
async function planTwentyExecutions(page: Page, hour: string) {
  await fillInTwentyExecutions(page, hour);
  await confirmTwentyExecutions(page);
}

async function confirmTwentyExecutions(page: Page) {
  await expect(page.getByText('20 prontos para criar')).toBeVisible();
  await page.getByRole('button', { name: 'Confirmar criação' }).click();
}

/** Deactivates the first selected target, as another planner might. */
async function deactivateFirstTarget(page: Page, backend: Backend) {
  // The confirmation dialog may be open, hence `includeHidden`. The returned object belongs to the
  // backend's data, so a caller can reactivate the target by setting `ativo` again.
  const code = await page.getByRole('table', { includeHidden: true }).getByText(/^LJ-/).first().textContent();
  const { alvos } = getPortalByName(backend.data, 'Mercados Sabiá');
  const closed = [...alvos.values()].find(({ codigo_externo }) => codigo_externo === code);
  if (!closed) throw new Error('No shop is chosen.');
  closed.ativo = false;
  return closed;
}

/** Sends the batch and doesn't wait for it. Returns a function that releases the response. */
async function sendWithoutWaiting(page: Page, backend: Backend) {
  const slow = backend.interference.holdResponse('POST /execucoes/lotes');
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmar criação' }).click();
  await slow.arrived;
  // The button for not waiting is reached by moving the page's clock 30 seconds ahead, without a
  // real delay. This comes after `arrived`, so that the request is certainly pending.
  await page.clock.fastForward(30_000);
  await page.getByRole('button', { name: 'Não aguardar' }).click();
  return slow.release;
}

test('after a batch of executions, only the targets whose execution could not be created stay selected', async ({
  page,
  backend,
}) => {
  await page.clock.install();
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto('/execucoes/nova/lote');
  await planTwentyExecutions(page, '08:30');
  await deactivateFirstTarget(page, backend);
  const release = await sendWithoutWaiting(page, backend);
  // The dialog for choosing targets is open when the response arrives. The outcome must close it
  // and reduce the selection from 20 to the one refused target.
  await page.getByRole('button', { name: 'Alterar Lojas' }).click();
  await expect(page.getByRole('button', { name: 'Confirmar (20)' })).toBeVisible();
  release();
  await expect(page.getByText('Resultado do lote: 19 registros de chamado criados, 1 falha.')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByText('1 selecionado', { exact: true })).toBeVisible();

  // In the second round nothing is refused, so no selection is left to correct and the page moves
  // on to the list, although the dialog was open.
  await page.goto('/execucoes/nova/lote');
  await planTwentyExecutions(page, '09:30');
  const releaseWhole = await sendWithoutWaiting(page, backend);
  await page.getByRole('button', { name: 'Alterar Lojas' }).click();
  releaseWhole();
  await expect(page.getByText('20 registros de chamado criados com sucesso.')).toBeVisible();
  await expect(page).toHaveURL(/\/execucoes$/);
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('a planner can prepare the next batch of executions while the server is still creating the first', async ({
  page,
  backend,
}) => {
  const { execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const createdFor = (time: string) =>
    [...execucoes.values()].filter(({ record }) => {
      const { data_programada_data, data_programada_hora } = record;
      return data_programada_data === COMING_DAY && data_programada_hora === time;
    }).length;
  const time = page.getByRole('textbox', { name: 'Hora' });
  const dialog = (name: string) => page.getByRole('dialog', { name });
  const create = dialog('Confirmar criação dos registros?').getByRole('button', {
    name: 'Confirmar criação',
  });

  await page.clock.install();
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto('/execucoes/nova/lote');
  await planTwentyExecutions(page, '08:30');
  const closed = await deactivateFirstTarget(page, backend);
  const release = await sendWithoutWaiting(page, backend);
  await expect(page.getByRole('button', { name: 'Criando...' })).toBeDisabled();

  // Editing the hour while the first batch is pending begins the next one. The outcome must
  // therefore appear in a dialog of its own and leave the 20 chosen targets alone, as the next
  // confirmation counts on all of them.
  await time.fill('13:00');
  release();
  const outcome = dialog('Criar Chamados em Lote');
  await expect(outcome).toContainText('19 registros de chamado criados, 1 falha.');
  await expect(outcome).toContainText(closed.codigo_externo);
  await outcome.getByRole('button', { name: 'Fechar' }).last().click();

  closed.ativo = true;
  await time.fill('14:00');
  await confirmTwentyExecutions(page);
  backend.interference.loseResponse('POST /execucoes/lotes');
  await create.click();
  await expect(page.getByRole('alert').filter({ hasText: 'confira na lista se o lote' })).toBeVisible();
  await page.reload();
  // After the reload the same batch is entered from scratch. Sending it again must be recognized
  // as a repetition, so 14:00 ends with 20 executions and not 40, while 08:30 keeps its 19.
  await planTwentyExecutions(page, '14:00');
  await create.click();
  await expect(page.getByText('nada foi criado em dobro')).toBeVisible();
  expect([createdFor('08:30'), createdFor('14:00')]).toEqual([19, 20]);
});

test('a batch keeps its targets while its executor is searched again, and loses one to a double click on a bin', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto('/execucoes/nova/lote');
  await fillInTwentyExecutions(page, '08:00');
  const executor = page.getByRole('combobox', { name: 'Executor' });
  await executor.fill('');
  // The typed text is not meant to match an executor. Leaving the field with Tab must bring back
  // the previous choice.
  await executor.fill('nobody');
  await executor.press('Tab');
  await expect(executor).toHaveValue(/João Batista Ferreira/);
  // Both clicks fall on the same spot, where another target's button may have moved up after the
  // first. Only one target may go: 20 become 19, not 18.
  await page
    .getByRole('button', { name: /^Remover / })
    .first()
    .dblclick();
  await expect(page.getByText('19 selecionados')).toBeVisible();
});
