import { portalNamed } from '../standins/backend/data/backendData';
import { expect, signIn, test } from './harness';

test('whoever loses rights keeps what they are writing; then menu and page follow', async ({
  page,
  backend,
}) => {
  const { perfis, formularios } = portalNamed(backend.data, 'Mercados Sabiá');
  const profile = [...perfis.values()].find(({ nome }) => nome === 'Planejamento');
  const form = [...formularios.values()].find(({ codigo }) => codigo === 'PADRAO-LOJA');
  if (!profile || !form) throw new Error('The sample has them.');
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto(`/formularios/${form.id}/builder`);
  await page.getByRole('heading', { name: 'Hortifrúti' }).click();
  const name = page.getByLabel('Nome', { exact: true });
  await name.fill('Frutas e verduras');

  profile.permissoes = ['DASHBOARD_VISUALIZAR'];
  backend.log.clear();
  await name.press('Enter');
  await expect.poll(() => backend.log.matching('GET /auth/me')).toMatchObject([{ status: 200 }]);
  await expect(page.getByRole('button', { name: 'Salvar seção' })).toBeEnabled();
  await expect(name).toHaveValue('Frutas e verduras');

  const forms = page.getByRole('link', { name: 'Checklists' });
  await forms.click();
  await page.getByRole('button', { name: 'Descartar' }).click();
  await expect(page).toHaveURL(/\/meu-perfil/);
  await expect(forms).toBeHidden();

  const dashboard = page.getByRole('link', { name: 'Dashboard' });
  profile.permissoes = [];
  await dashboard.click();
  await expect(dashboard).toBeHidden();
  await expect(page).toHaveURL(/\/meu-perfil/);
});
