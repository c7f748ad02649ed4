/*
 * Follows the creation of a single execution from the form to the backend's data, first for
 * planners at a desk and then for workers on a phone that loses its connection. Most steps go
 * through shared helpers: `plan` fills in the form, and `confirm` is called once on the page to
 * open the dialog and once on the dialog to send. The tests on the phone must first open the form
 * online and wait until its data has arrived, as only then can it be filled in offline. Afterwards
 * they reconnect and poll the backend until the execution appears there, exactly once.
 */
import type { Page } from '@playwright/test';
import { isoDateToBr } from '../src/text/time/dates';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { COMING_DAY } from '../standins/backend/testing/comingDay';
import { listAccessibilityFaults } from './accessibilityFaults';
import { type Phone, signIn, test } from './harness';
import {
  allowGeolocation,
  drawSignature,
  expect,
  findPlannedAudit,
  findQuestionCard,
  readStoredAnswers,
  takePhoto,
} from './storeAudit';

const RETURN = '/minha-rotina?tab=execucoes';
/**
 * Encoding keeps the question mark and equals sign of the return address inside the one parameter:
 * `/minha-rotina?tab=execucoes` becomes `%2Fminha-rotina%3Ftab%3Dexecucoes`.
 */
const CREATION = `/execucoes/nova/individual?returnTo=${encodeURIComponent(RETURN)}`;

/** Returns the server's executions on the day of this test. */
const listCreatedExecutions = (backend: Backend) =>
  [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].filter(
    ({ record }) => record.data_programada_data === COMING_DAY,
  );

/**
 * Condenses each execution to a line such as `Abertura de loja: LJ-0125, 08:30`. Comparing the
 * whole list then reveals a wrong value, a missing execution and a duplicate alike, and an empty
 * list means that nothing has reached the backend.
 */
const created = (backend: Backend) =>
  listCreatedExecutions(backend).map(
    ({ record }) =>
      `${record.formulario_nome}: ${record.alvo_codigo_externo}, ${record.data_programada_hora}`,
  );

/**
 * The checklist comes first, as the field for the date is disabled until a form is chosen. The
 * executor is left open for the caller.
 */
async function plan(page: Page, form: string, targetCode: string) {
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.getByRole('option', { name: form }).click();
  await page.getByLabel('Data *').fill(COMING_DAY);
  await planTimeAndTarget(page, targetCode);
}

/**
 * Kept apart from `plan` for the test that enters the checklist and the date with the keyboard.
 */
async function planTimeAndTarget(page: Page, targetCode: string) {
  await page.getByLabel('Hora', { exact: true }).fill('08:30');
  await page.getByRole('button', { name: 'Selecionar Loja' }).click();
  await chooseTarget(page, targetCode);
}

/**
 * Expects the dialog to be open already, so it also serves when a target is replaced.
 */
async function chooseTarget(page: Page, targetCode: string) {
  const dialog = page.getByRole('dialog', { name: 'Selecionar Loja' });
  await dialog.getByLabel('Busca geral').fill(targetCode);
  // Waits until the search has narrowed the list to one target. Without this, the click could hit
  // a row that is about to be replaced by the search result.
  await expect(dialog.getByRole('radio')).toHaveCount(1);
  await dialog.getByRole('radio', { name: targetCode }).click();
  await dialog.getByRole('button', { name: 'Confirmar seleção' }).click();
}

const confirmationDialog = (page: Page) =>
  page.getByRole('dialog', { name: 'Confirmar criação do registro?' });
/**
 * Page and dialog have a button of the same name, so the place decides what happens: on the page
 * it opens the confirmation, in the dialog it sends the execution.
 */
const confirm = (place: Page | ReturnType<typeof confirmationDialog>) =>
  place.getByRole('button', { name: 'Confirmar criação' }).click();

test('an execution is created only once if the planner tries again after a lost response', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto(CREATION);
  await plan(page, 'Abertura de loja', 'LJ-0125');
  // going back from the dialog for a new target, or cancelling it, keeps what was entered
  await page.getByRole('button', { name: 'Nova Loja' }).dblclick();
  await expect(page.getByRole('dialog', { name: 'Criar Loja' })).toBeVisible();
  // A single step back must return to the form, even after a double click. The two clicks may
  // therefore add no more than one entry to the history.
  await page.goBack();
  await expect(page.getByText('LJ-0125')).toBeVisible();
  await page.getByRole('button', { name: 'Nova Loja' }).click();
  // looks inside the dialog, as the page below it has such a button, too
  await page.getByRole('dialog', { name: 'Criar Loja' }).getByRole('button', { name: 'Cancelar' }).click();
  await expect(page.getByText('LJ-0125')).toBeVisible();
  await confirm(page);
  // The first attempt has no executor and must stop at this message, before any dialog opens.
  await expect(page.getByText('Selecione o executor.')).toBeVisible();
  await page.getByRole('button', { name: 'Usar responsável principal' }).click();
  await confirm(page);

  // Loses the next two responses, so both the first attempt and its repetition in the same dialog
  // look failed to the planner.
  backend.interference.loseResponse('POST /execucoes', 2);
  await confirm(confirmationDialog(page));
  await expect(confirmationDialog(page).getByRole('alert')).toContainText(
    'confira na lista se o registro de chamado já existe',
  );
  await confirm(confirmationDialog(page));
  // The second request must have reached the backend before the page is left, or the navigation
  // could cancel it.
  await expect.poll(() => backend.log.matching('POST /execucoes').length).toBe(2);
  await page.goto(CREATION);
  // The form is filled in from scratch with the same values, as a planner would do who gave up on
  // the dialog. This third attempt has to succeed on the page and still leave a single execution
  // in the backend.
  await plan(page, 'Abertura de loja', 'LJ-0125');
  await page.getByRole('button', { name: 'Usar responsável principal' }).click();
  await confirm(page);
  await confirm(confirmationDialog(page));
  await expect(page.getByText('Registro de chamado criado com sucesso.')).toBeVisible();
  await expect(page).toHaveURL(RETURN);
  expect(created(backend)).toEqual(['Abertura de loja: LJ-0125, 08:30']);
});

test('a planner who prepares the next execution is not interrupted when the server confirms the last one', async ({
  page,
  backend,
}) => {
  // The clock has to be installed before the page loads, so that the page's timers can be moved
  // ahead later on.
  await page.clock.install();
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto(CREATION);
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await expect(page.getByRole('option').first()).toBeVisible();
  // the Tab key chooses the typed form, which enables the field for the date
  for (const text of ['abertura', isoDateToBr(COMING_DAY)]) {
    await page.keyboard.type(text);
    await page.keyboard.press('Tab');
  }
  await planTimeAndTarget(page, 'LJ-0125');
  // Runs after a target has been chosen, as the button takes the executor from that target. This
  // is why the two executions end up with different users.
  const send = async () => {
    await page.getByRole('button', { name: 'Usar responsável principal' }).click();
    await confirm(page);
    await confirm(confirmationDialog(page));
  };
  const slow = backend.interference.holdResponse('POST /execucoes');
  await send();
  await slow.arrived;
  // Moves the page's clock ahead by 30 seconds, after which the planner can decline to wait any
  // longer. The response is still held at this point.
  await page.clock.fastForward(30_000);
  await page.getByRole('button', { name: 'Não aguardar' }).click();
  await expect(page.getByRole('button', { name: 'Confirmar criação' })).toBeDisabled();
  // The dialog for the next target is open when the first response arrives. `chooseTarget` then
  // continues in it, which fails if the success message closes the dialog or leaves the page.
  await page.getByRole('button', { name: 'Alterar Loja' }).click();
  slow.release();
  await expect(page.getByText('Registro de chamado criado com sucesso.')).toBeVisible();
  await chooseTarget(page, 'LJ-0173');
  await page.getByLabel('Hora', { exact: true }).fill('14:45');
  await send();
  await expect(page).toHaveURL(RETURN);
  // The user is part of the comparison, as it shows that the second execution did not keep the
  // executor of the first target.
  const planned = listCreatedExecutions(backend).map(({ record }) => [
    record.formulario_nome,
    record.alvo_codigo_externo,
    record.usuario_nome,
    record.data_programada_hora,
  ]);
  expect(planned).toEqual([
    ['Abertura de loja', 'LJ-0125', 'Aline Pacheco', '08:30'],
    ['Abertura de loja', 'LJ-0173', 'Diego Sampaio', '14:45'],
  ]);
});

/**
 * The order matters: after signing in, the page is opened online, at least one form structure must
 * have been requested, and the phone must be idle before the connection is cut. Otherwise the form
 * could lack data offline.
 */
async function downloadAndDisconnect(phone: Phone, backend: Backend, path = CREATION) {
  await phone.open('/login');
  await signIn(phone.page, backend, 'joao@sabia.example');
  await phone.open(path);
  const structures = 'GET /execucoes/criacao-manual/formularios/*/estrutura';
  await expect.poll(() => backend.log.matching(structures).length).toBeGreaterThan(0);
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
}

async function fillCreationFormOffline(phone: Phone, backend: Backend, form: string, targetCode: string) {
  await downloadAndDisconnect(phone, backend);
  await fillCreationFormForSelf(phone.page, form, targetCode);
}

/**
 * Chooses the executor from the list instead of taking the one responsible for the target. Expects
 * the empty creation form to be open, whether online or offline.
 */
async function fillCreationFormForSelf(page: Page, form: string, targetCode: string) {
  await plan(page, form, targetCode);
  await page.getByRole('combobox', { name: 'Executor' }).click();
  await page.getByRole('option', { name: 'João Batista Ferreira' }).click();
}

test('an execution that a worker creates offline is sent to the server after reconnecting', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await fillCreationFormOffline(phone, backend, 'Anotação de visita', 'LJ-0173');
  expect(await listAccessibilityFaults(page)).toEqual([]);
  await confirm(page);
  await confirm(confirmationDialog(page));
  await expect(page.getByText('criado localmente e será sincronizado ao reconectar.')).toBeVisible();
  // Compares path and query but not the host.
  await expect(page).toHaveURL((url) => url.pathname + url.search === RETURN);
  // Nothing may have arrived yet. Together with the poll after reconnecting, this proves that the
  // execution was really kept on the phone in between.
  expect(created(backend)).toEqual([]);

  await phone.setFlightMode(false);
  await expect.poll(() => created(backend)).toEqual(['Anotação de visita: LJ-0173, 08:30']);

  // a planner changes the first question; the next execution must have the new one
  for (const form of getPortalByName(backend.data, 'Mercados Sabiá').formularios.values()) {
    // A form without sections or questions yields undefined here and is skipped below, as are all
    // forms with another name.
    const [first] = form.secoes[0]?.questions ?? [];
    if (form.nome !== 'Anotação de visita' || !first) continue;
    Object.assign(first, { titulo: 'Quem é o gerente?' });
    form.congelado = null;
  }
  // Opening the form online again gives the phone the chance to fetch the changed question before
  // it is disconnected a second time.
  await phone.open(CREATION);
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await fillCreationFormForSelf(page, 'Anotação de visita', 'LJ-0317');
  await confirm(page);
  await confirm(confirmationDialog(page));
  // searches for the new execution, as it is far down in the list
  await page.getByRole('searchbox', { name: 'Buscar chamados' }).fill('LJ-0317');
  const found = page.getByRole('listitem').filter({ hasText: 'Anotação de visita' });
  await found.filter({ hasText: 'LJ-0317' }).getByRole('button').click();
  await expect(findQuestionCard(page, 'Quem é o gerente?')).toBeVisible();
});

test('a worker who is warned of unsent work when signing out can stay and finish it after reconnecting', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const { record } = findPlannedAudit(backend, 'joao@sabia.example');
  // the phone sends the answers of an execution begun at a desk one by one
  record.status = 'EM_ANDAMENTO';
  // Opens the execution itself instead of the creation form, so that it can be filled in without a
  // connection.
  await downloadAndDisconnect(phone, backend, `/execucoes/${record.id}/executar`);
  await findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox').fill('Maria');
  await findQuestionCard(page, 'Quantos caixas estavam abertos?').getByRole('textbox').fill('3');
  await phone.pressBack();
  await expect(page).toHaveURL(/minha-rotina/);
  await phone.open(CREATION);
  await fillCreationFormForSelf(page, 'Anotação de visita', 'LJ-0173');
  await confirm(page);
  await confirm(confirmationDialog(page));
  // Only entries that show a number are considered, so that the first match is a planned execution
  // and not the one just created offline.
  const downloaded = page.getByRole('listitem').filter({ hasText: /#\d/ });
  await downloaded.filter({ hasText: 'Anotação de visita' }).first().getByRole('button').click();
  await findQuestionCard(page, 'Com quem você falou?').getByRole('textbox').fill('Repositor');
  await findQuestionCard(page, 'Assunto principal').getByRole('textbox').fill('Estoque');
  await page.getByRole('button', { name: 'Finalizar' }).click();
  await expect(page.getByRole('button', { name: 'Fila de envio 1' })).toBeVisible();
  await page.getByRole('button', { name: 'Meu perfil' }).click();
  await page.getByRole('menuitem', { name: 'Sair' }).click();
  const question = page.getByRole('dialog', { name: 'Sair sem enviar?' });
  // The counts match the work done offline: one execution created and another finished, and the
  // two answers typed into the one that was begun at a desk.
  await expect(question).toContainText('Falta enviar: 2 chamados e 2 respostas.');
  await question.getByRole('button', { name: 'Ficar' }).click();

  await page.getByRole('listitem').filter({ hasText: 'LJ-0173' }).getByRole('button').click();
  const contact = findQuestionCard(page, 'Com quem você falou?').getByRole('textbox');
  // The field has the focus before the connection returns. Sending the execution must not take it
  // away, as `keyboard.type` writes into whatever element is focused, and the typed text would be
  // lost.
  await contact.focus();
  await phone.setFlightMode(false);
  await expect.poll(() => created(backend)).toEqual(['Anotação de visita: LJ-0173, 08:30']);
  await phone.waitUntilIdle();
  await expect(contact).toBeFocused();
  await page.keyboard.type('Gerente');
  await findQuestionCard(page, 'Assunto principal').getByRole('textbox').fill('Escala');
  await page.getByRole('button', { name: 'Finalizar' }).click();
  // Waits for the finished status first, as the answers below are read only once and without
  // polling.
  await expect.poll(() => listCreatedExecutions(backend)[0]?.record.status).toBe('FINALIZADA');
  expect(listCreatedExecutions(backend).map(readStoredAnswers)).toEqual([
    { 'Com quem você falou?': 'Gerente', 'Assunto principal': 'Escala' },
  ]);
});

test('a worker who cancels unlocking the phone’s data can unlock them later with a button', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await downloadAndDisconnect(phone, backend);
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.getByRole('option', { name: 'Anotação de visita' }).click();
  // Runs inside the page. The vault is locked while the creation form is open, and the next
  // request to unlock the screen will be refused, as if the worker had cancelled it.
  await page.evaluate(() => {
    window.phone.screenLock.engage();
    window.phone.lockVault();
    window.phone.screenLock.refuseNext();
  });
  // A function, because the count is read twice. The difference must be 2: one request refused
  // when the dialog opens and one granted after the button is clicked.
  const timesAsked = () => page.evaluate(() => window.phone.screenLock.timesAsked());
  const askedBefore = await timesAsked();

  await page.getByRole('button', { name: 'Selecionar Loja' }).click();
  const unlock = page.getByRole('button', { name: 'Desbloquear dados locais' });
  await expect(unlock).toBeVisible();
  await unlock.click();
  await expect(page.getByRole('radio', { name: 'LJ-0173' })).toBeVisible();
  expect((await timesAsked()) - askedBefore).toBe(2);
});

test('an execution created offline reaches the server only once, although the app was killed', async ({
  phone,
  backend,
}) => {
  // Triples the time limit of this test, which restarts the app and sends several files.
  test.slow();
  await allowGeolocation(phone.page.context());
  await fillCreationFormOffline(phone, backend, 'Manutenção corretiva', 'LJ-0173');
  await confirm(phone.page);
  await confirm(confirmationDialog(phone.page));
  await phone.page.getByRole('listitem').filter({ hasText: 'LJ-0173' }).getByRole('button').click();
  // These titles find the question cards and later serve as keys of the expected answers, so both
  // uses stay in step.
  const [defect, repaired] = ['Descreva o defeito', 'Fotos depois do reparo'];
  await findQuestionCard(phone.page, defect).getByRole('textbox').fill('A porta não fecha');
  await takePhoto(phone.page, defect);
  await expect(findQuestionCard(phone.page, defect)).toContainText('1 foto(s)');
  // a photo is counted from the moment it is taken, slightly before the phone has stored it
  await phone.waitUntilIdle();
  const { pathname, search } = new URL(phone.page.url());
  // The address was read before the restart, so the app reopens on the very execution that exists
  // only on the phone so far.
  await phone.killAndReopen(pathname + search);

  // Taken from the phone only now. A reference from before the restart could belong to the page of
  // the app that was killed.
  const { page } = phone;
  // the Portal's vocabulary is available offline, too
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(/^Chamado/);
  await expect(findQuestionCard(page, defect)).toContainText('1 foto(s)');
  await phone.setFlightMode(false);
  await expect.poll(() => created(backend)).toEqual(['Manutenção corretiva: LJ-0173, 08:30']);
  await findQuestionCard(page, 'Equipamento').getByRole('combobox').selectOption('Forno');
  await findQuestionCard(page, 'Urgência').getByRole('radio', { name: 'Atrapalha' }).check();
  await findQuestionCard(page, 'Serviço realizado').getByRole('textbox').fill('Troca da mola');
  await findQuestionCard(page, 'Tempo de serviço').getByRole('textbox').fill('40');
  await takePhoto(page, repaired);
  await drawSignature(page, 'Assinatura de quem acompanhou');
  // by now, the server would have refused photos that were sent before the execution
  await phone.waitUntilIdle();
  await expect(page.getByTestId('refused-files')).toBeHidden();
  await page.getByRole('button', { name: 'Finalizar' }).click();
  await expect(page).toHaveURL(/\/minha-rotina/);

  // Refers to the backend's own object, so the poll below sees its status change without searching
  // again.
  const [repair] = listCreatedExecutions(backend);
  // answers, photos and signature are sent one after another, which takes time
  await expect.poll(() => repair?.record.status, { timeout: 60_000 }).toBe('AGUARDANDO_REVISAO');
  // Checked again at the very end, as sending the answers and files could have created the
  // execution a second time.
  expect(created(backend)).toHaveLength(1);
  expect(repair && readStoredAnswers(repair)).toEqual({
    Equipamento: 'Forno',
    [defect]: 'A porta não fecha',
    Urgência: 'Atrapalha',
    'Serviço realizado': 'Troca da mola',
    'Tempo de serviço (minutos)': 40,
    [repaired]: 'FOTO',
    'Assinatura de quem acompanhou': 'ASSINATURA',
  });
  // The three files are the photo taken offline before the restart, the photo of the repair and
  // the signature.
  expect(repair?.midias).toHaveLength(3);
});
