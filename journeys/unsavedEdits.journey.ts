import { expect, signIn, test } from './harness';

test('a step back in the browser asks about unsaved edits, and so does a reload', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.getByRole('link', { name: 'Formatos' }).click();
  await page.getByRole('button', { name: 'Criar Formato' }).click();
  const name = page.getByLabel('Nome — Formato');
  await name.fill('Quiosque');

  const question = page.getByRole('dialog', { name: 'Descartar alterações?' });
  await page.goBack();
  await expect(question.getByRole('button', { name: 'Continuar editando' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(question).toBeHidden();
  await expect(name).toHaveValue('Quiosque');
  await expect(page).toHaveURL('/classificacoes');

  page.once('dialog', (browserQuestion) => browserQuestion.dismiss());
  await page.evaluate(() => window.location.reload());
  await expect(name).toHaveValue('Quiosque');

  await page.goBack();
  await question.getByRole('button', { name: 'Descartar' }).click();
  await expect(page).toHaveURL('/dashboard');
});
