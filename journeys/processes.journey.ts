/*
 * Exercises the process view, a dialog opened from a form's builder that draws the stages of a
 * process as a diagram. `openProcess` takes each test there and returns the dialog with a lookup
 * for stages by name. From then on the tests work on the page alone, by mouse, wheel and keyboard,
 * and check what is selected, focused and within the viewport. The backend's data is only read, to
 * find the form.
 */
import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { expect, signIn, test } from './harness';

const PORTAL = 'Ipê Manutenção Predial';

/**
 * Looks up the form's id by its code in the backend's data, as the address needs the id. Set the
 * viewport before calling this if the view should open at another size. An unknown code shows up
 * only later, when the button can't be found.
 */
async function openProcess(page: Page, backend: Backend, formCode: string) {
  await signIn(page, backend, 'fernanda@sabia.example', PORTAL);
  const forms = getPortalByName(backend.data, PORTAL).formularios.values();
  const form = [...forms].find(({ codigo }) => codigo === formCode);
  await page.goto(`/formularios/${form?.id}/builder`);
  // if the chunk of the view can't be loaded, the form stays open and the button can be pressed again
  await page.route('**/assets/ProcessFlowVisualizer-*.js', (route) => route.abort(), { times: 1 });
  await page.getByRole('button', { name: 'Visualizar fluxo' }).click();
  await expect(page.getByText('Não foi possível carregar esta parte do Tovalin')).toBeVisible();
  // The route aborts one request and then no longer applies, so the second press loads the view.
  await page.getByRole('button', { name: 'Visualizar fluxo' }).click();
  const dialog = page.getByRole('dialog');
  // Match the whole name, as a stage's name can also be part of a longer button name.
  const stage = (name: string) => dialog.getByRole('button', { name, exact: true });
  return { dialog, stage };
}

test('the process view shows all forty stages of a process, and lets the user rearrange them', async ({
  page,
  backend,
}) => {
  const { dialog, stage } = await openProcess(page, backend, 'OBRA-PLANO');
  const details = dialog.getByRole('region', { name: 'Detalhes da etapa' });
  await expect(details).toContainText('Plano da obra');
  await page.keyboard.press('Escape');
  await expect(details).toBeHidden();
  const stages = dialog.locator('[data-node-id]');
  await expect(stages).toHaveCount(40);
  // The first stage and Garantia are both in view, so the diagram opens zoomed out far enough to
  // show them together.
  await expect(stages.first()).toBeInViewport({ ratio: 0.99 });
  await expect(stage('Garantia')).toBeInViewport({ ratio: 0.99 });

  // the wheel zooms in at the pointer
  await stage('Serviço: Elétrica').hover();
  for (let turn = 0; turn < 10; turn += 1) await page.mouse.wheel(0, -100);
  await expect(dialog.getByText('Criar vistoria').first()).toBeVisible();
  await expect(stage('Serviço: Elétrica')).toBeInViewport({ ratio: 0.99 });

  // The pointer is still on the stage, so this picks it up. Moving in steps produces a drag, which
  // must not open the details as a click would.
  await page.mouse.down();
  await page.mouse.move(500, 560, { steps: 5 });
  await page.mouse.up();
  await expect(details).toBeHidden();
  const restore = dialog.getByRole('button', { name: 'Restaurar organização (1)' });
  await expect(restore).toBeVisible();

  await dialog.getByRole('button', { name: /inconsistências detectadas/ }).click();
  const issues = dialog.getByRole('region', { name: 'Inconsistências e alertas' });
  const loop = issues.getByRole('listitem').filter({ hasText: 'Motivo: Ciclo' });
  // Locating the loop swaps the list of issues for the details of the connection and brings its
  // label fully into view.
  await loop.getByRole('button', { name: 'Localizar' }).click();
  await expect(issues).toBeHidden();
  await expect(dialog.getByRole('region', { name: 'Detalhes da conexão' })).toContainText(
    'Ciclo progressivo não autorizado',
  );
  await expect(dialog.getByRole('button', { name: /^\S+ Ciclo não autorizado/ })).toBeInViewport({
    ratio: 1,
  });

  // the first Escape clears the selection, the second closes the dialog, which keeps the arrangement
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect(dialog).toBeHidden();
  await page.getByRole('button', { name: 'Visualizar fluxo' }).click();
  // This locator includes the count (1), so finding the button again shows that the moved stage
  // was kept while the dialog was closed.
  await restore.press('Enter');
  await expect(dialog.getByRole('button', { name: 'Restaurar organização' })).toBeDisabled();
});

test('a keyboard user can open the details of a process stage and return to it', async ({
  page,
  backend,
}) => {
  const { dialog, stage } = await openProcess(page, backend, 'OBRA-LAUDO');
  await stage('Plano da obra').focus();
  await page.keyboard.press('Tab');
  // Several stages can share this name, so the same one, the last, is checked before and after the
  // details were open.
  await expect(stage('Laudo: Fachada').last()).toBeFocused();
  await page.keyboard.press('Enter');
  const details = dialog.getByRole('region', { name: 'Detalhes da etapa' });
  await expect(details).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(stage('Laudo: Fachada').last()).toBeFocused();
});

test('on a phone, closing the details of a process stage shows that stage in the process view', async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 390, height: 800 });
  const { dialog, stage } = await openProcess(page, backend, 'OBRA-PLANO');
  await dialog.getByRole('button', { name: /inconsistências detectadas/ }).press('Enter');
  await dialog.getByRole('button', { name: 'Localizar no fluxograma' }).first().click();
  const details = dialog.getByRole('region', { name: 'Detalhes da etapa' });
  await expect(details).toContainText('Plano da obra');
  // The panel takes up more than 600 of the 800 pixels, so it covers most of the diagram. Without
  // a box the value is undefined and the check fails.
  expect((await details.boundingBox())?.height).toBeGreaterThan(600);
  await details.getByRole('button', { name: 'Fechar painel' }).click();
  await expect(stage('Plano da obra')).toBeInViewport({ ratio: 0.99 });
  // On the wide screen Garantia is in view from the start. Here the view has to stay with the
  // selected stage instead of showing the whole process.
  await expect(stage('Garantia')).not.toBeInViewport();
});

test('the process view asks which process to show if the form belongs to two', async ({ page, backend }) => {
  const { dialog, stage } = await openProcess(page, backend, 'OBRA-SERVICO');
  // There is one such button for each process: the last opens "Serviço avulso", the first the
  // process with forty stages.
  const choose = dialog.getByRole('button', { name: 'Visualizar processo' });
  await choose.last().click();
  await expect(dialog.getByRole('heading', { name: 'Processo: Serviço avulso' })).toBeVisible();
  const details = dialog.getByRole('region', { name: 'Detalhes da etapa' });
  await stage('Conferência').click();
  await expect(details).toContainText('Retorna para');
  await dialog.getByRole('button', { name: 'Trocar processo (2)' }).click();
  await expect(details).toBeHidden();
  // the selection is cleared, even if the same process is chosen again
  await choose.last().click();
  // The details are back at the form's own stage, not at Conferência, which was selected before.
  await expect(details).toContainText('Serviço');
  await expect(details).toContainText('Início do processo');
  await dialog.getByRole('button', { name: 'Trocar processo (2)' }).click();
  await choose.first().click();
  await expect(dialog.locator('[data-node-id]')).toHaveCount(40);
  await expect(details).toBeHidden();

  // a lost connection leaves the process on the screen
  await page.context().setOffline(true);
  await dialog.getByRole('button', { name: 'Atualizar dados' }).click();
  await expect(dialog.getByText('Não foi possível comunicar com o servidor')).toBeVisible();
  await expect(dialog.locator('[data-node-id]')).toHaveCount(40);
});
