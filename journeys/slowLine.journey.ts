/**
 * Responses take half a minute: users may go on without waiting, and what they sent still counts. The page's clock is
 * simulated.
 */
import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { BUILDINGS } from '../standins/backend/sample/portals';
import type { RequestPattern } from '../standins/backend/testing/requestPattern';
import { changePortal, expect, signIn, test } from './harness';
import { allowGeolocation, findQuestionCard } from './storeAudit';

/**
 * Names must match exactly, as "Salvar" would otherwise also find "Salvar dados" or "Salvar
 * alterações".
 */
const pressButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const noResponseNotice = (page: Page) => page.getByText(/^O servidor ainda não respondeu/);

/**
 * Sends a request, and waits until the page says that the server doesn't respond. Returns a function that releases the
 * response.
 */
async function sendAndHoldResponse(
  page: Page,
  backend: Backend,
  request: RequestPattern,
  send: () => Promise<unknown>,
) {
  // Holding starts before `send` runs, as a quick response could otherwise slip through.
  const response = backend.interference.holdResponse(request);
  await send();
  await response.arrived;
  // Twenty simulated seconds are still too few for the notice, so the next line proves that it
  // doesn't come too early.
  await page.clock.fastForward(20_000);
  await expect(noResponseNotice(page)).toBeHidden();
  // retries, as any other response restarts the page's timeout
  await expect(async () => {
    // Each round adds three simulated seconds and then gives the page 250 real milliseconds to
    // show the notice. If it appears in the third round, the page's clock has advanced 20 + 3 × 3
    // = 29 seconds.
    await page.clock.fastForward(3_000);
    await expect(noResponseNotice(page)).toBeVisible({ timeout: 250 });
  }).toPass({ intervals: [100] });
  // The response is still held here. The caller decides when it arrives, usually after the user
  // has moved on.
  return response.release;
}

// The clock has to be replaced before a test opens its first page, as timers started on the real
// clock would not follow `fastForward`.
test.beforeEach(({ page }) => page.clock.install());

test('a slow save is completed although the user goes on typing or leaves the page', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/configuracoes/nomenclaturas');
  await page.getByLabel('Alvos — plural').fill('Filiais');
  const savePage = () => pressButton(page, 'Salvar');
  const releaseFirst = await sendAndHoldResponse(page, backend, 'PUT /nomenclaturas', savePage);
  await pressButton(page, 'Não aguardar');
  // Typed while the first save is still unanswered. The second save below sends this text, so the
  // late response must not reset the field.
  await page.getByLabel('Execuções — plural').fill('Visitas');
  releaseFirst();
  const menu = page.getByRole('navigation');
  await expect(menu.getByRole('link', { name: 'Filiais' })).toBeVisible();
  // Nothing is held this time. The menu can show "Visitas" only if the text survived the first
  // response.
  await savePage();
  await expect(menu.getByRole('link', { name: 'Visitas' })).toBeVisible();

  // This is the server's own record, so the last line of the test sees the saved phone number
  // without another request.
  const self = getAccountByEmail(backend.data, 'beatriz@sabia.example');
  // waits until idle, as the program also loads the profile when it starts
  await page.goto('/meu-perfil', { waitUntil: 'networkidle' });
  await page.getByLabel('Telefone').fill('(11) 4002-8922');
  const saveData = () => pressButton(page, 'Salvar dados');
  // a read that belongs to a save is treated like the save itself
  const releaseLate = await sendAndHoldResponse(page, backend, 'GET /auth/me', saveData);
  // Leaving while a save is pending raises a question. Once it is answered, the page changes, and
  // the success message has to appear on the page of targets instead.
  await menu.getByRole('link', { name: 'Filiais' }).click();
  const question = page.getByRole('dialog', { name: 'Sair sem aguardar?' });
  await question.getByRole('button', { name: 'Não aguardar' }).click();
  await expect(page).toHaveURL(/\/alvos/);
  releaseLate();
  await expect(page.getByText('Dados atualizados com sucesso.')).toBeVisible();
  expect(self.telefone).toBe('(11) 4002-8922');
});

test('a setting keeps its second value even if the response to saving the first one arrives last', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', BUILDINGS);
  const menu = page.getByRole('navigation');
  await menu.getByRole('link', { name: 'Políticas de segurança' }).click();
  const length = page.getByRole('group', { name: 'Mínimo de caracteres' }).getByRole('textbox');
  const save = () => pressButton(page, 'Salvar alterações');
  await length.fill('11');
  // The server gets 11 first and 13 second, while the page gets the response to 13 first and the
  // one to 11 last.
  const releaseFirst = await sendAndHoldResponse(page, backend, 'PUT /politicas-seguranca', save);
  await pressButton(page, 'Não aguardar');
  await length.fill('13');
  await save();
  const isSaved = page.getByText('Políticas de segurança do Portal salvas com sucesso.');
  await expect(isSaved).toBeVisible();
  // Closes the message of the second save. The one that appears after the release can then only
  // come from the first save.
  await page.getByRole('alert').filter({ has: isSaved }).getByRole('button', { name: 'Fechar' }).click();
  await expect(isSaved).toBeHidden();
  releaseFirst();
  await expect(isSaved).toBeVisible();
  // The late response belongs to 11, but both the field and the server must keep 13.
  await expect(length).toHaveValue('13');
  expect(getPortalByName(backend.data, BUILDINGS).politica.overrides.password_min_length).toBe(13);
});

test('a late response does not close a dialog that was opened after the request was sent', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'helena@tovalin.example', 'Mercados Sabiá');
  await page.goto('/plataforma/identidades-globais');
  // Stops before the confirmation word, so a call alone leaves a dialog open with a reason filled
  // in. The start of an address is enough, as a row is found by part of its name.
  const block = async (email: string, reason: string) => {
    await page.getByRole('row', { name: email }).getByRole('button', { name: 'Bloquear' }).click();
    await page.getByLabel('Motivo do bloqueio').fill(reason);
  };
  await block('aline@', 'Saiu da empresa');
  // Only the first dialog gets the confirmation word. The second one is never submitted.
  await page.getByLabel('Digite BLOQUEAR').fill('BLOQUEAR');
  const release = await sendAndHoldResponse(page, backend, 'PATCH /identidades-globais/*/status-global', () =>
    pressButton(page, 'Bloquear na plataforma'),
  );
  await pressButton(page, 'Não aguardar');
  // Opens the dialog for another person before the first response is released. Both dialogs look
  // alike, so the page has to know which one a response belongs to.
  await block('camila@', 'Férias');
  release();
  await expect(page.getByText(/^Aline Pacheco: Usuário bloqueado na plataforma/)).toBeVisible();
  // The typed reason is still there, so the dialog was neither closed nor emptied by the response
  // about Aline.
  await expect(page.getByLabel('Motivo do bloqueio')).toHaveValue('Férias');
  expect(getAccountByEmail(backend.data, 'aline@sabia.example').bloqueio?.motivo).toBe('Saiu da empresa');
});

test('a classification that is reopened while it is being saved shows the new name', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/classificacoes');
  const name = page.getByLabel('Nome — Formato');
  // Looks for the old name on both calls. That works the second time too, as the list is read
  // again only by the request that is being held.
  const edit = () =>
    page.getByRole('row', { name: 'Atacado' }).getByRole('button', { name: 'Editar formato' }).click();
  const save = () => pressButton(page, 'Salvar');
  await edit();
  await name.fill('Atacarejo');
  // The change itself goes through, and only the read that follows it is held. The server thus
  // already has "Atacarejo" while the page still lists "Atacado".
  const releaseFirst = await sendAndHoldResponse(page, backend, 'GET /alvos/classificacoes', save);
  await pressButton(page, 'Não aguardar');
  await edit();
  // The reopened dialog waits for the pending read. If it took its data from the list, it would
  // offer the outdated name for editing.
  await expect(page.getByRole('dialog', { name: 'Carregando registro...' })).toBeVisible();
  releaseFirst();
  await expect(name).toHaveValue('Atacarejo');

  await name.fill('Supermercado');
  // The server refuses this name because another classification has it. The refusal is held until
  // the user has opened a different form.
  const releaseRefusal = await sendAndHoldResponse(page, backend, 'PUT /alvos/classificacoes/*', save);
  await pressButton(page, 'Não aguardar');
  await pressButton(page, 'Criar Formato');
  releaseRefusal();
  // The refusal is shown inside the form that is open now, so it has to quote the form that it is
  // about. The final `$` makes sure that nothing follows the reason.
  const refusal = /“Editar Formato – Supermercado”\. Já existe uma classificação com este nome\.$/;
  await expect(page.getByRole('dialog').getByText(refusal)).toBeVisible();
});

test('when a slow save ends, the message names the execution or form that it is about', async ({
  page,
  backend,
}) => {
  // Both maps belong to the server's data, so changing a record below changes what the server
  // checks.
  const { execucoes, formularios } = getPortalByName(backend.data, 'Mercados Sabiá');
  await signIn(page, backend, 'thiago@sabia.example');
  // The filter lists executions that can still be edited. They have to be pending now, as they are
  // finished behind the user's back before saving.
  await page.goto('/execucoes?status=PENDENTE');
  const executor = page.getByRole('combobox', { name: 'Executor' });
  await page.getByRole('button', { name: 'Editar registro' }).first().click();
  await executor.click();
  await executor.fill('João Batista');
  await page.getByRole('option', { name: 'João Batista' }).click();
  // another user finishes all executions
  for (const { record } of execucoes.values()) record.status = 'FINALIZADA';
  const releaseEdit = await sendAndHoldResponse(page, backend, 'PATCH /execucoes/*', () =>
    pressButton(page, 'Salvar'),
  );
  await pressButton(page, 'Não aguardar');
  await expect(page.getByRole('dialog')).toBeHidden();
  releaseEdit();
  // The text between the quotes has to name the execution, in two parts joined by a dot. A bare
  // "Editar registro" would not match, and the dialog that could have explained it is closed.
  await expect(page.getByText(/^Não foi possível concluir “Editar registro – .+ · .+”\./)).toBeVisible();

  // Takes the first form of the Portal. The `?.` below is for the type checker, as destructuring
  // may find nothing.
  const [form] = formularios.values();
  await page.goto(`/formularios/${form?.id}/builder`);
  await page.getByRole('tab', { name: 'Chamado' }).click();
  await pressButton(page, 'Configurar visibilidade operacional');
  await page.getByLabel('Estruturas específicas').check();
  await page.getByLabel('Capital').check();
  const saveChoice = () => pressButton(page, 'Salvar visibilidade');
  const releaseChoice = await sendAndHoldResponse(
    page,
    backend,
    'PUT /formularios/*/visibilidade',
    saveChoice,
  );
  await pressButton(page, 'Não aguardar');
  // The dialog is gone before the response arrives, so the message has to carry the form's name by
  // itself.
  await expect(page.getByRole('dialog')).toBeHidden();
  releaseChoice();
  await expect(page.getByText(`${form?.nome}: Visibilidade operacional atualizada`)).toBeVisible();

  await page.getByRole('tab', { name: 'Automação' }).click();
  await page.getByLabel('Automação ativa').click();
  const saveAutomation = () => pressButton(page, 'Salvar alterações');
  const releaseAutomation = await sendAndHoldResponse(
    page,
    backend,
    'PUT /formularios/*/automacao-conclusao',
    saveAutomation,
  );
  await pressButton(page, 'Não aguardar');
  // Moves to another tab of the same form, so that the part of the page that sent the request is
  // no longer on display when the response comes.
  await page.getByRole('tab', { name: 'Geral' }).click();
  releaseAutomation();
  await expect(page.getByText(`${form?.nome}: Automação salva com sucesso.`)).toBeVisible();
});

test('a user who switches to another Portal before a change is sent is told that it was not saved', async ({
  page,
  backend,
}) => {
  const former = 'Mercados Sabiá';
  await signIn(page, backend, 'fernanda@sabia.example', former);
  const [form] = getPortalByName(backend.data, former).formularios.values();
  await page.goto(`/formularios/${form?.id}/builder`);
  await page.getByRole('tab', { name: 'Chamado' }).click();
  await pressButton(page, 'Configurar visibilidade operacional');
  await page.getByLabel('Estruturas específicas').check();
  await page.getByLabel('Capital').check();
  const save = () => pressButton(page, 'Salvar visibilidade');
  // The page reads the current visibility before it sends the new one. Holding that read keeps the
  // change itself from being sent. The returned function is dropped, so the response is never
  // released.
  await sendAndHoldResponse(page, backend, 'GET /formularios/*/visibilidade', save);
  await pressButton(page, 'Não aguardar');
  await changePortal(page, former, BUILDINGS);
  // The message has to give the reason as well: the user left the Portal before the change was
  // sent. A message of success or a silent loss would both fail here.
  const loss =
    /^Não foi possível concluir “Visibilidade operacional de .* – .+”\. Você saiu do Portal antes do envio\.$/;
  await expect(page.getByText(loss)).toBeVisible();
});

test('a late response to a profile photo does not close the dialog for the next photo', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/meu-perfil');
  // A screenshot is a valid PNG at hand, so the test needs no image file.
  const picture = { name: 'eu.png', mimeType: 'image/png', buffer: await page.screenshot() };
  // Choosing a file opens the dialog for framing it. Saving is a separate step, so the second call
  // leaves a dialog open that has sent nothing.
  const frame = () => page.locator('input[type=file]').first().setInputFiles(picture);
  await frame();
  const release = await sendAndHoldResponse(page, backend, 'PUT /auth/me/foto', () =>
    pressButton(page, 'Salvar foto'),
  );
  await pressButton(page, 'Não aguardar');
  await frame();
  const framing = page.getByRole('dialog', { name: 'Ajustar foto' });
  await expect(framing).toBeVisible();
  release();
  await expect(page.getByText('Foto atualizada com sucesso.')).toBeVisible();
  // Checked again after the success message, as only then has the page handled the late response.
  await expect(framing).toBeVisible();

  const [target] = getPortalByName(backend.data, 'Mercados Sabiá').alvos.values();
  await page.goto(`/alvos/${target?.id}`);
  // The second half is about an upload that fails after the user has left. Reads of the same
  // address pass on untouched, and only the POST is delayed.
  await page.route('**/anexos', async (route) => {
    if (route.request().method() !== 'POST') return route.fallback();
    // Waits for the heading of the next page, so the failure can't arrive while the target's page
    // is still open.
    await page.getByRole('heading', { name: 'Perfis de acesso' }).waitFor();
    await route.abort();
  });
  const plan = { name: 'planta.txt', mimeType: 'text/plain', buffer: Buffer.from('Térreo') };
  await page.locator('input[type=file]').first().setInputFiles(plan);
  await page.getByRole('link', { name: 'Perfis' }).click();
  await page.getByRole('dialog', { name: 'Sair sem aguardar?' }).getByText('Não aguardar').click();
  // The user is on another page by now, so the message has to name the file.
  await expect(page.getByText('Não foi possível concluir “Envio de planta.txt”.')).toBeVisible();
});

test('a worker can start and finish an execution although the server responds slowly', async ({
  page,
  context,
  backend,
}) => {
  await allowGeolocation(context);
  const worker = getAccountByEmail(backend.data, 'joao@sabia.example');
  // Any pending execution of this form will do, as it is handed to the worker below. The form has
  // to match, because the test answers its two questions by title.
  const visit = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].find(
    ({ record }) => record.status === 'PENDENTE' && record.formulario_nome === 'Anotação de visita',
  );
  if (!visit) throw new Error('No short visit is planned.');
  const { record } = visit;
  // Assigned before signing in, so the worker's first load already includes the execution.
  record.usuario_id = worker.id;
  await signIn(page, backend, worker.email);
  await page.goto(`/execucoes/${record.id}`);
  const begin = page.getByRole('button', { name: 'Iniciar chamado' });
  const started = await sendAndHoldResponse(page, backend, 'POST /execucoes/*/iniciar', () => begin.click());
  // Released as soon as the notice is up. The questions that follow show that the page still
  // accepts the late response and doesn't require another press.
  started();
  await findQuestionCard(page, 'Com quem você falou?').getByRole('textbox').fill('Gerente');
  await findQuestionCard(page, 'Assunto principal').getByRole('textbox').fill('Reposição');
  const finish = page.getByRole('button', { name: 'Finalizar' });
  const finished = await sendAndHoldResponse(page, backend, 'POST /execucoes/*/finalizar', () =>
    finish.click(),
  );
  finished();
  await expect(page.getByText('Finalizada').first()).toBeVisible();
  // Compares with the server's record too, as the page alone might show a state that was never
  // stored.
  expect(record.status).toBe('FINALIZADA');
});
