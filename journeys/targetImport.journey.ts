import { writeFile } from 'node:fs/promises';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { currentResponsibleLinks } from '../standins/backend/data/targets';
import { createTemplateFiller, type SheetRow } from './createTemplateFiller';
import { expect, signIn, test } from './harness';

/**
 * Column headings of the spreadsheet serve as the keys of a row, so they have to match the
 * template exactly.
 */
const CODE = 'Código de identificação';
const NAME = 'Nome/descrição';
/** Code of the worker Luana, by which spreadsheets name her. */
const LUANA = '1015';

/** Rows with typical mistakes; no target has the given `code` yet. */
const MISTAKES: ((code: string) => SheetRow)[] = [
  (code) => ({ [CODE]: code }),
  () => ({ [NAME]: 'Sem código' }),
  () => ({ [CODE]: 'REPETIDO', [NAME]: 'Duas vezes' }),
  (code) => ({ [CODE]: code, [NAME]: 'Norte', Latitude: 'norte' }),
  (code) => ({ [CODE]: code, [NAME]: 'Longe', Latitude: '-235505' }),
  (code) => ({ [CODE]: code, [NAME]: 'Outra', Classificações: 'Desconhecida' }),
  (code) => ({ [CODE]: code, [NAME]: 'Outra', 'Responsável principal': 'ninguém' }),
  (code) => ({ [CODE]: code, [NAME]: 'Outra', Status: 'talvez' }),
];

/** Every fourth row has a mistake. */
const buildSheetRows = (count: number): SheetRow[] =>
  Array.from({ length: count }, (_, index) => {
    // Padded to four digits: index 7 gives "NOVA-0007". The codes depend on the index alone, so
    // building the rows again yields the same targets.
    const code = `NOVA-${String(index).padStart(4, '0')}`;
    // Indexes 3, 7, 11 and so on get the mistakes in turn: index 31 gets the eighth, and index 35
    // starts over with the first. For the other indexes this is false. A sheet of 2000 rows thus
    // has 500 mistakes, while one of up to three rows has none.
    const mistake = index % 4 === 3 && MISTAKES[((index - 3) / 4) % MISTAKES.length];
    return mistake ? mistake(code) : { [CODE]: code, [NAME]: `Sabiá ${index}`, Latitude: '-23,5' };
  });

test('an import of targets that is repeated after a lost response creates no target twice', async ({
  page,
  backend,
}) => {
  const { alvos, classificacoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const before = alvos.size;
  const [former, current] = [...classificacoes.values()].filter(({ ativo }) => ativo);
  const [known] = alvos.values();
  if (!former || !current || !known) throw new Error('The sample has targets and classifications.');
  // Starting with the former classification alone makes it visible later whether the import
  // replaced it or merely added the current one.
  known.classificacao_ids = [former.id];
  const responsibles = currentResponsibleLinks(known);
  const luana = getAccountByEmail(backend.data, 'luana@sabia.example');
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/alvos');
  await page.getByRole('button', { name: 'Importar', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Importar Lojas por planilha' });
  const confirm = dialog.getByRole('button', { name: 'Confirmar importação' });
  const fill = await createTemplateFiller(page);
  const choose = async (rows: SheetRow[]) => {
    const file = { name: 'lojas.xlsx', mimeType: '', buffer: await fill(rows) };
    await dialog.getByLabel('Planilha', { exact: true }).setInputFiles(file);
  };
  await expect(confirm).toBeDisabled();

  // The list is taken twice because the code "REPETIDO" is a mistake only when it occurs more than
  // once in a sheet. None of the 16 rows is valid, so there is nothing to confirm.
  const onlyMistakes = [...MISTAKES, ...MISTAKES].map((mistake, index) => mistake(`NOVA-${index}`));
  await choose(onlyMistakes);
  await expect(dialog.getByText('Latitude: "norte" não é um número.').first()).toBeVisible();
  await expect(confirm).toBeDisabled();

  // the preview of an earlier file, or with other options, can't be confirmed
  const checked = backend.interference.holdResponse('POST /alvos/importacao/preview');
  // Needs no name, as the target already exists: the row changes its classification and its
  // responsible users.
  const change = { [CODE]: known.codigo_externo, Classificações: current.nome, Responsáveis: LUANA };
  await choose([...buildSheetRows(2000), change]);
  await checked.arrived;
  await expect(confirm).toBeDisabled();
  checked.release();
  // 1500 new targets and the changed one, written with a point as the thousands separator. The
  // number stands beside the label, hence the step up to the parent element.
  await expect(dialog.getByText('Válidas').locator('..')).toContainText('1.501');
  await expect(confirm).toBeEnabled();
  const checkedAnew = backend.interference.holdResponse('POST /alvos/importacao/preview');
  await dialog.getByRole('radio', { name: 'Redefinir a lista informada' }).click();
  await checkedAnew.arrived;
  // The earlier preview stays on display while the rows are checked with the new option, so a
  // visible result doesn't mean that it can be confirmed.
  await expect(dialog.getByText('Válidas')).toBeVisible();
  await expect(confirm).toBeDisabled();
  checkedAnew.release();

  backend.interference.loseResponse('POST /alvos/importacao/confirmar');
  await confirm.click();
  await expect(page.getByText('Resposta incompleta do servidor.')).toBeVisible();
  // The lost request has already created the targets. Sending the same rows again must recognise
  // them by their codes, and still report the 500 mistakes.
  await confirm.click();
  await expect(dialog.getByText(/^Importação concluída: .* 500 com erro\.$/)).toBeVisible();
  await expect(dialog.getByText('Latitude: "norte" não é um número.').first()).toBeVisible();
  const codes = [...alvos.values()].map(({ codigo_externo }) => codigo_externo);
  expect(new Set(codes).size).toBe(codes.length);
  // The 2001st row changes an existing target and adds none.
  expect(codes).toHaveLength(before + 1500);
  // the chosen modes replace the classifications, but add to the responsible users
  expect(known.classificacao_ids).toEqual([current.id]);
  expect(currentResponsibleLinks(known)).toMatchObject([...responsibles, { usuario_id: luana.id }]);

  await dialog.getByRole('button', { name: 'Fechar', exact: true }).last().click();
  // Index 1998 isn't one of the mistakes, as 1998 % 4 is 2, so this target has to exist.
  await page.getByLabel('Busca geral').fill('NOVA-1998');
  await expect(page.getByRole('row', { name: /Sabiá 1998/ })).toBeVisible();
});

test('a spreadsheet that was changed after its selection must be selected again before the import', async ({
  page,
  backend,
}, testInfo) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/alvos');
  await page.getByRole('button', { name: 'Importar', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Importar Lojas por planilha' });
  const fill = await createTemplateFiller(page);
  // A real file is needed here: the content of one passed as a buffer couldn't change after its
  // selection.
  const path = testInfo.outputPath('lojas.xlsx');
  const save = async (rows: number) => writeFile(path, await fill(buildSheetRows(rows)));
  const choose = () => dialog.getByLabel('Planilha', { exact: true }).setInputFiles(path);
  const confirm = dialog.getByRole('button', { name: 'Confirmar importação' });

  await save(1);
  await choose();
  await expect(confirm).toBeEnabled();
  // Overwrites the selected file, while the preview on display still describes the single row of
  // the old one.
  await save(2);
  await confirm.click();
  await expect(page.getByText(/^O arquivo foi alterado depois de selecionado/)).toBeVisible();
  await choose();
  // a double click must send the sheet once: a second import would find nothing to create
  await confirm.dblclick();
  // Two created targets show that the new content was sent, not the one previewed first.
  await expect(dialog.getByText(/^Importação concluída: 2 criada/)).toBeVisible();
});

test('the import reports a row that became invalid after the preview', async ({ page, backend }) => {
  const { classificacoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const [kind] = [...classificacoes.values()].filter(({ ativo }) => ativo);
  if (!kind) throw new Error('The sample has classifications.');
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/alvos');
  await page.getByRole('button', { name: 'Importar', exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Importar Lojas por planilha' });
  const rows: SheetRow[] = [
    { [CODE]: 'NOVA-1', [NAME]: 'Norte', Classificações: kind.nome },
    { [CODE]: 'NOVA-2', [NAME]: 'Sul' },
    { [CODE]: 'LJ-0001', Responsáveis: LUANA },
  ];
  const buffer = await (await createTemplateFiller(page))(rows);
  await dialog
    .getByLabel('Planilha', { exact: true })
    .setInputFiles({ name: 'lojas.xlsx', mimeType: '', buffer });
  const confirm = dialog.getByRole('button', { name: 'Confirmar importação' });
  await expect(confirm).toBeEnabled();
  await expect(dialog.getByText('Com erro').locator('..')).toContainText('0');
  // The preview names the link to be added, and a dash stands for no link to be removed.
  await expect(dialog.getByRole('row').filter({ hasText: 'LJ-0001' })).toContainText(
    `Vínculos: + ${LUANA} - Luana Ribeiro · − —`,
  );
  // Has to happen between preview and confirmation: the row was valid when checked, so the error
  // can only come from a new check during the import.
  classificacoes.delete(kind.id);
  await confirm.click();
  await expect(dialog.getByText(/^Importação concluída: 1 criada.* 1 com erro\.$/)).toBeVisible();
  await expect(dialog.getByRole('row').filter({ hasText: 'NOVA-1' })).toContainText('Com erro');
  // After the import the rows with errors remain listed, while the one that was created is gone.
  await expect(dialog.getByText('NOVA-2')).toBeHidden();
});
