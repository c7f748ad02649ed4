/*
 * Opens the dialog for a new category and checks how it reports errors, what it does during a save
 * and when it closes. `openNewCategory` needs a signed-in user and returns the dialog's main
 * elements.
 */
import type { Page } from '@playwright/test';
import { expect, signIn, test } from './harness';

async function openNewCategory(page: Page) {
  await page.goto('/categorias');
  await page.getByRole('button', { name: 'Novo' }).click();
  const dialog = page.getByRole('dialog');
  return { dialog, name: dialog.getByLabel('Nome'), save: dialog.getByRole('button', { name: 'Salvar' }) };
}

test('a missing name is reported at its field, and a failed save in a message of the dialog', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  const { dialog, name, save } = await openNewCategory(page);
  await expect(name).toBeFocused();
  // A name of nothing but spaces counts as missing.
  await name.fill('   ');
  await save.click();
  await expect(name).toHaveAccessibleDescription('Preencha este campo.');
  await expect(name).toBeFocused();
  await expect(dialog.getByRole('alert')).toBeHidden();

  // a captive portal (hotel Wi-Fi) responds instead of the server
  await page.route('**/api/itens/categorias', (route) => route.fulfill({ body: '<p>Wi-Fi</p>' }));
  await name.fill('Refrigeração');
  await expect(name).toHaveAccessibleDescription('');
  await save.click();
  await expect(dialog.getByRole('alert')).toContainText('Não foi possível comunicar com o servidor.');
  await page.unrouteAll();

  backend.interference.refuse('POST /itens/categorias', 409, 'CONFLICT');
  await save.click();
  await expect(dialog.getByRole('alert')).toBeVisible();
  const held = backend.interference.holdResponse('POST /itens/categorias');
  await save.click();
  await held.arrived;
  // The old message has to go once a new attempt is running, and Escape must not close the dialog
  // before its result is known.
  await expect(dialog.getByRole('alert')).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(dialog).toBeVisible();
  held.release();
  await expect(dialog).toBeHidden();
  await expect(page.getByRole('row', { name: /Refrigeração/ })).toBeVisible();
});

test('a dialog closes without asking about unsaved edits if the typed text was deleted again', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  const { dialog, name } = await openNewCategory(page);
  await name.fill('Frios');
  // Back at its initial value, the field counts as unedited even though something was typed.
  await name.fill('');
  await dialog.getByRole('button', { name: 'Cancelar' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
});
