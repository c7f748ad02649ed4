/*
 * Browser tests of how administrators manage users, teams and profiles, including spreadsheet
 * import and export. They drive the pages as an administrator and at the same time change the
 * backend's data directly, which plays the part of a colleague acting in the meantime. Responses
 * are held, lost or refused to fix the order of events that would otherwise be a matter of luck.
 * The order of steps therefore matters: an interference is set up before the action it should
 * affect, and data is changed after the page has loaded the older state.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import readSheets from 'read-excel-file/node';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { buildFollowUpAction, getFormByCode } from '../standins/backend/sample/forms/maintenance';
import { createTemplateFiller } from './createTemplateFiller';
import { expect, signIn, test } from './harness';

const userTable = (page: Page) => page.getByRole('table', { name: 'Usuários' });
/**
 * The name matches any part of the row's text, so “Alice” is enough to find a row that also holds
 * her e-mail and other columns.
 */
const rowOf = (page: Page, name: string) => page.getByRole('row', { name });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * The match is exact, so “Salvar” doesn't also find “Salvar dados”.
 */
const pressButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The query starts with its own question mark, for example “?editar=…”, as it is appended to the
 * path unchanged.
 */
async function openUsers(page: Page, backend: Backend, query = '') {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto(`/usuarios${query}`);
}

/**
 * Gives the first pending execution to the user with this e-mail. It changes the backend's own
 * record and returns that same object, so a test can later read what the page has saved or
 * reassign the work by setting usuario_id.
 */
function assignPlannedExecution(backend: Backend, email: string) {
  const { execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const planned = [...execucoes.values()].find(({ record }) => record.status === 'PENDENTE')?.record;
  if (!planned) throw new Error('There is no planned execution.');
  const { id, nome } = getAccountByEmail(backend.data, email);
  return Object.assign(planned, { usuario_id: id, usuario_nome: nome, designado_nome: nome });
}

test('an administrator can add a user, reassign their work, deactivate them and readmit them', async ({
  page,
  otherBrowser,
  backend,
}) => {
  const email = 'nivea@sabia.example';
  await openUsers(page, backend);
  await pressButton(page, 'Adicionar usuário ao portal');
  // Typed with a leading space and capitals, although the test later signs in with the plain
  // lower-case address.
  await field(page, 'E-mail').fill(' Nivea@Sabia.example');
  await page.keyboard.press('Enter');
  await expect(field(page, 'Código')).toBeFocused();
  await field(page, 'Código').fill('N-1');
  await page.keyboard.press('Enter');
  await expect(field(page, 'Nome')).toBeFocused();
  await field(page, 'Nome').fill('Nívea Prates');
  const add = page.getByRole('button', { name: 'Criar usuário e vincular ao portal' });
  // The first attempt ends in a connection error, and the second is a double click. Even so, the
  // log must hold just one POST, or the user might have been created twice.
  backend.interference.loseResponse('POST /usuarios');
  await add.click();
  await expect(page.getByRole('dialog')).toContainText('Verifique sua conexão');
  await add.dblclick();
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(backend.log.matching('POST /usuarios')).toHaveLength(1);

  await page.getByLabel('Busca geral').fill('nivea');
  const nivea = rowOf(page, 'Nívea Prates');
  // A double click must not request two links.
  await nivea.getByRole('button', { name: 'Gerar link de definição de senha' }).dblclick();
  const link = await field(page, 'Link de definição de senha').inputValue();
  expect(link).toContain(new URL(page.url()).origin);
  expect(backend.log.matching('POST /usuarios/*/link-primeira-senha')).toHaveLength(1);
  await page.getByText('Fechar').click();

  // A second browser holds the new user's session, so the administrator stays signed in on the
  // first page.
  await otherBrowser.goto(link);
  for (const label of ['Nova senha', 'Confirmar nova senha']) {
    await otherBrowser.getByLabel(label, { exact: true }).fill('caju-manga-22');
  }
  await pressButton(otherBrowser, 'Definir Senha');
  await pressButton(otherBrowser, 'Ir para o Login');
  // Fills in only the password. The first call relies on the e-mail already being there, while the
  // later one, after the session has ended, needs it to be filled in beforehand.
  const enter = async () => {
    const password = otherBrowser.getByLabel('Senha', { exact: true });
    await password.fill('caju-manga-22');
    await password.press('Enter');
  };
  await enter();
  await expect(otherBrowser).toHaveURL(/\/meu-perfil/);
  const work = otherBrowser.getByRole('link', { name: 'Meus Chamados' });
  // The user has no profile yet, so the link to the work list must be missing. It appears after
  // the profile and the team have been assigned.
  await expect(work).toBeHidden();

  await page.getByRole('link', { name: 'Perfis' }).click();
  await rowOf(page, 'Equipe de campo').getByRole('button', { name: 'Gerenciar usuários' }).click();
  await pressButton(page, 'Vincular usuários');
  await page.getByLabel(/^Buscar candidatos/).fill('nivea');
  await page.getByLabel('Selecionar Nívea Prates').check();
  await pressButton(page, 'Vincular selecionados (1)');
  await expect(rowOf(page, 'Nívea Prates')).toBeVisible();
  await page.getByRole('link', { name: 'Estrutura' }).click();
  // A locator is evaluated anew at each use, so this one still works when the page is opened a
  // second time further down.
  const teamMembers = page.getByRole('group', { name: 'Operações' }).getByRole('button', { name: /usuário/ });
  await teamMembers.click();
  await pressButton(page, 'Vincular usuário');
  await field(page, 'Busca').fill('nivea');
  await page.getByLabel('Selecionar Nívea Prates').check();
  await pressButton(page, 'Vincular selecionados (1)');
  await expect(page.getByText('1 usuário(s) vinculado(s) ao nó com sucesso.')).toBeVisible();
  await expect(rowOf(page, 'Nívea Prates')).toBeVisible();

  // The other session picks up its new permissions on reloading. The second check makes sure that
  // they don't include managing users.
  await otherBrowser.reload();
  await work.click();
  await expect(otherBrowser.getByRole('link', { name: 'Usuários' })).toBeHidden();

  // Creates the open work that blocks the deactivation. The dialog must count it and keep its
  // button disabled until the work belongs to someone else.
  const planned = assignPlannedExecution(backend, email);
  await page.goto('/usuarios');
  await page.getByLabel('Busca geral').fill('nivea');
  await nivea.getByRole('button', { name: 'Inativar usuário' }).click();
  const leaving = page.getByRole('dialog', { name: 'Inativar usuário no Portal' });
  await expect(leaving).toContainText('1 Chamado operacional precisa ser regularizado.');
  await expect(leaving.getByRole('button', { name: 'Inativar usuário' })).toBeDisabled();
  await leaving.getByRole('link', { name: 'Verificar Chamados' }).click();
  await page.getByPlaceholder(/designado/).fill('nivea');
  await rowOf(page, 'Nívea Prates').getByRole('button', { name: 'Editar registro' }).click();
  const executor = page.getByRole('combobox', { name: 'Executor' });
  // the user's code is shown once the list of executors has loaded
  await expect(executor).toHaveValue(/N-1 - Nívea/);
  await executor.fill('João Batista');
  await page.getByRole('option', { name: /João Batista/ }).click();
  await pressButton(page, 'Salvar');
  await expect(page.getByRole('dialog')).toBeHidden();
  // This is the backend's own record, so it shows that the new executor was really saved.
  expect(planned.usuario_id).toBe(getAccountByEmail(backend.data, 'joao@sabia.example').id);

  await page.getByRole('link', { name: 'Estrutura' }).click();
  await teamMembers.click();
  await pressButton(page, 'Desvincular Nívea Prates');
  // Holds back the refreshed list of members. The user must vanish from the page while it is still
  // held, so the page can't be waiting for the reload.
  const members = backend.interference.holdResponse('GET /equipes/*/usuarios');
  await pressButton(page, 'Confirmar');
  await expect(page.getByText(email)).toBeHidden();
  members.release();
  await page.goto('/usuarios');
  await page.getByLabel('Busca geral').fill('nivea');
  await nivea.getByRole('button', { name: 'Inativar usuário' }).click();
  // With the work reassigned and the team left, ticking the box is enough to enable the button.
  await leaving.getByRole('checkbox').check();
  await leaving.getByRole('button', { name: 'Inativar usuário' }).dblclick();
  await expect(page.getByText('Usuário inativado neste portal.')).toBeVisible();
  await expect(nivea).toBeHidden();
  // Deactivation must also end the session that the user still has open elsewhere.
  await otherBrowser.reload();
  await expect(otherBrowser).toHaveURL(/\/login/);

  // the second click must not close the drawer again
  await page.getByRole('button', { name: 'Filtros', exact: true }).dblclick();
  await page.getByRole('combobox', { name: 'Status' }).click();
  await page.getByRole('option', { name: 'Inativo' }).click();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  // The same locator finds the row again, now in the list filtered by inactive users.
  await nivea.getByRole('button', { name: 'Reativar usuário' }).click();
  await pressButton(page, 'Reativar');
  await expect(page.getByText('Usuário ativado neste portal.')).toBeVisible();
  await otherBrowser.getByLabel('E-mail', { exact: true }).fill(email);
  // The password chosen before the deactivation still works, and the work link shows that access
  // has returned with it.
  await enter();
  await expect(work).toBeVisible();
});

test('a user is not deactivated if new work was assigned to them while the dialog was open', async ({
  page,
  backend,
}) => {
  // The detour through the profiles page puts it into the browser's history directly before the
  // users page. Going back later in this test depends on that.
  await openUsers(page, backend);
  const heading = (name: string) => page.getByRole('heading', { name, level: 1 });
  await page.getByRole('link', { name: 'Perfis' }).click();
  await expect(heading('Perfis de acesso')).toBeVisible();
  await page.getByRole('link', { name: 'Usuários' }).click();
  await expect(heading('Usuários')).toBeVisible();
  await page.getByLabel('Busca geral').fill('sonia');
  await rowOf(page, 'Sônia Marques').getByRole('button', { name: 'Inativar usuário' }).click();
  const agreement = page.getByRole('checkbox', { name: /^Confirmo/ });
  await agreement.check();
  // Assigned after the box was ticked, so what the dialog has shown is out of date when the user
  // confirms.
  const planned = assignPlannedExecution(backend, 'sonia@sabia.example');
  const confirm = page.getByRole('button', { name: 'Inativar usuário', exact: true });
  await confirm.click();
  await expect(page.getByText('As dependências mudaram antes da confirmação.')).toBeVisible();
  await expect(page.getByText('1 Chamado operacional precisa ser regularizado.')).toBeVisible();
  await expect(confirm).toBeDisabled();

  // Takes the work away again. The new check must also clear the tick, because the agreement was
  // given for an earlier state.
  planned.usuario_id = getAccountByEmail(backend.data, 'joao@sabia.example').id;
  await pressButton(page, 'Verificar novamente');
  await expect(agreement).not.toBeChecked();

  // a user who has gone to another screen sees the refusal, too
  await agreement.check();
  planned.usuario_id = getAccountByEmail(backend.data, 'sonia@sabia.example').id;
  const refusal = backend.interference.holdResponse('PATCH /usuarios/*/status');
  await confirm.click();
  // Waits until the request has reached the backend. Going back sooner could leave the page before
  // the request was sent.
  await refusal.arrived;
  await page.goBack();
  await expect(heading('Perfis de acesso')).toBeVisible();
  refusal.release();
  await expect(page.getByRole('alert')).toBeVisible();
});

test('saving a user’s name does not reactivate the user if a colleague has just deactivated them', async ({
  page,
  backend,
}) => {
  const { vinculos } = getAccountByEmail(backend.data, 'alice@sabia.example');
  await openUsers(page, backend);
  await rowOf(page, 'Alice').getByRole('button', { name: 'Editar usuário' }).click();
  await field(page, 'Nome').fill('Alice Prado');
  // Changed while the editor is open, so the editor still holds the active status. Saving must not
  // write that status back.
  for (const link of vinculos) link.ativo = false;
  await pressButton(page, 'Salvar');
  await expect(page.getByText('Usuário salvo com sucesso.')).toBeVisible();
  expect(vinculos.some(({ ativo }) => ativo)).toBe(false);
});

test('saving a team, a profile or personal data does not undo a colleague’s changes', async ({
  page,
  backend,
}) => {
  const { equipes, perfis } = getPortalByName(backend.data, 'Mercados Sabiá');
  // The cast hides a missing row: an unknown name gives undefined and fails only when a property
  // of it is used.
  const named = <Row extends { nome: string }>(rows: Map<string, Row>, nome: string) =>
    [...rows.values()].find((row) => row.nome === nome) as Row;
  const [south, northeast] = [named(equipes, 'Regional Sul'), named(equipes, 'Regional Nordeste')];
  const readers = named(perfis, 'Consulta');
  const self = getAccountByEmail(backend.data, 'beatriz@sabia.example');
  const description = page.getByRole('textbox', { name: 'Descrição' });

  await openUsers(page, backend);
  await page.getByRole('link', { name: 'Estrutura' }).click();
  await pressButton(page, 'Expandir nó');
  await page.getByRole('group', { name: 'Regional Sul' }).getByRole('button', { name: 'Editar nó' }).click();
  await description.fill('Paraná e abaixo');
  // The team is moved while its editor still shows the old parent. The expectation below demands
  // both the typed description and the new parent.
  south.equipe_pai_id = northeast.id;
  await pressButton(page, 'Salvar');
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(south).toMatchObject({ descricao: 'Paraná e abaixo', equipe_pai_id: northeast.id });

  await page.getByRole('link', { name: 'Perfis' }).click();
  await rowOf(page, 'Consulta').getByRole('button', { name: 'Editar perfil' }).click();
  await description.fill('Lê o cadastro');
  // Renamed while the dialog is open, so afterwards the row is found under the new name, with the
  // description typed here.
  readers.nome = 'Leitura';
  await pressButton(page, 'Salvar');
  await expect(rowOf(page, 'Leitura')).toContainText('Lê o cadastro');
  // Changed after the list was loaded. The dialog must show the current state, 1 of 5, rather than
  // what the list had brought.
  named(perfis, 'Planejamento').permissoes = ['PERFIS_VISUALIZAR'];
  await rowOf(page, 'Planejamento').getByRole('button', { name: 'permissões' }).click();
  await expect(page.getByRole('button', { name: /^Perfis · 1 de 5/ })).toBeVisible();
  await page.getByText('Fechar').click();
  // late permissions don't interrupt a user who has begun to create a profile
  const late = backend.interference.holdResponse('GET /perfis');
  await rowOf(page, 'Planejamento').getByRole('button', { name: 'permissões' }).click();
  await late.arrived;
  await pressButton(page, 'Novo perfil');
  // Starts listening before the release, since a response that arrives first would be missed.
  // Filling in the name afterwards proves that the form for the new profile is still open.
  const response = page.waitForResponse(/\/perfis\?/);
  late.release();
  await response;
  await field(page, 'Nome').fill('Visitantes');
  await pressButton(page, 'Salvar');
  await expect(rowOf(page, 'Visitantes')).toBeVisible();

  await pressButton(page, 'Meu perfil');
  await field(page, 'Telefone').fill('(11) 5555-0100');
  // Changed after the form was opened with the old name. Saving the telephone number must keep the
  // new name, which the banner then shows.
  self.nome = 'Beatriz Andrade Luz';
  await pressButton(page, 'Salvar dados');
  await expect(page.getByRole('banner')).toContainText('Beatriz Andrade Luz');
  expect(self.telefone).toBe('(11) 5555-0100');
});

test('the dialog to deactivate a user can list all 40 automations that refer to them', async ({
  page,
  backend,
}) => {
  const portal = getPortalByName(backend.data, 'Mercados Sabiá');
  const [audit, repair] = [getFormByCode(portal, 'CONFERENCIA'), getFormByCode(portal, 'MANUTENCAO')];
  const designated = {
    designado_regra: 'USUARIO_ESPECIFICO',
    designado_usuario_id: getAccountByEmail(backend.data, 'sonia@sabia.example').id,
  } as const;
  // The identifiers run from a0 to a39, and each action designates the same user, so the dialog
  // has 40 references to list.
  const actions = Array.from({ length: 40 }, (_, index) =>
    buildFollowUpAction(`a${index}`, repair, designated),
  );
  audit.automacao = { id: 'automation', ativa: true, acoes: actions };

  // Held from before sign-in, so that the vocabulary arrives only once the dialog is already
  // listing references.
  const words = backend.interference.holdResponse('GET /nomenclaturas');
  await openUsers(page, backend);
  await page.getByLabel('Busca geral').fill('sonia');
  await rowOf(page, 'Sônia Marques').getByRole('button', { name: 'Inativar usuário' }).click();
  const references = page.getByRole('dialog').getByRole('listitem');
  await expect(references).toHaveCount(5);
  // Set up only after the first five references are shown, so the refusal hits the request for the
  // full list.
  backend.interference.refuse('GET /usuarios/*/dependencias-inativacao', 503, 'UNAVAILABLE');
  await pressButton(page, 'VER TODAS AS REFERÊNCIAS');
  const others = backend.interference.holdResponse('GET /usuarios/*/dependencias-inativacao');
  await pressButton(page, 'TENTAR NOVAMENTE');
  await others.arrived;
  // the vocabulary arrives first, and must not remove the references that are already listed
  words.release();
  await expect(page.getByRole('dialog')).toContainText('Automações de Checklists');
  others.release();
  // The full list comes in portions: 30 first, then the remaining 10, after which no button for
  // more may be left.
  await expect(references).toHaveCount(30);
  await expect(page.getByText('E mais 10 referências autorizadas.')).toBeVisible();
  await pressButton(page, 'CARREGAR MAIS REFERÊNCIAS');
  await expect(references).toHaveCount(40);
  await expect(page.getByRole('button', { name: /REFERÊNCIAS/ })).toBeHidden();
});

test('a link to edit a user opens the editor after reconnecting if the server could not be reached at first', async ({
  page,
  backend,
}) => {
  const { id } = getAccountByEmail(backend.data, 'joao@sabia.example');
  // Loses two responses for this one user, while the table of users loads normally.
  backend.interference.loseResponse(`GET /usuarios/${id}`, 2);
  let failures = 0;
  page.on('requestfailed', (request) => {
    if (request.url().endsWith(id)) failures += 1;
  });
  await openUsers(page, backend, `?editar=${id}&retornar=equipes`);
  await expect(userTable(page)).toBeVisible();
  // Both losses must be used up before the connection changes. The page makes the two attempts
  // without any action by the user.
  await expect.poll(() => failures).toBe(2);
  // Going offline and back online makes the browser report a new connection, which is the cue for
  // loading the user again.
  await page.context().setOffline(true);
  await page.context().setOffline(false);
  await expect(field(page, 'Nome')).toHaveValue('João Batista Ferreira');
  // The parameters disappear from the address once the editor is open, yet cancelling still leads
  // to the page named in “retornar”.
  await expect(page).toHaveURL(/\/usuarios$/);
  await pressButton(page, 'Cancelar');
  await expect(page).toHaveURL(/\/equipes$/);

  backend.interference.refuse(`GET /usuarios/${id}`, 503, 'UNAVAILABLE', 2);
  await page.goto(`/usuarios?editar=${id}`);
  await pressButton(page, 'Tentar novamente');
  await expect(field(page, 'Nome')).toHaveValue('João Batista Ferreira');

  // An unknown user opens no editor, and the return page must be forgotten with it: cancelling the
  // editor opened next stays on the users page.
  await page.goto('/usuarios?editar=unknown&retornar=equipes');
  await expect(page).toHaveURL(/\/usuarios$/);
  await rowOf(page, 'Alice').getByRole('button', { name: 'Editar usuário' }).click();
  await pressButton(page, 'Cancelar');
  await expect(page).toHaveURL(/\/usuarios$/);
});

test('an editor for a user that loads slowly does not replace a dialog that was opened in the meantime', async ({
  page,
  backend,
}) => {
  await openUsers(page, backend);
  // Holds two responses, as the double click may send two requests.
  const profiles = backend.interference.holdResponse('GET /usuarios/*/perfis', 2);
  await rowOf(page, 'Alice').getByRole('button', { name: 'Editar usuário' }).dblclick();
  await profiles.arrived;
  await pressButton(page, 'Não aguardar');
  await pressButton(page, 'Adicionar usuário ao portal');
  await field(page, 'E-mail').fill('nivea@sabia.example');
  // Listens before the release, so that the response can't slip by. Only after it has arrived
  // could the late editor replace the dialog.
  const told = page.waitForResponse(/\/perfis$/);
  profiles.release();
  await told;
  await pressButton(page, 'Continuar');
  // Reaching the next step shows that the dialog for adding a user kept its place and its content.
  await expect(field(page, 'Código')).toBeFocused();
});

test('an editor for a user that loads slowly does not open if the user has begun to type a search', async ({
  page,
  backend,
}) => {
  await openUsers(page, backend);
  const profiles = backend.interference.holdResponse('GET /usuarios/*/perfis');
  await rowOf(page, 'Alice').getByRole('button', { name: 'Editar usuário' }).click();
  // Typing starts while the editor's data is still held back, which should cancel the opening of
  // the editor.
  await page.getByLabel('Busca geral').pressSequentially('batis');
  await profiles.arrived;
  const told = page.waitForResponse(/\/perfis$/);
  profiles.release();
  await told;
  // Sent to whatever has the focus, without choosing the field again. The final value “batista”
  // thus proves that the search field never lost it.
  await page.keyboard.type('ta');
  await page.keyboard.press('Enter');
  await expect(rowOf(page, 'Alice')).toBeHidden();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByLabel('Busca geral')).toHaveValue('batista');

  const editFirst = page.getByRole('button', { name: 'Editar usuário' }).first();
  // A trial click waits until the button can be clicked but doesn't click it, so the real click
  // below follows the new search without delay.
  await editFirst.click({ trial: true });
  await page.getByLabel('Busca geral').fill('luana');
  // the first row still shows João Batista
  await editFirst.click();
  // The click must lead to the user who matches the new search, not to the one the row showed when
  // the search was typed.
  await expect(field(page, 'Nome')).toHaveValue('Luana Ribeiro');
});

test('an inactive user is not readmitted by a second press of Enter after their e-mail', async ({
  page,
  backend,
}) => {
  const { email, vinculos } = getAccountByEmail(backend.data, 'celia@sabia.example');
  // Every link is switched off before the page loads, so the address belongs to a known but
  // inactive user.
  for (const link of vinculos) link.ativo = false;
  await openUsers(page, backend);
  await pressButton(page, 'Adicionar usuário ao portal');
  await field(page, 'E-mail').fill(email);
  await page.keyboard.press('Enter');
  // With the focus on the message, the second Enter doesn't land on a button that would readmit
  // the user.
  await expect(page.getByRole('alert').filter({ hasText: 'está inativo neste portal' })).toBeFocused();
  await page.keyboard.press('Enter');
  await pressButton(page, 'Cancelar');
  expect(backend.log.matching('POST /usuarios')).toEqual([]);
});

test('after quick clicks on two users, the editor shows the second one', async ({ page, backend }) => {
  await openUsers(page, backend);
  // This test never releases the response, so an editor that waits for it can't open.
  backend.interference.holdResponse('GET /usuarios/*/perfis');
  const edits = ['Alice', 'João Batista'].map((name) =>
    rowOf(page, name).getByRole('button', { name: 'Editar usuário' }).elementHandle(),
  );
  // Clicks from inside the page, 100 milliseconds apart. A click by Playwright would first wait
  // until nothing covers the button, which could keep the second click from coming quickly enough.
  await page.evaluate(
    async (buttons) => {
      for (const button of buttons) {
        (button as HTMLElement).click();
        await new Promise((resolve) => setTimeout(resolve, 100));
      }
    },
    await Promise.all(edits),
  );
  await expect(field(page, 'Nome')).toHaveValue('João Batista Ferreira');
});

test('an administrator can import 2,000 users from a spreadsheet although some rows are invalid', async ({
  page,
  backend,
}) => {
  await openUsers(page, backend);
  await pressButton(page, 'Importar usuários por planilha');
  const fill = await createTemplateFiller(page);
  // Every hundredth row, with index 99, 199 and so on up to 1999, gets an address without a
  // domain. That makes 20 invalid rows and 1,980 valid ones.
  const rows = Array.from({ length: 2000 }, (_, index) => ({
    Código: `P-${String(index).padStart(4, '0')}`,
    Nome: `Pessoa ${index}`,
    'E-mail': `pessoa${index}${index % 100 === 99 ? '' : '@sabia.example'}`,
    'Status no portal': 'Ativo',
  }));
  const file = { name: 'pessoas.xlsx', mimeType: '', buffer: await fill(rows) };
  await page.getByLabel('Planilha', { exact: true }).setInputFiles(file);
  // The number stands beside its label, so the check looks at the parent element. The page writes
  // thousands with a dot.
  await expect(page.getByText('Válidas').locator('..')).toContainText('1.980');
  const confirm = page.getByRole('button', { name: 'Confirmar importação' });
  // Were the double click to start two imports, the count of created users below could be wrong.
  await confirm.dblclick();
  await expect(page.getByText(/^Importação concluída: 1.980 criada/)).toContainText('20 com erro');
  await expect(page.getByRole('table', { name: 'Linhas com erro' })).toContainText('e-mail válido');
  const success = page.getByText('Usuários importados com sucesso.');
  await expect(success).toBeVisible();
  await page.getByText('Fechar').click();

  await page.getByLabel('Busca geral').fill('pessoa');
  await expect(page.getByText('1–25 de 1.980')).toBeVisible();
  const byCode = page.getByRole('columnheader', { name: 'Código' }).getByRole('button');
  await byCode.click();
  // Row 0 is the header, so the first user is row 1.
  await expect(userTable(page).getByRole('row').nth(1)).toContainText('P-0000');
  await byCode.click();
  // The highest code is P-1998, because row 1999 was one of the invalid ones.
  await expect(userTable(page).getByRole('row').nth(1)).toContainText('P-1998');

  await pressButton(page, 'Exportar dados');
  // Starts waiting before the click, as the download could otherwise begin unnoticed.
  const saving = page.waitForEvent('download');
  await pressButton(page, 'Exportar Excel');
  const [sheet] = await readSheets(await readFile(await (await saving).path()));
  // 1,980 users and the header row. The first user is P-1998, so the export follows the search and
  // the descending order of the table.
  expect(sheet?.data).toHaveLength(1981);
  expect(sheet?.data[1]?.slice(0, 3)).toEqual(['P-1998', 'Pessoa 1998', 'pessoa1998@sabia.example']);

  // the only row is refused, as the user was assigned new work after the preview
  await page.keyboard.press('Escape');
  await pressButton(page, 'Importar usuários por planilha');
  // The same file object is used again with new content: a single row that deactivates a user.
  file.buffer = await fill([{ 'E-mail': 'sonia@sabia.example', 'Status no portal': 'Inativo' }]);
  await page.getByLabel('Planilha', { exact: true }).setInputFiles(file);
  await expect(confirm).toBeEnabled();
  // The preview has already accepted the row, since the button is enabled. The work assigned now
  // must make the import itself refuse it.
  assignPlannedExecution(backend, 'sonia@sabia.example');
  await confirm.click();
  await expect(page.getByText(/^Importação concluída: .* 1 com erro/)).toBeVisible();
  // An import in which the only row failed must not be announced as a success.
  await expect(success).toBeHidden();
});
