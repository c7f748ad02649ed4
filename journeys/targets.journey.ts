import { readFile } from 'node:fs/promises';
import type { Locator, Page, Route } from '@playwright/test';
import readSheets from 'read-excel-file/node';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { changePortal, expect, setSoniasPermissions, signIn, test } from './harness';

const grid = (page: Page) => page.getByRole('table', { name: 'Lojas' });
const columnHeaders = (page: Page) => grid(page).getByRole('columnheader');
/** Returns the code cells of the rendered rows. */
const codes = (page: Page) => grid(page).getByRole('cell', { name: /^LJ/ });
/**
 * The exact match keeps page 2 apart from page 20, whose longer name contains the same text.
 */
const pageButton = (page: Page, number: number) =>
  page.getByRole('button', { name: `Ir para a página ${number}`, exact: true });

async function openTargets(page: Page, backend: Backend, email = 'beatriz@sabia.example') {
  await signIn(page, backend, email);
  await page.goto('/alvos');
}

/**
 * The array is new, but its elements are the backend's own objects: setting ativo on one of them
 * changes what the backend serves. The order is that of insertion into the map, not that of the
 * codes.
 */
const listActiveTargets = (backend: Backend) =>
  [...getPortalByName(backend.data, 'Mercados Sabiá').alvos.values()].filter((target) => target.ativo);

/**
 * Presses at the centre of the edge, moves sideways by the distance in pixels, and releases. A
 * negative distance drags to the left.
 */
async function dragBy(page: Page, edge: Locator, distance: number) {
  // waits until nothing covers the edge, such as a menu that is fading out
  await edge.hover();
  // Measured after the hover, which may scroll the edge into view and so change its position in
  // the window. The result is null if the edge is not visible.
  const box = await edge.boundingBox();
  if (!box) throw new Error('There is no edge to drag.');
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  // Takes no position: the button goes down where the hover left the pointer, at the centre of the
  // edge.
  await page.mouse.down();
  await page.mouse.move(x + distance, y, { steps: 5 });
  await page.mouse.up();
}

test('the list of targets ignores a late response to an earlier search', async ({ page, backend }) => {
  await openTargets(page, backend);
  await columnHeaders(page).getByText('Código').click();
  const codeHeader = page.getByRole('columnheader', { name: 'Código', exact: true });
  await expect(codeHeader).toHaveAttribute('aria-sort', 'ascending');
  const [first = ''] = listActiveTargets(backend)
    .map((target) => target.codigo_externo ?? '')
    .sort();
  await expect(codes(page).first()).toHaveText(first);

  // Holds back the response for page 3. Waiting for its arrival makes sure that this request came
  // before the search, which is the order under test.
  const late = backend.interference.holdResponse('GET /alvos');
  await pageButton(page, 3).click();
  await late.arrived;
  // The old rows stay in view while page 3 is pending.
  await expect(grid(page)).toContainText(first);
  const { nome, codigo_externo } = listActiveTargets(backend)[7] ?? {};
  await page.getByLabel('Busca geral').fill(codigo_externo ?? '');
  await expect(codes(page)).toHaveText([codigo_externo ?? '']);
  late.release();
  // After the release the row found by the search must still be the only one; page 3 would bring
  // other rows.
  await expect(grid(page)).toContainText(nome ?? '');
  await expect(codes(page)).toHaveCount(1);

  // Escape empties the search, and the list is back on its first page in the order chosen before.
  await page.getByLabel('Busca geral').press('Escape');
  await expect(codes(page).first()).toHaveText(first);
  await expect(pageButton(page, 2)).toBeEnabled();
});

test('a search text pasted with a non-breaking space is sent with a plain one', async ({ page, backend }) => {
  await openTargets(page, backend);
  // Starts listening before the text is filled in, and is awaited afterwards. An await here would
  // block the step that causes the request.
  const search = page.waitForRequest(/alvos\?busca=/);
  await page.getByLabel('Busca geral').fill('Sabiá\u00a0Bauru');
  // searchParams decodes the value, so the check concerns the character itself and not the way it
  // is escaped in the URL.
  expect(new URL((await search).url()).searchParams.get('busca')).toBe('Sabiá Bauru');
});

test('copying the list of targets copies all rows of its page in order, also those out of view', async ({
  page,
  backend,
}) => {
  const sorted = listActiveTargets(backend)
    .map((target) => target.codigo_externo ?? '')
    .sort();
  await openTargets(page, backend);
  await columnHeaders(page).getByText('Código').click();
  await expect(codes(page).first()).toHaveText(sorted[0] ?? '');
  await page.keyboard.press('Control+A');
  const copied = await page.evaluate(() => String(getSelection()));
  // A page has 25 rows. Matching the codes in the selected text gives them in document order, so a
  // row that is missing, doubled or misplaced fails the comparison.
  expect(copied.match(/LJ-\d+/g)).toEqual(sorted.slice(0, 25));
});

test('the order and widths of columns that a user has set also apply in another browser', async ({
  page,
  otherBrowser,
  backend,
}) => {
  await page.setViewportSize({ width: 1600, height: 900 });
  await openTargets(page, backend);
  const status = columnHeaders(page).getByText('Status');
  await expect(status).toBeVisible();
  // delays the first save: changes made after it must be saved, too
  const slowly = async (route: Route) => {
    await new Promise((resolve) => setTimeout(resolve, 2000));
    await route.continue();
  };
  // Delays just the first save by two seconds; later ones pass at once and could overtake it.
  await page.route('**/ui-preferences/alvos-grid/columns', slowly, { times: 1 });
  await status.dragTo(columnHeaders(page).getByText('Código'));
  await page.getByRole('button', { name: 'Seleção de colunas' }).click();
  await expect(page.getByRole('checkbox', { name: 'Código' })).toBeDisabled();
  // The two clicks work in opposite directions: Bairro appears in the expected headers below,
  // while Responsáveis is gone.
  await page.getByRole('checkbox', { name: 'Bairro' }).click();
  await page.getByRole('checkbox', { name: 'Responsáveis' }).click();
  await page.getByRole('button', { name: 'Mover Bairro para cima' }).click();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toBeHidden();
  // Compared as a whole list, so an extra or missing column fails as well as a wrong order.
  const arranged = ['Ações', 'Código', 'Loja', 'Status', 'Formatos', 'Bairro', 'Cidade/UF'];
  await expect(columnHeaders(page)).toHaveText(arranged);

  const edge = (browser: Page) => browser.getByRole('separator', { name: 'Largura de Loja' });
  // The drag ends at a width of 60 and one press of the arrow key adds 20. The last value is
  // therefore 80, which the other browser must show.
  await dragBy(page, edge(page), -300);
  await expect(edge(page)).toHaveAttribute('aria-valuenow', '60');
  await edge(page).press('ArrowRight');
  await expect(edge(page)).toHaveAttribute('aria-valuenow', '80');
  // Runs inside the page, so it can use localStorage but no variables of the test. Without waiting
  // until no key ends with ":unsent", the other browser might load the columns before the delayed
  // save is through.
  const isAllSent = () => !Object.keys(localStorage).some((key) => key.endsWith(':unsent'));
  await expect.poll(() => page.evaluate(isAllSent)).toBe(true);

  await openTargets(otherBrowser, backend);
  await expect(columnHeaders(otherBrowser)).toHaveText(arranged);
  await expect(edge(otherBrowser)).toHaveAttribute('aria-valuenow', '80');
});

test('the list of targets has a retry button if its next page cannot be loaded', async ({
  page,
  backend,
}) => {
  await openTargets(page, backend);
  await expect(codes(page).first()).toBeVisible();
  backend.interference.refuse('GET /alvos', 503, 'UNAVAILABLE', 2);
  await pageButton(page, 2).click();
  await expect(page.getByText('Não foi possível concluir a operação.')).toBeVisible();
  // A failed request must not look like an empty list.
  await expect(page.getByText('Não há registros para exibir.')).toBeHidden();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  // The retry loads the page that was asked for: with 25 rows a page, page 2 starts at 26.
  await expect(page.getByText('26–50 de')).toBeVisible();
});

test('the list shows the previous page after the only target on the last page was deactivated', async ({
  page,
  backend,
}) => {
  const targets = listActiveTargets(backend);
  // Leaves 26 active targets, so that page 2 holds exactly one.
  for (const target of targets.slice(26)) target.ativo = false;
  await openTargets(page, backend);
  await pageButton(page, 2).click();
  await expect(codes(page)).toHaveCount(1);
  await grid(page).getByRole('button', { name: 'Inativar loja' }).click();
  await page.getByRole('button', { name: 'Confirmar' }).click();
  // With 25 targets left there is no second page any more, and the list has to go back to the
  // first by itself.
  await expect(page.getByText('1–25 de 25')).toBeVisible();
  await expect(codes(page).first()).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('the exported spreadsheet contains all targets that match the filters, not just one page', async ({
  page,
  backend,
}) => {
  await openTargets(page, backend);
  await page.getByRole('button', { name: 'Filtros', exact: true }).click();
  await page.getByRole('combobox', { name: 'Status' }).click();
  // Needs the exact match, as "Inativo" also contains "ativo" and names are compared without
  // regard to case.
  await page.getByRole('option', { name: 'Ativo', exact: true }).click();
  await page.getByRole('option', { name: 'Inativo' }).click();
  await page.keyboard.press('Escape');
  // a slow click opens the list, and must not choose the option under the pointer
  const cities = page.getByRole('combobox', { name: 'Cidade' });
  await cities.click({ delay: 500 });
  await expect(page.getByRole('option', { name: 'Campinas' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(cities).toHaveText('Todos');
  await page.getByRole('button', { name: 'Fechar filtros' }).click();
  const inactive = [...getPortalByName(backend.data, 'Mercados Sabiá').alvos.values()].filter(
    ({ ativo }) => !ativo,
  );
  await expect(page.getByText(`de ${inactive.length}`, { exact: false })).toBeVisible();

  await page.getByRole('button', { name: 'Exportar', exact: true }).click();
  // Listens before the click, since the download could otherwise begin unnoticed.
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Exportar Excel' }).click();
  const file = await saving;
  expect(file.suggestedFilename()).toMatch(/^lojas_\d{4}-\d\d-\d\d_\d{4}\.xlsx$/);
  // path() waits until the download is complete.
  const [sheet] = await readSheets(await readFile(await file.path()));
  expect(sheet?.data[0]).toEqual(['Código', 'Loja', 'Formatos', 'Responsáveis', 'Cidade/UF', 'Status']);
  // One row more than there are inactive targets, for the header.
  expect(sheet?.data).toHaveLength(inactive.length + 1);
});

test('a list of targets that loads slowly is not shown if the user has switched to another Portal', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  const late = backend.interference.holdResponse('GET /alvos');
  await page.goto('/alvos');
  await late.arrived;
  // Switches while the targets of the first Portal are still on their way.
  await changePortal(page, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  await page.waitForURL('**/dashboard');
  await page.getByRole('link', { name: 'Clientes', exact: true }).click();
  const other = page.getByRole('table', { name: 'Clientes' });
  // Waits for the other Portal's rows before the release, so that the late response meets a list
  // it could spoil.
  await expect(other.getByRole('cell', { name: /^CL/ }).first()).toBeVisible();
  late.release();
  await expect(other.getByRole('cell', { name: /^LJ/ })).toHaveCount(0);
});

test('in a narrow window, a user with read permission only can open a target from its card', async ({
  page,
  backend,
}) => {
  setSoniasPermissions(backend, 'LOCAIS_VISUALIZAR');
  await page.setViewportSize({ width: 390, height: 800 });
  await openTargets(page, backend, 'sonia@sabia.example');
  // The locator is evaluated anew at each use: after a search or a change of page it means the
  // first card then shown.
  const card = page.getByRole('list', { name: 'Lojas' }).getByRole('listitem').first();
  await expect(card).toContainText('Cidade/UF');
  // Counts after the card has appeared, because no buttons would be found on a page still loading
  // either.
  await expect(page.getByRole('button', { name: /Criar|Importar|Exportar|Editar|Inativar/ })).toHaveCount(0);
  // the search field stays in view while the user types
  const search = page.getByLabel('Busca geral');
  await search.fill('Campinas');
  await expect(card).toContainText('Campinas');
  expect(await page.evaluate(() => window.scrollY)).toBe(0);
  await search.clear();
  // the next page is shown from its top, while the focus stays on the button
  await page.getByRole('button', { name: 'Ir para a página 2', exact: true }).click();
  // The button of the current page loses the words "Ir para a". The exact match makes sure that
  // the name has changed.
  await expect(page.getByRole('button', { name: 'página 2', exact: true })).toBeFocused();
  await expect(card).toBeInViewport();
  await card.getByText('Código:').click();
  // The address carries the list as an encoded return path: %2Falvos stands for /alvos.
  await expect(page).toHaveURL(/\/alvos\/[0-9a-f-]{36}\?returnTo=%2Falvos$/);
});
