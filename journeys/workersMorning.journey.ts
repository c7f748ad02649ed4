import { expect, signIn, test } from './harness';

test('the day’s list is there, and stays right when the line goes and an execution has been begun', async ({
  phone,
  backend,
}) => {
  await phone.open('/login');
  await signIn(phone.page, backend, 'joao@sabia.example');
  const { page } = phone;
  const pending = page.getByTestId('routine-chip-PENDENTE');
  const underWay = page.getByTestId('routine-chip-EM_ANDAMENTO');
  await expect(pending).toHaveText('Pendentes 23');
  await expect(underWay).toHaveText('Em andamento 3');

  await page.getByTestId('routine-mobile-search').getByRole('searchbox').fill('361');
  const chosen = page.getByRole('button', { name: 'Iniciar preenchimento — Chamado #000361' });
  // the download of the day makes it ready for the road
  await expect(chosen).toBeVisible({ timeout: 30_000 });
  await phone.flightMode(true);
  await expect(pending).toHaveText('Pendentes 1');
  await chosen.click();
  await expect(page).toHaveURL(/\/executar/);
  await phone.back();
  await expect(chosen).toBeVisible();

  // what is not on the phone says so, and the list stays where it is
  await page.getByRole('button', { name: /Chamado #000258/ }).click();
  await expect(page.getByRole('alert')).toContainText('conexão');

  await underWay.click();
  await expect(page).toHaveURL(/status=EM_ANDAMENTO/);
  await phone.killAndReopen(new URL(page.url()).pathname + new URL(page.url()).search);
  await expect(phone.page.getByTestId('routine-chip-EM_ANDAMENTO')).toHaveAttribute('aria-pressed', 'true');
  await expect(phone.page.getByRole('button', { name: /^Continuar preenchimento — Chamado/ })).toHaveCount(3);
});
