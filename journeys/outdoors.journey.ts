/*
 * Runs an accessibility check on pages at phone width and expects an empty list of faults. One
 * test walks through the menu's links and some further pages, the other checks a dialog while it
 * shows a validation error.
 */
import { listAccessibilityFaults } from './accessibilityFaults';
import { expect, signIn, test } from './harness';

test.use({ viewport: { width: 390, height: 800 } });

test('every page of the menu has enough contrast and large enough buttons for use outdoors', async ({
  page,
  backend,
}) => {
  test.slow();
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.getByRole('button', { name: 'Abrir menu lateral' }).click();
  const places = page.getByRole('navigation', { name: 'Menu principal' }).getByRole('link');
  await expect(places.first()).toBeVisible();
  expect(await listAccessibilityFaults(page)).toEqual([]);

  // The addresses are read up front, because the loop leaves the page on which the menu is open.
  const menu = await places.evaluateAll((links) => links.map((link) => link.getAttribute('href') ?? ''));
  for (const place of [...menu, '/minha-rotina', '/alvos', '/execucoes/revisoes', '/meu-perfil/sessoes']) {
    await page.goto(place);
    await expect(page.getByRole('heading', { level: 1 })).toBeVisible();
    await page.waitForLoadState('networkidle');
    // A soft expectation lets the loop go on after a failure, so one run reports the faults of all
    // pages, each labelled with its address.
    expect.soft(await listAccessibilityFaults(page), place).toEqual([]);
  }
});

test('a dialog with an error message has enough contrast and large enough buttons', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto('/categorias');
  await page.getByRole('button', { name: 'Novo' }).click();
  // Saving the empty form is what brings up the error message.
  await page.getByRole('button', { name: 'Salvar' }).click();
  await expect(page.getByText('Obrigatório')).toBeVisible();
  expect(await listAccessibilityFaults(page)).toEqual([]);
});
