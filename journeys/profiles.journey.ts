/*
 * Checks how the page for permission profiles follows changes to the permissions of the person
 * using it. One user deactivates a profile, creates another, adjusts its permissions and links a
 * colleague to it. The colleague then signs in and takes away the edit permission that this
 * profile gave her. The steps build on each other, so their order can't be changed.
 */
import { expect, signIn, signOut, test } from './harness';

const row = /Gestão de loja/;

test('a user who removes their own permission to edit profiles loses the edit buttons at once', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.getByRole('link', { name: 'Perfis' }).click();
  await page.getByRole('row', { name: 'Planejamento' }).getByRole('button', { name: 'Editar' }).click();
  await page.getByRole('button', { name: 'Inativar perfil' }).click();
  await page.getByRole('button', { name: 'Confirmar' }).click();
  await expect(page.getByText('Perfil “Planejamento” inativado.')).toBeVisible();
  // the deactivated profile's row is gone, so the focus moves to the next one
  await expect(page.getByRole('row', { name: 'Supervisão' })).toBeFocused();

  await page.getByRole('button', { name: 'Novo perfil' }).click();
  await page.getByRole('textbox', { name: 'Nome' }).fill('Gestão de loja');
  await page.getByRole('button', { name: 'Expandir todos' }).click();
  const edits = page.getByLabel('Editar perfis e permissões');
  // Editing requires viewing, so the first attempt to save fails and the message must be scrolled
  // into view. Once viewing is checked too, saving works, and the profile starts with 2 of 5
  // permissions.
  await edits.check();
  await page.getByRole('button', { name: 'Salvar' }).dblclick();
  await expect(page.getByText('exige visualizar perfis operacionais')).toBeInViewport();
  await page.getByLabel('Visualizar perfis operacionais').check();
  await expect(page.getByText('Não foi possível salvar o perfil')).toBeHidden();
  await page.getByRole('button', { name: 'Salvar' }).dblclick();

  // the dialog shows the saved permissions, even if the list can't be loaded again
  const permissions = page.getByRole('row', { name: row }).getByRole('button', { name: 'permissões' });
  const creates = page.getByLabel('Criar perfis operacionais');
  await permissions.click();
  await page.getByRole('button', { name: /^Perfis · 2 de 5/ }).click();
  await creates.check();
  // Holds the response so that the refusal of the list is in place before the page learns that
  // saving succeeded. The dialog must then count 3 of 5 from the saved change, not from a new
  // list.
  const granted = backend.interference.holdResponse('PUT /perfis/*/permissoes');
  await page.getByRole('button', { name: 'Salvar permissões' }).click();
  await granted.arrived;
  backend.interference.refuse('GET /perfis', 403, 'FORBIDDEN');
  granted.release();
  await permissions.click();
  await page.getByRole('button', { name: /^Perfis · 3 de 5/ }).click();
  // Takes the third permission away again, which is why the second user finds 2 of 5 below.
  await creates.uncheck();
  await page.getByRole('button', { name: 'Salvar permissões' }).click();

  await page.getByRole('row', { name: row }).getByRole('button', { name: 'Gerenciar usuários' }).click();
  await page.getByRole('button', { name: 'Vincular usuários' }).click();
  await page.getByLabel(/^Buscar candidatos/).fill('sonia');
  await page.getByLabel('Selecionar Sônia Marques').check();
  await page.getByRole('button', { name: 'Vincular selecionados (1)' }).dblclick();
  // the list of the profile's users includes her now
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByRole('row', { name: /sonia@/ })).toBeVisible();
  // The double click must link the user only once.
  expect(backend.log.matching('POST /perfis/*/usuarios/vincular-lote')).toHaveLength(1);
  await signOut(page);

  await signIn(page, backend, 'sonia@sabia.example');
  await page.getByRole('link', { name: 'Perfis' }).click();
  await permissions.click();
  await page.getByRole('button', { name: /^Perfis · 2 de 5/ }).click();
  // She keeps the permission to view. The row therefore stays, while the button for changing
  // permissions disappears without a reload.
  await edits.uncheck();
  await page.getByRole('button', { name: 'Salvar permissões' }).click();
  await expect(page.getByRole('row', { name: row })).toBeVisible();
  await expect(permissions).toBeHidden();
});
