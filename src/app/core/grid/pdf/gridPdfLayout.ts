/**
 * Chooses paper, column widths and type size of a grid report from its texts. All lengths are PDF points. How wide
 * texts are is estimated where they may wrap; words must not, so the PDF writer measures them.
 */

export interface GridPdfColumn {
  key: string;
  label: string;
  /** As on the screen, in pixels. */
  minWidth?: number;
}

export interface GridPdfFilter {
  label: string;
  value: string;
}

export interface GridFilterSummary {
  compactText: string;
  fullText: string;
  /** Those that hold something. */
  filters: GridPdfFilter[];
  /** The compact text is cut: the filters are listed in full on a page of their own. */
  needsAppendix: boolean;
}

export interface GridPdfLayout {
  orientation: 'portrait' | 'landscape';
  pageFormat: 'a4' | 'a3';
  fontSize: number;
  cellPadding: number;
  rowNumberWidth: number;
  columnWidths: number[];
  filters: GridFilterSummary;
}

export const PAGE_MARGIN = 28;

/** The column "Nº" before the others: its largest number stands on one line. */
function rowNumberWidth(rowCount: number): number {
  return Math.max(24, String(rowCount).length * 5.1 + 7);
}

const A4 = { short: 595.28, long: 841.89 };
const A3_LONG = 1190.55;

const SUMMARY_LIMIT = 150;
const SUMMARY_CUT = 133;

export function summarizeGridFilters(filters: GridPdfFilter[]): GridFilterSummary {
  const kept = filters
    .map(({ label, value }) => ({ label: label.trim(), value: value.trim() }))
    .filter(({ label, value }) => label && value);
  const fullText =
    kept.map(({ label, value }) => `${label}: ${value}`).join(' · ') || 'Nenhum filtro aplicado';
  const needsAppendix = fullText.length > SUMMARY_LIMIT;
  const compactText = needsAppendix ? `${fullText.slice(0, SUMMARY_CUT).trimEnd()}… Ver detalhes.` : fullText;
  return { compactText, fullText, filters: kept, needsAppendix };
}

/** The first rows are enough to tell how wide a column's texts are. */
const SAMPLED_ROWS = 50;

function estimateColumnWidth({ minWidth = 100 }: GridPdfColumn, texts: string[]): number {
  const longest = Math.max(...texts.map((text) => text.length));
  return Math.min(180, Math.max(42, longest * 3.6 + 12, minWidth * 0.45));
}

export const FONT_SIZE = 9;
const SMALLEST_FONT_SIZE = 7;
const CELL_PADDING = 3;

/** How wide a text is in the letters of a cell at their full size, or in those of a heading. */
export type TextRuler = (text: string, isHeading: boolean) => number;

/** Nothing that somebody reads as one word is longer. */
const WIDEST_WORD = 260;
/** No letter is wider than this part of its size: most words are known to fit without being measured. */
const WIDEST_LETTER = 1.02;

/** What the longest word takes on one line: an address that is broken in the middle can't be told from two. */
function widestWord({ label }: GridPdfColumn, cells: string[], widthOf: TextRuler): number {
  let widest = 0;
  const measure = (text: string, isHeading: boolean) => {
    for (const word of text.split(/\s+/)) {
      if (word.length * FONT_SIZE * WIDEST_LETTER > widest)
        widest = Math.max(widest, widthOf(word, isHeading));
    }
  };
  measure(label, true);
  for (const cell of cells) measure(cell, false);
  return Math.min(WIDEST_WORD, widest + 2 * CELL_PADDING + 1);
}

/** What the sampled texts take when none of them wraps. */
function widestLine({ label }: GridPdfColumn, texts: string[], widthOf: TextRuler): number {
  const lines = texts.flatMap((text) => text.split('\n')).map((line) => widthOf(line, false));
  return Math.max(widthOf(label, true), ...lines) + 2 * CELL_PADDING + 1;
}

interface ColumnNeeds {
  /** What keeps its longest word on one line. */
  word: number;
  width: number;
}

/** Letters shrink only so far. Below that, texts that can wrap make room before words are broken. */
function shrunkWidths(needs: ColumnNeeds[], room: number, letterScale: number): number[] {
  const words = sumOf(needs.map(({ word }) => word)) * letterScale;
  const wrapping = sumOf(needs.map(({ word, width }) => width - word)) || 1;
  const left = Math.max(0, room - words);
  return needs.map(({ word, width }) => word * letterScale + (left * (width - word)) / wrapping);
}

const sumOf = (lengths: number[]) => lengths.reduce((sum, length) => sum + length, 0);

interface ReportTable {
  columns: GridPdfColumn[];
  rows: string[][];
  filters: GridPdfFilter[];
}

export function planGridPdfLayout(
  { columns, rows, filters }: ReportTable,
  widthOf: TextRuler,
): GridPdfLayout {
  const needs = columns.map((column, index) => {
    const cells = rows.map((row) => row[index] ?? '');
    const sample = cells.slice(0, SAMPLED_ROWS);
    const word = widestWord(column, cells, widthOf);
    const width = Math.max(estimateColumnWidth(column, [column.label, ...sample]), word);
    return { word, width, lack: Math.max(0, widestLine(column, sample, widthOf) - width) };
  });
  const total = sumOf(needs.map(({ width }) => width));
  const numberWidth = rowNumberWidth(rows.length);
  const fits = (pageWidth: number) => numberWidth + total <= pageWidth - 2 * PAGE_MARGIN;

  const pageFormat = fits(A4.long) ? 'a4' : 'a3';
  const isPortrait = fits(A4.short);
  const pageWidth = isPortrait ? A4.short : pageFormat === 'a4' ? A4.long : A3_LONG;
  // a table that is too wide for the largest page shrinks, but stays readable: its texts wrap more instead
  const room = pageWidth - 2 * PAGE_MARGIN - numberWidth;
  const scale = Math.min(1, room / total);
  const fontSize = Math.max(SMALLEST_FONT_SIZE, FONT_SIZE * scale);
  const widths =
    scale < 1 ? shrunkWidths(needs, room, fontSize / FONT_SIZE) : needs.map(({ width }) => width);
  // what is left goes to the columns whose texts would wrap, and then to all
  const lacking = sumOf(needs.map(({ lack }) => lack));
  const share = Math.min(1, Math.max(0, room - total) / (lacking || 1));
  const stretch = room / (sumOf(widths) + lacking * share);
  return {
    orientation: isPortrait ? 'portrait' : 'landscape',
    pageFormat,
    fontSize,
    cellPadding: Math.max(1.5, CELL_PADDING * scale),
    rowNumberWidth: numberWidth,
    columnWidths: needs.map(({ lack }, index) => ((widths[index] ?? 0) + lack * share) * stretch),
    filters: summarizeGridFilters(filters),
  };
}
