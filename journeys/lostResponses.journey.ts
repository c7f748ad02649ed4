/** Saves whose response is lost: the user's next action counts, whatever the server did with the first attempt. */
import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { BUILDINGS, SUPERMARKETS } from '../standins/backend/sample/portals';
import type { RequestPattern } from '../standins/backend/testing/requestPattern';
import { expect, signIn, test } from './harness';

const row = (page: Page, name: string | RegExp) => page.getByRole('row', { name });
/**
 * Without `exact`, a name also matches as part of a longer one, so "Editar" would find "Editar
 * formato" as well.
 */
const pressButton = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Matches only the start of the message, as the rest can differ: after a failed creation it also
 * tells the user to check the list.
 */
const connectionError = (page: Page) => page.getByText(/^Não foi possível comunicar com o servidor/);

/**
 * Returns the portal's live data rather than a copy, so the tests can compare what the page shows
 * with what the server holds at that moment.
 */
async function openPage(page: Page, backend: Backend, path: string) {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto(path);
  return getPortalByName(backend.data, SUPERMARKETS);
}

/**
 * Refuses a read and its retry, so that the page can't check what was saved. Returns a function that waits for both.
 */
function refuseReadTwice(backend: Backend, reading: RequestPattern) {
  // Call this only once the page has loaded what it needs, because the two refusals go to the next
  // reads that match, whatever they are for.
  backend.interference.refuse(reading, 503, 'UNAVAILABLE', 2);
  const isRefused = ({ status }: { status: number | null }) => status === 503;
  // The log may also contain reads that succeeded before, so only those answered with 503 count.
  return () => expect.poll(() => backend.log.matching(reading).filter(isRefused)).toHaveLength(2);
}

test('after a lost response, reopening a classification shows the new name that the server has saved', async ({
  page,
  backend,
}) => {
  const { classificacoes } = await openPage(page, backend, '/classificacoes');
  // Keeps the object itself, found by its old name. Later checks of its name therefore still reach
  // it after it was renamed.
  const [wholesale] = [...classificacoes.values()].filter(({ nome }) => nome === 'Atacado');
  // A locator is resolved at each use, so the second click needs a row that still matches the old
  // name, although the server has stored the new one by then.
  const edit = row(page, /Atacado/).getByRole('button', { name: 'Editar formato' });
  await edit.click();
  // the form reads the list before it saves
  const reading = backend.interference.holdResponse('GET /alvos/classificacoes');
  await page.getByLabel('Nome — Formato').fill('Atacarejo');
  await pressButton(page, 'Salvar');
  // Once the form's own read has arrived and is held, the failures can be set up between this read
  // and the save. Set up earlier, the refusals would hit the read that the form needs in order to
  // save at all.
  await reading.arrived;
  backend.interference.loseResponse('PUT /alvos/classificacoes/*');
  const sightIsLost = refuseReadTwice(backend, 'GET /alvos/classificacoes');
  reading.release();
  await expect(connectionError(page)).toBeVisible();
  await sightIsLost();
  // The server did carry out the change; only its response was lost. The page can't know this, as
  // both of its checks were refused.
  expect(wholesale?.nome).toBe('Atacarejo');
  await pressButton(page, 'Cancelar');
  await pressButton(page, 'Descartar');

  await edit.click();
  // Shows that the form takes its value from the server when it is reopened, not from the list as
  // it was before the save.
  await expect(page.getByLabel('Nome — Formato')).toHaveValue('Atacarejo');
  await page.getByLabel('Nome — Formato').fill('Atacado');
  await pressButton(page, 'Salvar');
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(wholesale?.nome).toBe('Atacado');

  // The size is taken before the lost creation, so it counts that one, too.
  const before = classificacoes.size;
  await pressButton(page, 'Criar Formato');
  await page.getByLabel('Nome — Formato').fill('Quiosque');
  backend.interference.loseResponse('POST /alvos/classificacoes');
  await pressButton(page, 'Salvar');
  await expect(connectionError(page)).toContainText('confira na lista');
  await page.getByLabel('Nome — Formato').fill('Quiosque de rua');
  await pressButton(page, 'Salvar');
  await expect(row(page, /Quiosque de rua/)).toBeVisible();
  // Both names exist: "Quiosque" from the attempt whose response was lost, and "Quiosque de rua"
  // from the second. A changed name makes the second save a new creation, not a repetition.
  expect(classificacoes.size).toBe(before + 2);
});

test('a new target with the code of an existing one is refused, even after a lost response', async ({
  page,
  backend,
}) => {
  const { alvos } = await openPage(page, backend, '/alvos');
  // A function, as the targets with this code must be collected anew after each attempt.
  const coded = () => [...alvos.values()].filter(({ codigo_externo }) => codigo_externo === 'N-2');
  const fill = async (name: string) => {
    await pressButton(page, 'Criar Loja');
    await page.getByLabel('Nome/descrição').fill(name);
    await page.getByLabel('Código de identificação — Loja').fill('N-2');
    await pressButton(page, 'Gravar');
  };
  backend.interference.loseResponse('POST /alvos');
  await fill('Sabiá do Porto');
  await expect(connectionError(page)).toBeVisible();
  // The form is still open with the same input, so this repeats the creation unchanged. It must
  // report success although the target already exists, and the check of the codes below proves
  // that no second one was made.
  await pressButton(page, 'Gravar');
  await expect(page.getByText('“Sabiá do Porto” criada com sucesso.')).toBeVisible();
  // The same code with another name is a real conflict, so here the refusal must appear, as a
  // description of the code field.
  await fill('Sabiá da Serra');
  await expect(page.getByLabel('Código de identificação — Loja')).toHaveAccessibleDescription(/^Já existe/);
  expect(coded().map(({ nome }) => nome)).toEqual(['Sabiá do Porto']);

  // the target's page no longer shows the error once it shows what was saved
  await page.goto(`/alvos/${coded()[0]?.id}`);
  await pressButton(page, 'Editar');
  await page.getByLabel('Nome/descrição').fill('Sabiá do Cais');
  backend.interference.loseResponse('PUT /alvos/*');
  await pressButton(page, 'Gravar');
  // The message may be shown in more than one place, and an assertion on several matches would
  // fail without `first()`.
  await expect(connectionError(page).first()).toBeVisible();
  await pressButton(page, 'Cancelar');
  await pressButton(page, 'Descartar');
  // The edit was discarded on the page, yet the heading shows the new name, because the server had
  // saved it.
  await expect(page.getByRole('heading', { name: 'Sabiá do Cais' })).toBeVisible();
  await expect(connectionError(page)).toBeHidden();
});

test('an administrator can revoke a permission even if the response to granting it got lost', async ({
  page,
  backend,
}) => {
  const { perfis } = await openPage(page, backend, '/perfis');
  const [readers] = [...perfis.values()].filter(({ nome }) => nome === 'Consulta');
  readers?.permissoes.push('LOCAIS_GERENCIAR');
  // Refers to the array itself, not to a copy. The comparisons below rely on the save giving the
  // profile a new array; if it extended this one, `before` would grow along with it.
  const before = readers?.permissoes ?? [];
  await row(page, 'Consulta').getByRole('button', { name: 'permissões' }).click();
  await pressButton(page, 'Expandir todos');
  const right = page.getByLabel('Visualizar perfis operacionais');
  await right.check();
  backend.interference.loseResponse('PUT /perfis/*/permissoes');
  await pressButton(page, 'Salvar permissões');
  await expect(connectionError(page)).toBeVisible();
  expect(readers?.permissoes).toHaveLength(before.length + 1);
  // a colleague grants another permission
  readers?.permissoes.push('SYNC_EXECUTAR');
  // The page has not been told of the colleague's change. Saving must take back just the user's
  // own permission and leave the colleague's in place, rather than overwrite the list with what
  // the page last knew.
  await right.uncheck();
  await pressButton(page, 'Salvar permissões');
  await expect(page.getByText('Permissões do perfil “Consulta” atualizadas.')).toBeVisible();
  // Sorted on both sides, as the order of permissions doesn't matter. `toSorted` leaves the
  // server's array as it is.
  expect(readers?.permissoes.toSorted()).toEqual([...before, 'SYNC_EXECUTAR'].sort());

  await row(page, 'Consulta').getByRole('button', { name: 'Gerenciar usuários' }).click();
  // The lookahead skips the box that selects everyone, so exactly one user is selected, which the
  // "1 usuário(s)" below depends on.
  await page
    .getByRole('checkbox', { name: /^Selecionar (?!todos)/ })
    .first()
    .check();
  await page
    .getByRole('button', { name: /^Desvincular/ })
    .first()
    .click();
  backend.interference.loseResponse('POST /perfis/*/usuarios/desvincular-lote');
  const question = page.getByRole('dialog');
  await question.getByRole('button', { name: 'Desvincular' }).click();
  await expect(connectionError(page)).toBeVisible();
  // The first attempt has already removed the user on the server, but repeating it must still
  // report one removed user instead of an error or zero.
  await question.getByRole('button', { name: 'Desvincular' }).click();
  await expect(page.getByText('1 usuário(s) desvinculado(s) com sucesso.').first()).toBeVisible();
});

test('a user can change their name back even if the response to the first change got lost', async ({
  page,
  backend,
}) => {
  await openPage(page, backend, '/meu-perfil');
  const self = getAccountByEmail(backend.data, 'beatriz@sabia.example');
  // Copies the name out now, because `self` is the live account and changes with the first save.
  const { nome } = self;
  const name = page.getByLabel('Nome');
  backend.interference.loseResponse('PUT /auth/me');
  await name.fill('Bia');
  await pressButton(page, 'Salvar dados');
  await expect(connectionError(page)).toBeVisible();
  expect(self.nome).toBe('Bia');
  await name.fill(nome);
  await pressButton(page, 'Salvar dados');
  await expect(page.getByText('Dados atualizados com sucesso.')).toBeVisible();
  expect(self.nome).toBe(nome);

  await page.getByRole('tab', { name: 'Segurança' }).click();
  await page.getByLabel('Senha atual').fill('tovalin123');
  await page.getByLabel('Nova senha', { exact: true }).fill('Caju-com-2-mangas');
  await page.getByLabel('Confirmar nova senha').fill('Caju-com-2-mangas');
  backend.interference.loseResponse('PUT /auth/me/password');
  // nor can the page check whether the password was changed
  backend.interference.loseResponse('GET /auth/me');
  await page.keyboard.press('Enter');
  const unsure = page.getByText('pode já ter alterado sua senha');
  const signedOut = page.getByText('Sua nova senha pode já estar valendo');
  // Either message may come first, depending on which request the lost `GET` response hits, so the
  // test waits for one of the two and continues from there.
  await expect(unsure.or(signedOut)).toBeVisible();
  // if another request has taken that failure, the page already knows the result
  if (await unsure.isVisible()) await page.keyboard.press('Enter');
  // Both paths end here: the user has to sign in again, as the new password may already apply.
  await expect(signedOut).toBeVisible();
});

test('an administrator can undo a change to a security policy even if its response got lost', async ({
  page,
  backend,
}) => {
  const portal = getPortalByName(backend.data, BUILDINGS);
  const before = portal.politica.overrides;
  await signIn(page, backend, 'fernanda@sabia.example', BUILDINGS);
  await page.getByRole('link', { name: 'Políticas de segurança' }).click();
  const length = page.getByRole('group', { name: 'Mínimo de caracteres' }).getByRole('textbox');
  // Read from the field before it is changed, so that the test can type back exactly what the user
  // saw.
  const usual = await length.inputValue();
  await length.fill('14');
  backend.interference.loseResponse('PUT /politicas-seguranca');
  // Set up after the page has shown its values; otherwise the refusals would hit the reads that
  // fill the form.
  const sightIsLost = refuseReadTwice(backend, 'GET /politicas-seguranca');
  await pressButton(page, 'Salvar alterações');
  await expect(connectionError(page)).toBeVisible();
  await sightIsLost();
  expect(portal.politica.overrides.password_min_length).toBe(14);
  await length.fill(usual);
  await pressButton(page, 'Salvar alterações');
  await expect(page.getByText('Políticas de segurança do Portal salvas com sucesso.')).toBeVisible();
  // Compares all overrides, not just the length: if the portal had none for it before, typing the
  // usual value back must not leave one behind.
  expect(portal.politica.overrides).toEqual(before);
});

test('saving a platform policy again after a lost response reports success', async ({ page, backend }) => {
  await signIn(page, backend, 'helena@tovalin.example', SUPERMARKETS);
  await page.goto('/plataforma/politicas-seguranca');
  await page.getByRole('tab', { name: 'Limites de sessões' }).click();
  await page.getByLabel('Máximo permitido aos Portais').first().fill('3');
  // This press doesn't save yet. It opens a dialog that lists the necessary adjustments, which
  // must be accepted with its checkbox first.
  await pressButton(page, 'Salvar alterações');
  const impact = page.getByRole('dialog', { name: 'Revisar ajustes necessários' });
  await impact.getByRole('checkbox').check();
  backend.interference.loseResponse('PUT /plataforma/politicas-seguranca');
  const sightIsLost = refuseReadTwice(backend, 'GET /plataforma/politicas-seguranca');
  await pressButton(page, 'Confirmar ajustes e aplicar');
  await expect(connectionError(page)).toBeVisible();
  await sightIsLost();
  // The dialog stays open after the error with its box still checked, so the same button repeats
  // the save. The server already has the new limit, and the page must still report success and
  // close the dialog.
  await pressButton(page, 'Confirmar ajustes e aplicar');
  await expect(page.getByText('Políticas globais salvas com sucesso.').first()).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
  expect(backend.data.platformPolicy.max_sessions_per_user_max).toBe(3);
});
