/*
 * Checks the volume limits, the texts and file names of exports, and a generated spreadsheet,
 * which is read back with a separate library to see what a user would open.
 */
import readSheets from 'read-excel-file/node';
import { describe, expect, it } from 'vitest';
import { decideExportVolume } from './exportVolume';
import { formatExportDateTime, gridPdfFileName, slugForFileName } from './files/exportTexts';
import { createSpreadsheet } from './files/spreadsheet';

describe('decideExportVolume', () => {
  // 499 × 20 is 9,980 cells, just under the warning at 10,000, which 100 × 100 reaches with few
  // records.
  it.each([
    [499, 20, 'allowed'],
    [500, 1, 'confirmation-required'],
    [100, 100, 'confirmation-required'],
    [2000, 20, 'confirmation-required'],
    [2000, 21, 'blocked'],
    [2001, 1, 'blocked'],
  ])('the export of %i records with %i columns is %s', (records, columns, status) => {
    expect(decideExportVolume(records, columns).status).toBe(status);
  });
});

describe('exported dates and file names', () => {
  it('exports times in the time zone of São Paulo, whatever that of the device is', () => {
    expect(formatExportDateTime('2024-01-01T01:30:00Z')).toBe('31/12/2023 22:30');
    // Midnight must come out as 00:00, not 24:00.
    expect(formatExportDateTime('2024-05-03T03:00:00Z')).toBe('03/05/2024 00:00');
    expect(gridPdfFileName('Usuários', new Date('2024-03-05T17:07:00Z'))).toBe(
      'usuarios_2024-03-05_1407.pdf',
    );
  });

  it('exports a dash if a date is missing or invalid', () => {
    // Null needs the dash explicitly, since `new Date(null)` is a valid date in 1970.
    expect(['', null, undefined, 'ontem'].map((value) => formatExportDateTime(value))).toEqual(
      Array(4).fill('—'),
    );
  });

  it('removes accents and special characters from the names of exported files', () => {
    // The outer spaces become "_" first and are then stripped, while " / " collapses into a single
    // "_".
    expect(slugForFileName(' Pontos de Venda / Ação ')).toBe('pontos_de_venda_acao');
    expect(slugForFileName('•••')).toBe('dados');
    expect(gridPdfFileName('•••', new Date(0))).toMatch(/^relatorio_/);
  });
});

it('exports values such as “=1+1” to a spreadsheet as text, not as formulas', async () => {
  // The slash and brackets become spaces, and the cut at 31 characters leaves "Sudeste " with its
  // trailing space.
  const file = await createSpreadsheet(
    {
      title: 'Lojas/Clientes [Região Sudeste do Brasil]',
      headers: ['Código', 'Ação'],
      rows: [['000128', '=1+1']],
    },
    new Date(0),
  );
  const [sheet] = await readSheets(Buffer.from(await file.arrayBuffer()));
  expect(sheet).toEqual({
    sheet: 'Lojas Clientes  Região Sudeste ',
    data: [
      ['Código', 'Ação'],
      ['000128', '=1+1'],
    ],
  });
});
