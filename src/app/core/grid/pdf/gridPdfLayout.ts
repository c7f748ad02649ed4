/** Chooses paper size, column widths and font size of a PDF report. All lengths are in points. */
import {
  CELL_PADDING,
  computeColumnWidths,
  FONT_SIZE,
  type GridPdfColumn,
  type MeasureText,
  measureColumn,
  sumColumnWidths,
} from './gridPdfColumns';

export interface GridPdfFilter {
  label: string;
  value: string;
}

export interface GridFilterSummary {
  compactText: string;
  fullText: string;
  /** Filters that have a value. */
  filters: GridPdfFilter[];
  /** Whether the compact text is cut off, so that an extra page lists the filters in full. */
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

/** Width of the column with row numbers, so that the largest fits on one line. */
function getRowNumberColumnWidth(rowCount: number): number {
  return Math.max(24, String(rowCount).length * 5.1 + 7);
}

const A4 = { short: 595.28, long: 841.89 };
const A3_LONG = 1190.55;
const SMALLEST_FONT_SIZE = 7;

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

interface ReportTable {
  columns: GridPdfColumn[];
  rows: string[][];
  filters: GridPdfFilter[];
}

export function planGridPdfLayout(
  { columns, rows, filters }: ReportTable,
  widthOf: MeasureText,
): GridPdfLayout {
  const cellsOf = (index: number) => rows.map((row) => row[index] ?? '');
  const needs = columns.map((column, index) => measureColumn(column, cellsOf(index), widthOf));
  const total = sumColumnWidths(needs);
  const numberWidth = getRowNumberColumnWidth(rows.length);
  const fits = (pageWidth: number) => numberWidth + total <= pageWidth - 2 * PAGE_MARGIN;

  const pageFormat = fits(A4.long) ? 'a4' : 'a3';
  const isPortrait = fits(A4.short);
  const pageWidth = isPortrait ? A4.short : pageFormat === 'a4' ? A4.long : A3_LONG;
  const room = pageWidth - 2 * PAGE_MARGIN - numberWidth;
  // for a table too wide for the largest page, the font shrinks to a readable minimum, and texts wrap more
  const scale = Math.min(1, room / total);
  const fontSize = Math.max(SMALLEST_FONT_SIZE, FONT_SIZE * scale);
  return {
    orientation: isPortrait ? 'portrait' : 'landscape',
    pageFormat,
    fontSize,
    cellPadding: Math.max(1.5, CELL_PADDING * scale),
    rowNumberWidth: numberWidth,
    columnWidths: computeColumnWidths(needs, room, fontSize / FONT_SIZE),
    filters: summarizeGridFilters(filters),
  };
}
