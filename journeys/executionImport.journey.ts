/*
 * Imports executions from spreadsheets through the dialog of the list, and checks that rows are
 * neither created twice nor reported in the wrong Portal. The sheets are built from rows with
 * known mistakes, so the expected totals follow from the row count. `openImportDialog` supplies
 * the steps that both tests share: choose a file, confirm, and agree to the question. Lost and
 * held responses simulate a connection that breaks or a server that is slow, while the backend's
 * own maps and request log show what really happened.
 */
import { writeFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { isoDateToBr } from '../src/text/time/dates';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { COMING_DAY } from '../standins/backend/testing/comingDay';
import { createTemplateFiller, type SheetRow } from './createTemplateFiller';
import { changePortal, expect, signIn, test } from './harness';

const [PORTAL, OTHER_PORTAL] = ['Mercados Sabiá', 'Ipê Manutenção Predial'];

/** Typical mistakes in an import sheet, each with the message that the user gets. */
const MISTAKES: [SheetRow, RegExp][] = [
  [{ 'Código do Formulário': 'DESCONHECIDO' }, /formulário não está disponível/],
  [{ 'Código do Alvo': 'LJ-NENHUMA' }, /local não está disponível/],
  [{ 'Código do Executor': 'ninguém' }, /pessoa não pode executar/],
  [{ 'Data programada': '' }, /Informe uma data válida/],
  [{ 'Data programada': '31/02/2030' }, /Informe uma data válida/],
  [{ 'Hora programada': '25:00' }, /Informe uma hora válida/],
];

/** Every fourth row has a mistake; every eighth is scheduled for a day in the past. */
function buildSheetRows(backend: Backend, count: number): SheetRow[] {
  // Takes an active target, as the base row has to be valid: a mistake that is added later must be
  // the sole reason for an error.
  const target = [...getPortalByName(backend.data, PORTAL).alvos.values()].find(({ ativo }) => ativo);
  const row = {
    'Código do Formulário': 'VISITA',
    'Código do Alvo': target?.codigo_externo ?? '',
    'Código do Executor': '1014',
    'Data programada': isoDateToBr(COMING_DAY),
    'Hora programada': '08:30',
  };
  // Rows 3, 7, 11 and so on take the mistakes in turn: index 7 gives (7 - 3) / 4 = 1, the second
  // mistake, and index 27 gives 6, which wraps round to the first. A mistake overwrites just its
  // own column. The past dates fall on 0, 8, 16 and so on, which never coincide with a mistake.
  return Array.from({ length: count }, (_, index) => {
    if (index % 4 === 3) return { ...row, ...MISTAKES[((index - 3) / 4) % MISTAKES.length]?.[0] };
    return index % 8 === 0 ? { ...row, 'Data programada': '05/03/2020' } : row;
  });
}

/**
 * The locators in the result look up their elements anew at each use, so they keep working after
 * the dialog was closed and opened again.
 */
async function openImportDialog(page: Page) {
  await page.goto('/execucoes');
  await page.getByRole('button', { name: 'Importar dados' }).click();
  const dialog = page.getByRole('dialog', { name: 'Importar Chamados' });
  return {
    dialog,
    confirm: dialog.getByRole('button', { name: 'Confirmar importação' }),
    choose: (path: string) => dialog.getByLabel('Planilha', { exact: true }).setInputFiles(path),
    /** Confirms the question that is asked before an import. */
    agree: async (question: string) => {
      // Searched for on the page and not within `dialog`, as the question is a dialog of its own.
      const asked = page.getByRole('dialog', { name: 'Confirmar importação?' });
      await expect(asked).toContainText(question);
      await asked.getByRole('button', { name: 'Confirmar' }).click();
    },
  };
}

test('repeating an import of 2,000 rows after a lost response creates no execution twice', async ({
  page,
  backend,
}, testInfo) => {
  test.slow();
  // These are the backend's live maps, so their size and keys can be read again after the import
  // without another lookup.
  const { execucoes, pedidos_conhecidos } = getPortalByName(backend.data, PORTAL);
  const before = execucoes.size;
  await signIn(page, backend, 'thiago@sabia.example');
  const { dialog, confirm, choose, agree } = await openImportDialog(page);
  const fill = await createTemplateFiller(page);
  const onlyMistakes = testInfo.outputPath('erros.xlsx');
  const large = testInfo.outputPath('chamados.xlsx');
  const rows = buildSheetRows(backend, 2000);
  // The first six faulty rows contain each of the six mistakes once.
  await writeFile(onlyMistakes, await fill(rows.filter((_, index) => index % 4 === 3).slice(0, 6)));
  await writeFile(large, await fill(rows));

  backend.interference.refuse('POST /execucoes/importacao/preview', 403, 'FORBIDDEN');
  await choose(onlyMistakes);
  await expect(dialog.getByText('Você não possui permissão para importar Chamados.')).toBeVisible();
  // The retry works with the file that is already chosen; the user needn't select it again.
  await dialog.getByRole('button', { name: 'Tentar novamente' }).click();
  for (const [, told] of MISTAKES) await expect(dialog.getByText(told).first()).toBeVisible();
  await expect(confirm).toBeDisabled();

  await choose(large);
  // Of 2,000 rows, every eighth has a past date: 250 warnings. Every fourth has a mistake: 500
  // errors. The number stands beside the label, so the check looks at the parent element.
  await expect(dialog.getByText('Com aviso', { exact: true }).locator('..')).toContainText('250');
  await expect(dialog.getByText('Com erro', { exact: true }).locator('..')).toContainText('500');
  // rows with errors come first, as a long sheet would hide them
  for (const row of [1, 2, 3]) await expect(dialog.getByRole('row').nth(row)).toContainText('ERRO');

  // Loses the responses of both attempts in the loop. The third attempt, after it, gets through.
  backend.interference.loseResponse('POST /execucoes/importacao/confirmar', 2);
  for (const _attempt of [1, 2]) {
    // Emptied before the click, so a request for the list that is found below was sent after this
    // attempt.
    backend.log.clear();
    await confirm.click();
    // 2,000 rows less 500 with errors leave 1,500. Rows with a mere warning are created as well.
    await agree('Serão criados 1.500 chamados.');
    await expect(page.getByText('Resposta incompleta do servidor.')).toBeVisible();
    // loads the list again, as some rows may have been created
    await expect.poll(() => backend.log.matching('GET /execucoes').length).toBeGreaterThan(0);
  }

  // cancelling and starting again reuses the idempotency key, so no row is created twice
  await dialog.getByRole('button', { name: 'Cancelar' }).click();
  await page.getByRole('button', { name: 'Descartar' }).click();
  await page.getByRole('button', { name: 'Importar dados' }).click();
  await choose(large);
  await confirm.click();
  await agree('Serão criados 1.500 chamados.');
  await expect(dialog.getByText('Importação concluída: 1.500 criado(s), 500 ignorada(s).')).toBeVisible();
  await expect(dialog.getByText(/nada foi criado em dobro/)).toBeVisible();
  // warns that sending the whole corrected sheet would create the other rows again
  await expect(dialog.getByText(/envie uma planilha só com elas/)).toBeVisible();
  // Three confirmations were sent, yet the Portal has grown by the rows of one.
  expect(execucoes.size).toBe(before + 1500);
  // A single key that ends in a UUID means that all three confirmations were recognised as the
  // same request.
  expect([...pedidos_conhecidos.keys()]).toEqual([
    expect.stringMatching(/ [\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/),
  ]);

  await expect(dialog.getByRole('row').nth(1)).toContainText('ERRO');
  // A map keeps the order of insertion, so the entry at position `before` is the first that the
  // import created.
  const created = [...execucoes.values()][before]?.record.numero_execucao;
  await dialog.getByRole('button', { name: 'Importar outro arquivo' }).click();
  await expect(dialog.getByText('Nenhum arquivo selecionado')).toBeVisible();
  await dialog.getByRole('button', { name: 'Cancelar' }).click();
  await page.getByLabel('Busca geral').fill(String(created));
  // The list shows the number with leading zeros: 42 would appear as 000042.
  await expect(page.getByRole('row', { name: String(created).padStart(6, '0') })).toBeVisible();
});

test('a planner who closes a running import is still told its result, unless they switched to another Portal', async ({
  page,
  context,
  backend,
}, testInfo) => {
  // Must come before the page loads, so that its timers run on the controlled clock and 30 seconds
  // can pass in an instant.
  await page.clock.install();
  await signIn(page, backend, 'fernanda@sabia.example', PORTAL);
  const { dialog, confirm, choose, agree } = await openImportDialog(page);
  const file = testInfo.outputPath('chamados.xlsx');
  // Three rows contain no mistake, as the first would be at index 3. All three are created,
  // although the date of the first is in the past.
  await writeFile(file, await (await createTemplateFiller(page))(buildSheetRows(backend, 3)));
  await choose(file);
  const slow = backend.interference.holdResponse('POST /execucoes/importacao/confirmar');
  await confirm.click();
  await agree('Serão criados 3 chamados.');
  // The clock may jump only once the request is on its way; otherwise the wait would not be that
  // of a running import.
  await slow.arrived;
  await page.clock.fastForward(30_000);
  await page.getByRole('button', { name: 'Não aguardar' }).click();
  await expect(dialog).toBeHidden();
  // The result arrives after the dialog was closed, so the page has to report it in a notice.
  slow.release();
  // the notice names the file, as the planner may be about to import another one
  const told = 'chamados.xlsx: Importação concluída: 3 criado(s), 0 ignorada(s).';
  await expect(page.getByText(told)).toBeVisible();

  await page.getByRole('button', { name: 'Importar dados' }).click();
  await choose(file);
  const ended = backend.interference.holdResponse('POST /execucoes/importacao/confirmar');
  await confirm.click();
  await agree('Serão criados 3 chamados.');
  await ended.arrived;
  await expect(dialog.getByText('Importando... 0 de 3')).toBeVisible();

  // Both tabs share one session, so switching the Portal here also switches it in the tab whose
  // import is still running.
  const neighbour = await context.newPage();
  await neighbour.goto('/alvos');
  await changePortal(neighbour, PORTAL, OTHER_PORTAL);
  await expect(page.getByRole('button', { name: OTHER_PORTAL })).toBeVisible();
  await expect(dialog).toBeHidden();
  // waits for the list, so that only the end of the import can load it again
  await expect(page.getByRole('table', { name: 'Vistorias' }).getByRole('row').nth(1)).toBeVisible();
  backend.log.clear();
  ended.release();
  // Reloading the list is the sign that the page has dealt with the end of the import. Without
  // this wait, the check for no message could pass simply because it came too early.
  await expect.poll(() => backend.log.matching('GET /execucoes').length).toBeGreaterThan(0);
  // Covers success, failure and an incomplete response, so no kind of result from the former
  // Portal can slip through.
  const outcome = page.getByText(/Importação concluída|Não foi possível|incompleta/);
  await expect(outcome).toHaveCount(0);

  // an outcome that is already shown stays until the user closes it
  await changePortal(neighbour, OTHER_PORTAL, PORTAL);
  await expect(page.getByRole('button', { name: PORTAL })).toBeVisible();
  await page.getByRole('button', { name: 'Importar' }).click();
  await choose(file);
  await confirm.click();
  await agree('Serão criados 3 chamados.');
  await expect(outcome).toBeVisible();
  await changePortal(neighbour, PORTAL, OTHER_PORTAL);
  // The title names the Portal of the import, as the page around the dialog already belongs to the
  // other one.
  await expect(page.getByRole('dialog', { name: `Importar Chamados — ${PORTAL}` })).toContainText(
    '3 criado(s)',
  );
});
