/*
 * Checks the tree of teams through its dialogs: creating, linking, moving, unlinking and deleting,
 * and then opening nodes and choosing a parent. The first test is one long chain in which later
 * steps need the teams and members left by earlier ones. Lost responses, repeated requests and
 * double clicks are mixed in to show that an action takes effect once and that the user gets a
 * fitting message. The other tests change the backend's map of teams before signing in, and two of
 * them read the result from the same map.
 */
import type { Page } from '@playwright/test';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { expect, signIn, test } from './harness';

const node = (page: Page, name: string) => page.getByRole('group', { name, exact: true });
/**
 * Finds the button by the fixed part of its caption, so that the number before it can be checked
 * with toHaveText.
 */
const teamMembersButton = (page: Page, name: string) =>
  node(page, name).getByRole('button', { name: /usuário\(s\)/ });

test('an administrator can create teams, move users between them, and delete empty teams', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'marcia@sabia.example');
  await page.getByRole('link', { name: 'Estrutura' }).click();
  // Dialogs can lie on top of each other. The locator is evaluated at each use and takes the last
  // one, so the same constant serves the members, link, move and confirmation dialogs.
  const dialog = page.getByRole('dialog').last();
  // The field is sought in the dialog, but its options in the whole page.
  const choose = async (field: string, option: RegExp | string) => {
    await dialog.getByLabel(field).click();
    await page.getByRole('option', { name: option }).click();
  };

  await node(page, 'Operações').getByRole('button', { name: 'Adicionar subnó' }).click();
  await dialog.getByRole('button', { name: 'Cancelar' }).click();
  await page.getByRole('button', { name: 'Novo nó' }).click();
  await dialog.getByLabel('Nome do nó').fill('Auditoria');
  // the name fits only one person, whom a click on the button must not save unseen
  await dialog.getByLabel('Usuário inicial').fill('márcia');
  await dialog.getByRole('button', { name: 'Salvar' }).click();
  await expect(dialog.getByText('Obrigatório', { exact: true })).toBeVisible();
  await choose('Usuário inicial', /^Márcia/);
  await dialog.getByRole('button', { name: 'Salvar' }).dblclick();
  await expect(teamMembersButton(page, 'Auditoria')).toHaveText('1 usuário(s)');

  await node(page, 'Auditoria').getByRole('button', { name: 'Adicionar subnó' }).click();
  await dialog.getByLabel('Nome do nó').fill('Inventário');
  // The first attempt appears to fail. The user sees an error and saves again, which must not
  // create a second Inventário.
  backend.interference.loseResponse('POST /equipes');
  await dialog.getByRole('button', { name: 'Salvar' }).click();
  await expect(dialog.getByText('Não foi possível comunicar com o servidor.')).toBeVisible();
  await dialog.getByRole('button', { name: 'Salvar' }).dblclick();
  // the new team is visible, although its parent was collapsed
  await expect(teamMembersButton(page, 'Inventário')).toHaveText('0 usuário(s)');
  // Two entries for the two teams, Auditoria and Inventário, in spite of the double clicks and the
  // second try.
  expect(backend.log.matching('POST /equipes')).toHaveLength(2);
  // Auditoria now has a member and a subnode, and cannot be deleted.
  await expect(node(page, 'Auditoria').getByRole('button', { name: 'Excluir nó' })).toBeDisabled();

  await teamMembersButton(page, 'Inventário').click();
  await page.getByRole('button', { name: 'Vincular usuário' }).click();
  await dialog.getByLabel('Selecionar Alice Guimarães').check();
  await dialog.getByLabel('Busca', { exact: true }).fill('benedito');
  // the page still shows all users, who must not be selected out of sight
  await dialog.getByLabel('Selecionar todos os usuários da página').click();
  await expect(dialog.getByLabel('Selecionar Alice Guimarães')).toBeHidden();
  await dialog.getByLabel('Selecionar Benedito Freire').check();
  await dialog.getByLabel('Busca', { exact: true }).fill('celia');
  const celia = dialog.getByLabel('Selecionar Célia Damasceno');
  await celia.check();
  const link = dialog.getByRole('button', { name: 'Vincular selecionados' });
  // The count covers users chosen under different searches: Alice, Benedito and Célia, although
  // the list now shows the matches for "celia".
  await expect(link).toHaveText('Vincular selecionados (3)');
  // the first user is added to the team, but the response is lost
  backend.interference.loseResponse('POST /usuarios/*/equipes');
  // a colleague has already added the third user to another team
  const [place] = getAccountByEmail(backend.data, 'joao@sabia.example').vinculos[0]?.equipes ?? [];
  // Changed in the data after the dialog has offered Célia for selection, so the conflict comes to
  // light when the link is saved. João must have a team for this, otherwise nothing is added.
  if (place) getAccountByEmail(backend.data, 'celia@sabia.example').vinculos[0]?.equipes.push(place);
  await link.click();
  await expect(dialog.getByText('Este usuário já está vinculado a outro nó.')).toBeVisible();
  await celia.uncheck();
  await link.dblclick();
  // Counts Alice and Benedito. Alice was already linked by the first attempt, whose response was
  // lost, and must be reported as a success and not as a conflict.
  await expect(dialog.getByText('2 usuário(s) vinculado(s) ao nó com sucesso.')).toBeVisible();
  await dialog.getByRole('button', { name: 'Fechar' }).click();

  await dialog.getByRole('button', { name: 'Mover Alice Guimarães' }).click();
  await choose('Equipe de destino', 'Auditoria');
  backend.interference.loseResponse('POST /usuarios/*/equipes/transferir');
  await dialog.getByRole('button', { name: 'Confirmar' }).dblclick();
  // The move is reported as done despite the lost response and the double click, and Alice leaves
  // the list of Inventário.
  await expect(dialog.getByText('Usuário movido para a equipe de destino com sucesso.')).toBeVisible();
  await expect(page.getByRole('row', { name: /alice@/ })).toBeHidden();

  await dialog.getByRole('button', { name: 'Desvincular Benedito Freire' }).click();
  // The repeated deletion finds the link already gone, so the dialog says this instead of
  // reporting a success, and shows the team as empty.
  backend.interference.repeat('DELETE /usuarios/*/equipes/*');
  await dialog.getByRole('button', { name: 'Confirmar' }).click();
  await expect(dialog.getByText('Este usuário não está mais vinculado a este nó.')).toBeVisible();
  await expect(dialog.getByText('Nenhum usuário vinculado a este nó.')).toBeVisible();
  await dialog.getByRole('button', { name: 'Fechar' }).last().click();

  await teamMembersButton(page, 'Auditoria').click();
  const own = page.getByRole('row', { name: /marcia@/ });
  // The administrator can neither move nor unlink her own account; the buttons carry other names
  // and are disabled.
  await expect(own.getByRole('button', { name: /^Mover indisponível/ })).toBeDisabled();
  await expect(own.getByRole('button', { name: /^Desvincular indisponível/ })).toBeDisabled();
  await dialog.getByRole('button', { name: 'Fechar' }).last().click();

  // Possible now because Alice was moved and Benedito was unlinked above.
  await node(page, 'Inventário').getByRole('button', { name: 'Excluir nó' }).click();
  await dialog.getByRole('button', { name: 'Confirmar' }).dblclick();
  await expect(node(page, 'Inventário')).toBeHidden();
});

test('a team can be created at the second try, even if an inactive team has the same name', async ({
  page,
  backend,
}) => {
  const { equipes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const root = [...equipes.values()].find(({ equipe_pai_id }) => equipe_pai_id === null);
  if (!root) throw new Error('The sample tree has no root.');
  // Copies the root's fields, then gives the copy its own id, name and parent. It enters the map
  // before any team the test creates, which fixes the order checked at the end.
  equipes.set('antigo', { ...root, id: 'antigo', nome: 'Inventário', equipe_pai_id: root.id, ativo: false });
  await signIn(page, backend, 'marcia@sabia.example');
  await page.goto('/equipes');
  await node(page, root.nome).getByRole('button', { name: 'Adicionar subnó' }).first().click();
  await page.getByLabel('Nome do nó').fill('Inventário');
  const save = page.getByRole('button', { name: 'Salvar' });
  // Aborts the first request in the browser, so it does not reach the backend and the second try
  // is the first to create anything.
  await page.route('**/api/equipes', (route) => route.abort(), { times: 1 });
  await save.click();
  await expect(page.getByText('Não foi possível comunicar com o servidor.')).toBeVisible();
  await save.click();
  await expect(page.getByRole('dialog')).toBeHidden();
  const namesakes = [...equipes.values()].filter(({ nome }) => nome === 'Inventário');
  // The old team comes first and stays inactive, followed by one new active team. Reviving the old
  // one would give [true], and a duplicate would add a third value.
  expect(namesakes.map(({ ativo }) => ativo)).toEqual([false, true]);
});

test('a node opens although the tooltip of the node above covers its arrow', async ({ page, backend }) => {
  await signIn(page, backend, 'marcia@sabia.example');
  await page.goto('/equipes');
  await page.getByRole('button', { name: 'Expandir nó' }).click();
  const arrow = (name: string) => node(page, name).getByRole('button', { name: 'Expandir nó' });
  // forced, as the arrow of a node without subnodes is disabled
  await arrow('Regional Nordeste').hover({ force: true });
  await expect(page.getByRole('tooltip', { name: 'Expandir nó' })).toBeVisible();
  // The box gives the top left corner of the arrow; 20 pixels right and down lead inside it.
  const { x = 0, y = 0 } = (await arrow('Regional São Paulo').boundingBox()) ?? {};
  // small steps, as a hand moves the mouse: a jump would close the tooltip on the way
  await page.mouse.move(x + 20, y + 20, { steps: 20 });
  // Uses the bare mouse, since click() would first wait until nothing covers the arrow, and the
  // covering tooltip is the point here.
  await page.mouse.down();
  await page.mouse.up();
  await expect(node(page, 'Capital')).toBeVisible();
});

test('the list of parent nodes says after 200 entries how to find the others', async ({ page, backend }) => {
  const { equipes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const region = [...equipes.values()].find(({ nome }) => nome === 'Regional Nordeste');
  if (!region) throw new Error('The sample tree lacks a region.');
  // Adds 250 subnodes to one region, more than the 200 entries that the list shows at once.
  for (let number = 1; number <= 250; number++) {
    const id = `filial-${number}`;
    equipes.set(id, { ...region, id, nome: `Filial ${number}`, equipe_pai_id: region.id });
  }
  await signIn(page, backend, 'marcia@sabia.example');
  await page.goto('/equipes');
  await page.getByRole('button', { name: 'Expandir nó' }).click();
  await node(page, 'Regional Sul').getByRole('button', { name: 'Editar nó' }).click();
  const parent = page.getByRole('combobox', { name: 'Nó pai' });
  const hint = page.getByRole('option', { name: 'Digite para encontrar outras opções.' });
  await parent.click();
  // 200 teams and the hint.
  await expect(page.getByRole('option')).toHaveCount(201);
  // End leads to the last option, the hint. Enter must not choose it, so the field keeps
  // Operações.
  await parent.press('End');
  await parent.press('Enter');
  await expect(hint).toBeDisabled();
  await expect(parent).toHaveValue('Operações');
  await parent.fill('Filial 249');
  await expect(hint).toBeHidden();
  await page.getByRole('option', { name: 'Filial 249' }).click();
  // Anchored at the end only, so the field may show other text before the name.
  await expect(parent).toHaveValue(/Filial 249$/);
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  expect([...equipes.values()].find(({ nome }) => nome === 'Regional Sul')?.equipe_pai_id).toBe('filial-249');
});
