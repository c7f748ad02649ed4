/*
 * Takes a worker's phone through a required app update, from the notice in the routine to the
 * system's installer. The update is released after sign-in; the test then opens one execution in
 * progress and tries to begin a pending one. The second half follows a single dialog through a
 * damaged download, a missing permission and the final confirmation, so its steps depend on one
 * another's order.
 */
import { expect, signIn, test } from './harness';

test('a required app update blocks new executions only, and a damaged download can be retried', async ({
  phone,
  backend,
}) => {
  // the update starts only once the work package has been downloaded
  test.slow();
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await page.evaluate(() => window.phone.updates.release('1.0.191'));
  await phone.open('/minha-rotina?status=EM_ANDAMENTO');
  await expect(page.getByText('Atualização obrigatória')).toBeVisible();
  // An execution that is already in progress must still open, although the update is required.
  await page
    .getByRole('button', { name: /^Continuar preenchimento/ })
    .first()
    .click();
  await expect(page).toHaveURL(/executar/);
  await phone.pressBack();
  await page.getByTestId('routine-chip-PENDENTE').click();
  await page
    .getByRole('button', { name: /^Iniciar preenchimento/ })
    .first()
    .click();
  await expect(page.getByRole('dialog', { name: 'Atualização necessária' })).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'Atualizar aplicativo' }).click();
  const dialog = page.getByRole('dialog', { name: 'Atualizar Tovalin' });
  await expect(dialog).toContainText('Nova versão disponível: 1.0.191');

  // Damages one download only, so the retry below receives an intact file.
  await page.evaluate(() => window.phone.updates.damageNext());
  await dialog.getByRole('button', { name: 'Atualizar agora' }).click();
  await expect(dialog).toContainText(/Baixando nova versão — \d+%/, { timeout: 90_000 });
  await expect(dialog.getByRole('alert')).toContainText('Não foi possível baixar e validar o aplicativo.');
  await dialog.getByRole('button', { name: 'Tentar novamente' }).click();
  // The intact file gets as far as the installation, which first needs the user's permission. The
  // next click tries again and reaches the installer.
  await expect(dialog.getByRole('alert')).toContainText('Autorize a atualização do aplicativo');
  await dialog.getByRole('button', { name: 'Atualizar agora' }).click();
  await expect(dialog.getByRole('alert')).toContainText('Confirme a atualização do aplicativo no instalador');
  const installs = await page.evaluate(() =>
    window.phone.calls().filter(({ operation }) => operation === 'install'),
  );
  // One call ended with the request for permission, the other with the request to confirm. A
  // further call would mean that the damaged file had been passed on, too, or that an attempt was
  // repeated.
  expect(installs).toHaveLength(2);
});
