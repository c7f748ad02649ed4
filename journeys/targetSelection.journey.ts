/*
 * Exercises the dialog in which a target is chosen for a new execution, with mouse, keyboard and a
 * phone-sized window. Each test reaches it through the same helper, which signs in and picks a
 * checklist first. The tests on the city filter change the backend's targets before that, so that
 * the page loads the altered cities. Others hold back search results or leave a field incomplete
 * to see which target, if any, ends up selected.
 */
import type { Locator, Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { expect, signIn, test } from './harness';

const PHONE = { width: 390, height: 800 };

async function openTargetSelection(page: Page, backend: Backend) {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto('/execucoes/nova/individual');
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.getByRole('option', { name: 'Abertura de loja' }).click();
  await page.getByRole('button', { name: 'Selecionar Loja' }).click();
  // The locator stays usable when the dialog is closed and opened again, as it looks for the
  // dialog at each use.
  return page.getByRole('dialog', { name: 'Selecionar Loja' });
}

test('a second click on the selected target deselects it, unless it belongs to a double click', async ({
  page,
  backend,
}) => {
  const dialog = await openTargetSelection(page, backend);
  const choice = dialog.getByRole('radio', { name: 'LJ-0011' });

  // Needs an unselected target and leaves it unselected. Two calls of `click` count as separate
  // single clicks, however fast they follow each other, whereas `dblclick` marks its second click
  // as part of a double click.
  async function pressTwice(place: Locator) {
    await place.click();
    await expect(choice).toBeChecked();
    await place.click();
    await expect(choice).not.toBeChecked();
  }
  await choice.dblclick();
  await expect(choice).toBeChecked();
  await choice.click();
  await expect(choice).not.toBeChecked();
  // beside the text, as the row ignores a click that selects a word
  const code = dialog.getByRole('cell', { name: 'LJ-0011', exact: true });
  await code.dblclick({ position: { x: 110, y: 20 } });
  await expect(choice).toBeChecked();
  await choice.click();
  await pressTwice(dialog.getByText('Atacado Sabiá Bauru 11', { exact: true }));
  const edge = dialog.getByRole('separator', { name: 'Largura de Nome' });
  const { x = 0, y = 0 } = (await edge.boundingBox()) ?? {};
  // Presses 4 pixels inside the handle, then drags it 600 pixels to the left. The click that ends
  // a drag must not be mistaken for one on a row.
  await page.mouse.move(x + 4, y + 4);
  await page.mouse.down();
  await page.mouse.move(x - 600, y + 4);
  await page.mouse.up();
  await expect(edge).toHaveAttribute('aria-valuenow', '180');

  await page.setViewportSize(PHONE);
  await pressTwice(choice);
  // In the narrow layout code and name share one text, so the code is followed by a dash.
  await pressTwice(dialog.getByText('LJ-0011 - '));

  // the phone's status bar covers the top of full-screen dialogs
  const device = await page.context().newCDPSession(page);
  // Sets the inset through the DevTools protocol, which Playwright offers in Chromium only.
  await device.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 40 } });
  const wayOut = dialog.getByRole('button', { name: 'Fechar' });
  await expect.poll(async () => (await wayOut.boundingBox())?.y).toBeGreaterThanOrEqual(40);
});

test('a press on a row before the results of the typed code have loaded selects no target', async ({
  page,
  backend,
}) => {
  const dialog = await openTargetSelection(page, backend);
  const confirm = dialog.getByRole('button', { name: 'Confirmar seleção' });
  await dialog.getByRole('radio', { name: 'LJ-0011' }).check();
  const results = backend.interference.holdResponse('GET /execucoes/criacao-manual/alvos-disponiveis');
  await dialog.getByLabel('Busca geral').fill('LJ-0079');
  // This row belongs to the results before the search, which stay on display until the new ones
  // arrive. Neither it nor LJ-0011, selected earlier, may be confirmed now.
  await dialog.getByRole('radio', { name: 'LJ-0125' }).press('Space');
  await expect(confirm).toBeDisabled();
  results.release();
  await expect(dialog.getByRole('radio')).toHaveCount(1);
  await dialog.getByRole('radio', { name: 'LJ-0079' }).check();
  await confirm.click();
  await expect(page.getByText('LJ-0079 - ')).toBeVisible();
});

test('the press on “Selecionar Loja” that leaves an incomplete time opens the list of targets', async ({
  page,
  backend,
}) => {
  const dialog = await openTargetSelection(page, backend);
  await dialog.getByRole('button', { name: 'Fechar' }).click();
  await page.getByRole('textbox', { name: 'Hora' }).press('1');
  // The press also takes the focus from the time field, which brings up the message about the
  // invalid time. The click must still take effect.
  await page.getByRole('button', { name: 'Selecionar Loja' }).click();
  await expect(dialog).toBeVisible();
  await expect(page.getByText('Informe uma Hora válida.')).toBeVisible();
});

/** Gives each target a city of its own, and opens the list of cities. Returns the dialog behind it. */
async function openFilterOfManyCities(page: Page, backend: Backend) {
  let count = 0;
  for (const target of getPortalByName(backend.data, 'Mercados Sabiá').alvos.values()) {
    count += 1;
    // Numbered from 1, so each city belongs to exactly one target, and choosing one city leaves
    // one row.
    target.cidade = `São José do Rio das Pedras ${count}`;
  }
  const dialog = await openTargetSelection(page, backend);
  await dialog.getByRole('button', { name: 'Filtros' }).click();
  await page.getByRole('combobox', { name: 'Cidade' }).click();
  return dialog;
}

test('a filter with more than 200 cities shows the first ones, and finds the others by search', async ({
  page,
  backend,
}) => {
  const dialog = await openFilterOfManyCities(page, backend);
  await expect(page.getByRole('option', { name: /^Pesquise para ver mais \d+$/ })).toBeDisabled();
  // 200 cities and the disabled entry that tells how many more there are.
  await expect(page.getByRole('option')).toHaveCount(201);
  // Matches 31 as well as 310 to 319, so the city still has to be picked from several. The sample
  // needs at least 315 targets for this.
  await page.getByRole('textbox', { name: 'Pesquisar Cidade' }).fill('pedras 31');
  await page.getByRole('option', { name: 'São José do Rio das Pedras 315' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Fechar filtros' }).click();
  await expect(dialog.getByRole('radio')).toHaveCount(1);
});

test('selecting every city in the filter shows all targets, even if a request cannot list so many cities', async ({
  page,
  backend,
}) => {
  const dialog = await openFilterOfManyCities(page, backend);
  // Marks the cities beyond the first 200, too, although they aren't listed.
  await page.getByRole('button', { name: 'Marcar todos', exact: true }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Fechar filtros' }).click();
  await expect(dialog.getByRole('radio').first()).toBeVisible();
  // Checked after a row has appeared, as the message would also be absent while the targets are
  // still loading.
  await expect(dialog.getByText('São opções demais')).toBeHidden();
});
