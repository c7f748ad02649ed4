/*
 * Checks the parts of a PDF report one by one, then whole documents drawn with jsPDF. The layout
 * tests replace real font metrics with a fixed width per character, so that expected widths can be
 * computed by hand. The drawing tests share one small report and vary its rows and filters.
 */
import { describe, expect, it } from 'vitest';
import { planGridPdfLayout, summarizeGridFilters } from './gridPdfLayout';
import { drawGridPdf, type GridPdfRequest } from './gridPdfReport';
import { fitPngInBox } from './pngImages';
import { toPdfPrintableText } from './toPdfPrintableText';

/** Creates a column whose label has exactly this width. */
const columnOf = (width: number, index: number) => ({
  key: String(index),
  label: ' '.repeat((width - 12) / 3.6),
  minWidth: 0,
});
/**
 * Labels made of spaces measure 0 here, so just the estimate by length counts: 40 spaces give 40 *
 * 3.6 + 12 = 156.
 */
const widthOf = (text: string) => text.trim().length * 5;

describe('planGridPdfLayout', () => {
  const plan = (...widths: number[]) =>
    planGridPdfLayout({ columns: widths.map(columnOf), rows: [], filters: [] }, widthOf);

  // Row numbers add 24 and the margins take 56. Four columns need 624 + 24 = 648, too much for
  // portrait (539.28) but not for landscape A4 (785.89). Five need 894, which takes A3. Twelve
  // need 2088 where 1110.55 is left, so the font would shrink to 4.8 and stops at 7.
  it.each([
    [[120], 'portrait', 'a4', 9, 3],
    [Array(4).fill(156), 'landscape', 'a4', 9, 3],
    [Array(5).fill(174), 'landscape', 'a3', 9, 3],
    [Array(12).fill(174), 'landscape', 'a3', 7, 3 * (1110.55 / 2088)],
  ])('prints columns of the widths %j on %s %s', (widths, orientation, pageFormat, fontSize, cellPadding) => {
    const layout = plan(...widths);
    expect(layout).toMatchObject({ orientation, pageFormat, fontSize });
    expect(layout.cellPadding).toBeCloseTo(cellPadding);
  });

  it('wraps no text in a PDF report if the page is wide enough for all columns', () => {
    const address = 'maria.aparecida.nascimento@sabia.example';
    const place = 'Supervisão Regional Norte e Nordeste';
    const columns = ['E-mail', 'Estrutura', 'Status'].map((label) => ({ key: label, label, minWidth: 0 }));
    // The address is in row 61, beyond the 50 sampled rows, so it is found just by the search for
    // the longest word, which reads all cells.
    const rows = [...Array(60).fill(['', place, 'Ativo']), [address, '', '']];
    const { columnWidths } = planGridPdfLayout({ columns, rows, filters: [] }, widthOf);
    const [forAddress = 0, forPlace = 0, ...others] = columnWidths;
    expect(forAddress).toBeGreaterThan(widthOf(address) + 6);
    expect(forPlace).toBeGreaterThan(widthOf(place) + 6);
    // The columns and the 24 points for row numbers fill the page's whole width between the
    // margins.
    expect(others.reduce((sum, width) => sum + width, 24 + forAddress + forPlace)).toBeCloseTo(595.28 - 56);
  });

  it('if a table is too wide for the page, wraps long texts, but no numbers', () => {
    const columns = Array.from({ length: 16 }, (_, index) => ({ key: `${index}`, label: '', minWidth: 0 }));
    const number = '41.738.265/0001-79';
    const row = columns.map((_column, index) => (index % 2 ? number : 'Rua do Sol '.repeat(10)));
    const layout = planGridPdfLayout({ columns, rows: [row], filters: [] }, widthOf);
    expect(layout.fontSize).toBe(7);
    // The column needs 90 + 7 = 97 at normal size, thus 75.4 at 7 points. That is more than the 73
    // required here, because the columns with wrapping texts give up the space.
    expect(layout.columnWidths[1]).toBeGreaterThan((widthOf(number) * 7) / 9 + 2 * layout.cellPadding);
  });

  it('fits a table with 30 wide columns into the width of the page', () => {
    const sum = plan(...Array(30).fill(174)).columnWidths.reduce((total, width) => total + width, 24);
    expect(sum).toBeCloseTo(1190.55 - 56);
  });
});

it('makes the column of row numbers wide enough for a report with 1,000 rows', () => {
  const table = { columns: [columnOf(120, 0)], rows: Array(1000).fill(['']), filters: [] };
  // Four digits give 4 * 5.1 + 7 = 27.4, where the minimum of 24 would be too narrow.
  const layout = planGridPdfLayout(table, widthOf);
  // width of four digits at 9 points, plus the cell's padding
  expect(layout.rowNumberWidth).toBeGreaterThan(4 * 0.556 * 9 + 6);
});

describe('summarizeGridFilters', () => {
  // The full text gets exactly the given length, as the blank second filter is dropped and adds
  // nothing.
  const filter = (length: number) => [
    { label: 'Busca', value: 'x'.repeat(length - 'Busca: '.length) },
    { label: 'Status', value: ' ' },
  ];

  it('a report says that no filter is applied if all filters are empty', () => {
    expect(summarizeGridFilters([{ label: 'Busca', value: '' }]).compactText).toBe('Nenhum filtro aplicado');
  });

  it('shortens a report’s list of filters to 150 characters, and adds a page with all of them', () => {
    // The limit is inclusive: 150 characters still fit, 151 don't.
    expect(summarizeGridFilters(filter(150))).toMatchObject({ needsAppendix: false });
    const long = summarizeGridFilters(filter(151));
    expect(long.needsAppendix).toBe(true);
    expect(long.compactText).toBe(`${long.fullText.slice(0, 133)}… Ver detalhes.`);
    expect(long.filters).toHaveLength(1);
  });
});

describe('fitPngInBox', () => {
  // Builds just the start of a PNG: the signature, then width and height as big-endian numbers at
  // bytes 16 and 20, where `fitPngInBox` looks for them.
  const png = (width: number, height: number) => {
    const bytes = new Uint8Array(40);
    bytes.set([0x89, 0x50, 0x4e, 0x47]);
    new DataView(bytes.buffer).setUint32(16, width);
    new DataView(bytes.buffer).setUint32(20, height);
    return `data:image/png;base64,${btoa(String.fromCharCode(...bytes))}`;
  };
  const box = { width: 78, height: 32 };

  it('keeps the proportions of a logo in a PDF report, unless its size is unknown', () => {
    expect(fitPngInBox(png(1000, 200), box)).toEqual({ width: 78, height: 15.6 });
    // Small images are enlarged too: the factor is the smaller of 78 / 8 and 32 / 16, so 2.
    expect(fitPngInBox(png(8, 16), box)).toEqual({ width: 16, height: 32 });
    expect(fitPngInBox('data:image/png;base64,%%', box)).toEqual(box);
    // A width of 0 counts as unknown, as the scale would otherwise be a division by zero.
    expect(fitPngInBox(png(0, 16), box)).toEqual(box);
  });
});

it('prints question marks for emojis and other characters that PDF fonts lack', () => {
  expect(toPdfPrintableText('Ação “São João” — 10 € … a\u0303')).toBe('Ação “São João” — 10 € … ã');
  // "ę" decomposes into "e" and an accent, so its letter remains. "ł" has no such decomposition
  // and becomes a question mark.
  expect(toPdfPrintableText('Wałęsa → 😀')).toBe('Wa?esa ? ?');
  // The variation selector after the heart and the zero-width space are invisible, so they vanish
  // instead of adding question marks.
  expect(toPdfPrintableText('Rua\tA\r\n❤\uFE0F\u200B fim')).toBe('Rua A\n? fim');
});

const REPORT: GridPdfRequest = {
  title: 'Lojas',
  portalName: 'Norte',
  generatedBy: 'Ana',
  generatedAt: new Date(0),
  timezone: 'America/Sao_Paulo',
  columns: ['Nome', 'Cidade'].map((label) => ({ key: label, label })),
  rows: [
    ['Centro', 'Santos'],
    ['Praia', 'Itanhaém'],
  ],
  filters: [{ label: 'Status', value: 'Ativa' }],
  branding: { headerLogoDataUrl: null, footerMarkDataUrl: null, source: 'text' },
  filename: 'lojas.pdf',
};

it('prints a report’s title, filters, numbered rows, author and date', async () => {
  const document = await drawGridPdf(REPORT);
  // jsPDF counts pages from 1. The texts are found in the page's drawing commands, in the order in
  // which they were drawn.
  const texts = String(document.internal.pages[1]).matchAll(/\((.*?)\) Tj/g);
  expect(Array.from(texts, ([, text]) => text)).toEqual([
    ...['Tovalin', 'Norte', 'Lojas', 'Filtros: Status: Ativa'],
    ...['Nº', 'Nome', 'Cidade'],
    ...['1', 'Centro', 'Santos'],
    ...['2', 'Praia', 'Itanhaém'],
    'Gerado em 31/12/1969 21:00 · Fuso: America/Sao_Paulo | Usuário: Ana · Página 1 de 1',
    'Tovalin',
  ]);
});

it('adds pages to a report if its rows and its filters do not fit on one', async () => {
  const document = await drawGridPdf({
    ...REPORT,
    rows: Array.from({ length: 100 }, (_, index) => [`Loja ${index}`]),
    filters: Array.from({ length: 100 }, (_, index) => ({ label: `Filtro ${index}`, value: 'sim' })),
  });
  // Three pages for the table and three for the filters: the appendix holds 43 one-line filters on
  // its first page, 45 on the second and the other 12 on the third.
  expect(document.getNumberOfPages()).toBe(6);
});
