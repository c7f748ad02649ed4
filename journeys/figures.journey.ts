/*
 * Compares the figures of the dashboard and the reports with counts taken directly from the
 * backend's data, and checks how filters change them. `countExecutions` formats its count as the
 * page does, so the texts can be compared as they are. The tests also cover what remains on screen
 * when a response is late or refused. Where requests are counted, the page must have finished
 * loading before the log is cleared, or older requests would be counted too. The last test covers
 * the date fields on which the filters depend.
 */
import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import { NO_SCORE } from '../src/form/scores/scoring';
import { getPortalByName, type Portal } from '../standins/backend/data/backendData';
import type { Execution } from '../standins/backend/data/executions';
import { changePortal, expect, signIn, test } from './harness';

const [SUPERMARKETS, BUILDINGS] = ['Mercados Sabiá', 'Ipê Manutenção Predial'];

/** Copies the sample executions until the Portal has `amount` of them. */
function addExecutionsUpTo(portal: Portal, amount: number) {
  // The list of samples is fixed before copies are added, so only the original executions are
  // copied, in turn. The Portal needs at least one.
  const samples = [...portal.execucoes.values()];
  for (let index = samples.length; index < amount; index += 1) {
    const sample = samples[index % samples.length] as Execution;
    const id = randomUUID();
    // Raises the Portal's own counter, so the copies get unused numbers and later executions
    // continue after them.
    const numero_execucao = ++portal.ultimo_numero_execucao;
    // The record is copied as well, because the copy needs its own id and number. Other nested
    // data stays shared with the sample.
    portal.execucoes.set(id, { ...sample, record: { ...sample.record, id, numero_execucao } });
  }
}

/**
 * Returns text with Brazilian grouping, such as 1.250 for 1250, because that is how the page
 * writes it.
 */
const countExecutions = ({ execucoes }: Portal, fits: (execution: Execution) => boolean) =>
  [...execucoes.values()].filter(fits).length.toLocaleString('pt-BR');

/**
 * Finds the value through its label: the first `dd` that follows the matching `dt`.
 */
const indicator = (page: Page, label: string) =>
  page.getByRole('term').filter({ hasText: label }).locator('xpath=following-sibling::dd[1]');

test('each figure on the dashboard equals the number of rows in the list that it opens', async ({
  page,
  backend,
}) => {
  const portal = getPortalByName(backend.data, SUPERMARKETS);
  addExecutionsUpTo(portal, 5000);
  await signIn(page, backend, 'fernanda@sabia.example', BUILDINGS);
  // the list now stores its filters for this Portal, which must not apply to the other
  await page.getByRole('link', { name: 'Execuções', exact: true }).first().click();
  await expect(page.getByRole('table')).toBeVisible();
  const late = backend.interference.holdResponse('GET /dashboard/resumo');
  await page.getByRole('link', { name: 'Dashboard' }).click();
  // The request must have left for the first Portal before the switch. Its late response, released
  // afterwards, must not replace the figures of the second.
  await late.arrived;
  await changePortal(page, BUILDINGS, SUPERMARKETS);
  await expect(page.getByRole('button', { name: SUPERMARKETS })).toBeVisible();
  late.release();

  for (const [label, status] of [
    ['Chamados pendentes', 'PENDENTE'],
    ['Em andamento', 'EM_ANDAMENTO'],
    ['Finalizados', 'FINALIZADA'],
  ] as const) {
    const count = countExecutions(portal, ({ record }) => record.status === status);
    const card = page.getByRole('group', { name: label });
    await expect(card).toContainText(count);
    // A double click may add just one step to the history, as a single `goBack` has to lead back
    // to the dashboard for the next card.
    await card.getByRole('link').dblclick();
    await expect(page.getByText(`1–25 de ${count}`)).toBeVisible();
    await page.goBack();
  }
  const active = [...portal.alvos.values()].filter(({ ativo }) => ativo).length;
  const targets = page.getByRole('group', { name: 'Lojas ativas' });
  await expect(targets).toContainText(String(active));
  await targets.getByRole('link').click();
  await expect(page.getByText(`1–25 de ${active}`)).toBeVisible();

  // refuses once more than needed, as an earlier request may still be in flight
  backend.interference.refuse('GET /dashboard/resumo', 503, 'UNAVAILABLE', 3);
  await page.goBack();
  await expect(page.getByText('Os números não atualizados são de')).toBeVisible();
  // After a failed refresh, the earlier figure stays visible, marked as out of date, instead of
  // giving way to a blank or a zero.
  await expect(targets).toContainText(String(active));
});

test('the operational report applies each filter, and shows dashes if its figures cannot be loaded', async ({
  page,
  backend,
}) => {
  const portal = getPortalByName(backend.data, SUPERMARKETS);
  const finished = [...portal.execucoes.values()].find(({ record }) => record.status === 'FINALIZADA');
  // Finished at this moment, the execution is the latest one with a score, so the report must name
  // 9,87 as the last score.
  const today = {
    finalizado_em: new Date().toISOString(),
    resumo_pontuacao: { ...NO_SCORE, nota_normalizada_10: 9.87 },
  };
  if (finished) Object.assign(finished.record, today);
  backend.interference.refuse('GET /alvos/lookup', 503, 'UNAVAILABLE', 2);
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto('/bi/operacional');
  // Waits for the loaded figures. The scores below are read in one go, without waiting for them to
  // appear.
  await expect(indicator(page, 'Chamados no período')).toHaveText(countExecutions(portal, () => true));
  await expect(page.getByText('Alguns filtros auxiliares não puderam ser carregados.')).toBeVisible();
  const worst = page.getByRole('region', { name: 'Pontos de atenção por nota' }).locator('td:last-child');
  // The page writes a decimal comma, which `Number` can't read: "9,87" becomes 9.87.
  const scores = (await worst.allInnerTexts()).map((text) => Number(text.replace(',', '.')));
  // `toSorted` leaves the original as it is, so the order on the page is compared with a sorted
  // copy, lowest score first.
  expect(scores).toEqual(scores.toSorted((a, b) => a - b));
  // The number of stores depends on the refused lookup. A dash says that it is unknown, whereas 0
  // would be a false statement.
  await expect(indicator(page, 'Lojas cadastradas')).toHaveText('—');
  const evolution = page.getByRole('region', { name: 'Evolução de Chamados' });
  // Adds up one column of the table. Columns count from 1, so 2 holds the created and 3 the
  // finished executions. The totals in the text must agree with these sums.
  const sumOf = async (column: number) => {
    const cells = await evolution.locator(`td:nth-child(${column})`).allInnerTexts();
    return cells.reduce((sum, text) => sum + Number(text), 0);
  };
  await expect(evolution).toContainText(
    `Criadas: ${await sumOf(2)}Finalizadas: ${await sumOf(3)}Última nota: 9,87`,
  );

  const team = page.getByRole('combobox', { name: 'Equipe' });
  await team.click();
  await page.keyboard.type('Capital');
  await page.getByRole('option', { name: 'Capital' }).click();
  // the next name replaces "Todos", which the button has left in the field
  await page.getByRole('button', { name: 'Limpar', exact: true }).click();
  await page.keyboard.type('Regional Sul');
  await page.getByRole('option', { name: 'Regional Sul' }).click();
  // Only the second team counts, as the first was cleared before it was chosen.
  const ofTeam = countExecutions(portal, ({ record }) => record.equipe_nome === 'Regional Sul');
  await expect(indicator(page, 'Chamados no período')).toHaveText(ofTeam);

  backend.interference.refuse('GET /bi/operacional/resumo', 503, 'UNAVAILABLE', 2);
  await page.getByRole('combobox', { name: 'Status' }).click();
  await page.getByRole('option', { name: 'Canceladas' }).click();
  await expect(page.getByText('Não foi possível carregar os indicadores agora.')).toBeVisible();
  await expect(indicator(page, 'Chamados abertos')).toHaveText('—');
  await page.getByRole('button', { name: 'Limpar filtros' }).dblclick();
  // The full count is back after the double click, so clearing also recovers from the failed load.
  await expect(indicator(page, 'Chamados no período')).toHaveText(countExecutions(portal, () => true));
});

test('filtering by team or target reloads only the reports that support the filter', async ({
  page,
  backend,
}) => {
  const portal = getPortalByName(backend.data, SUPERMARKETS);
  const team = [...portal.equipes.values()].find(({ nome }) => nome === 'Regional Sul');
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto('/bi');
  const teams = page.getByRole('region', { name: 'Indicadores por equipe' });
  await expect(teams.getByRole('row')).toHaveCount(5);
  const loading = page.getByText(/^Carregando/);
  // Once nothing is loading, no request of the first load can end up in the cleared log.
  await expect(loading).toHaveCount(0);

  backend.log.clear();
  // The spaces around the id imitate a careless paste, which the filter has to tolerate.
  await page.getByLabel('UUID da equipe').fill(` ${team?.id} `);
  // Typing alone changes nothing; the filter takes effect with the button.
  await expect(teams.getByRole('row')).toHaveCount(5);
  await page.getByRole('button', { name: 'Aplicar filtros' }).dblclick();
  // The five rows shrink to two: the header and the one team.
  await expect(teams.getByRole('row')).toHaveCount(2);
  await expect(page.getByText('1 filtro(s) aplicado(s)')).toBeVisible();
  await expect(loading).toHaveCount(0);
  const listReloaded = () => backend.log.matching('GET /bi/*').map(({ path }) => path);
  // The exact list also shows that the double click loaded each report once; a second load would
  // repeat the paths.
  expect(listReloaded().sort()).toEqual(['/bi/equipes', '/bi/evidencias']);
  await page.getByRole('button', { name: 'Limpar filtros' }).click();
  await expect(teams.getByRole('row')).toHaveCount(5);

  await expect(loading).toHaveCount(0);
  backend.log.clear();
  await page.getByLabel('UUID do alvo').fill([...portal.alvos.keys()][0] ?? '');
  await page.getByRole('button', { name: 'Aplicar filtros' }).click();
  await expect.poll(() => listReloaded().sort()).toEqual(['/bi/alvos', '/bi/evidencias']);

  // on a narrow phone, the page doesn't scroll sideways
  await page.setViewportSize({ width: 360, height: 740 });
  // If the content were wider than the screen, `scrollWidth` would exceed 360.
  await expect.poll(() => page.evaluate(() => document.documentElement.scrollWidth)).toBe(360);
});

test('a date filter reads dates as they are typed, and refuses other texts without losing them', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/bi');
  const first = page.getByLabel('Data inicial');
  const second = page.getByLabel('Data final');
  // Each case lists the keys, then the text expected in the first field and, if it isn't empty, in
  // the second. A missing year is taken from the date that the field held before: 5/1 typed over
  // 10/03/2026 gives 05/01/2026, and 6/2 after 5/1/20 gives 06/02/2020. The third case edits the
  // end of the year, and the fourth is no real date, so its text stays as typed.
  const waysOfTyping: [keys: string[], first: string, second?: string][] = [
    [[...'12/01/2027', 'Tab', ...'15/06/2028'], '12/01/2027', '15/06/2028'],
    [['Backspace', ...'5/1'], '05/01/2026'],
    [['End', 'Backspace', 'Backspace', ...'31'], '10/03/2031'],
    [[...'31/2/27'], '31/2/27'],
    [[...'5/1/20', 'Enter', ...'6/2'], '06/02/2020'],
  ];
  for (const [keys, ...expected] of waysOfTyping) {
    // Puts both fields into the same state for each case, so that nothing typed in the previous
    // one carries over.
    await second.fill('');
    await first.fill('2026-03-10');
    // Moving the focus away makes the field show its date in the Brazilian form, from which the
    // keys then start.
    await second.focus();
    await expect(first).toHaveValue('10/03/2026');
    await first.focus();
    for (const key of keys) await page.keyboard.press(key);
    await page.keyboard.press('Tab');
    await expect(first, keys.join(' ')).toHaveValue(expected[0]);
    // Where no second text is given, the field must be empty, which shows that no key ended up in
    // the wrong field.
    await expect(second).toHaveValue(expected[1] ?? '');
  }
  // a date from the calendar takes the place of a refused text, for good
  await first.fill('31/2/27');
  // figures without the refused date would look like those of the whole period
  await page.getByRole('button', { name: 'Aplicar filtros' }).click();
  await expect(first).toBeFocused();
  await expect(first).toHaveAccessibleDescription('Informe uma data válida.');
  // Stands for a choice in the calendar, whose native date input takes the ISO form.
  await page.locator('input[type=date]').first().fill('2027-02-28');
  await expect(first).toHaveValue('28/02/2027');
  const clear = page.getByRole('button', { name: 'Limpar filtros' });
  await clear.click();
  await expect(first).toHaveValue('');
  // Clearing has to work for a refused text as well, although no date is set that could be reset.
  await first.fill('31/2/27');
  await clear.click();
  await expect(first).toHaveValue('');

  // 5/1 was a date, but isn't meant any more
  await page.goto('/bi/operacional');
  await page.getByLabel('Período inicial').pressSequentially('5/1/20');
  // The unfinished text already contains 5/1, which could be read as a date. The period must not
  // change until the entry is confirmed.
  await expect(page.getByText('Todo o período disponível', { exact: true })).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(page.getByText('05/01/2020 até hoje', { exact: true })).toBeVisible();
  // types without waiting for the page, as users do
  await Promise.all([...'7/1/20', 'Tab', ...'6/2/21', 'Tab'].map((key) => page.keyboard.press(key)));
  // Both dates must arrive complete and in their own fields, even though the keys came faster than
  // the page could respond.
  await expect(page.getByText('07/01/2020 até 06/02/2021', { exact: true })).toBeVisible();
});
