/*
 * Takes an item category through its whole life on the page, with a late list, a lost answer and a
 * refused deletion on the way, and checks what a user with read permission sees instead. Both
 * tests prepare the backend before the step that depends on it.
 */
import { expect, setSoniasPermissions, signIn, test } from './harness';

test('a planner can create, find, deactivate and reactivate an item category', async ({ page, backend }) => {
  await signIn(page, backend, 'thiago@sabia.example');
  // a category that is created before the list has loaded must appear in it
  const early = backend.interference.holdResponse('GET /itens/categorias');
  await page.goto('/categorias');
  await early.arrived;
  await page.getByRole('button', { name: 'Novo' }).click();
  await page.getByRole('button', { name: 'Salvar' }).click();
  const name = page.getByRole('textbox', { name: 'Nome' });
  await expect(page.getByRole('dialog', { name: 'Nova Categoria de Itens' })).toContainText('Obrigatório');
  await expect(name).toBeFocused();
  // phone keyboards add a space after a word
  await name.fill('Refrigeração ');
  // The user sees an error although the server may have stored the category, so the second Enter
  // can repeat a creation that has already happened.
  backend.interference.loseResponse('POST /itens/categorias');
  await name.press('Enter');
  await expect(page.getByText('Não foi possível comunicar com o servidor.')).toBeVisible();
  await name.press('Enter');
  await expect(page.getByRole('dialog')).toBeHidden();
  early.release();

  await page.getByLabel('Buscar em categorias de itens').fill('refrig');
  const row = page.getByRole('row', { name: /Refrigeração/ });
  // The header and one match make two rows. A third would mean that the repeated request had
  // created a duplicate.
  await expect(page.getByRole('row')).toHaveCount(2);
  await expect(row).toContainText('Ativo');

  await row.getByRole('button', { name: 'Excluir' }).click();
  // Refuses the first confirmation. The dialog must stay open, so that the same button can be
  // pressed again.
  backend.interference.refuse('DELETE /itens/categorias/*', 409, 'CONFLICT');
  await page.getByRole('button', { name: 'Confirmar' }).click();
  await expect(page.getByText('Não foi possível concluir a operação.')).toBeVisible();
  await page.getByRole('button', { name: 'Confirmar' }).click();
  // "Excluir" keeps the row and makes it inactive. The text check is case-sensitive, so "Inativo"
  // does not pass for "Ativo" below.
  await expect(row).toContainText('Inativo');

  await row.getByRole('button', { name: 'Editar' }).click();
  await page.getByLabel('Ativo').check();
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(row).toContainText('Ativo');
});

test('the list of item categories has no edit buttons for a user who may only read forms', async ({
  page,
  backend,
}) => {
  setSoniasPermissions(backend, 'FORMULARIOS_VISUALIZAR');
  await signIn(page, backend, 'sonia@sabia.example');
  await page.goto('/categorias');
  // Finding the dash in the last cell also proves that the list has loaded, so the hidden "Novo"
  // button below is not just late.
  await expect(
    page
      .getByRole('row', { name: /Limpeza/ })
      .getByRole('cell')
      .last(),
  ).toHaveText('—');
  await expect(page.getByRole('button', { name: 'Novo' })).toBeHidden();
});
