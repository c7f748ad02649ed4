/**
 * Chooses paper, column widths and type size of a grid report from its texts. All lengths are PDF points; text
 * widths are estimated, since the PDF writer does the real measuring and wrapping.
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

export function estimateGridColumnWidth(column: GridPdfColumn, index: number, rows: string[][]): number {
  const texts = [column.label, ...rows.slice(0, SAMPLED_ROWS).map((row) => row[index] ?? '')];
  const longest = Math.max(...texts.map((text) => text.length));
  const width = Math.max(longest * 3.6 + 12, (column.minWidth ?? 100) * 0.45);
  return Math.min(180, Math.max(42, width));
}

interface ReportTable {
  columns: GridPdfColumn[];
  rows: string[][];
  filters: GridPdfFilter[];
}

export function planGridPdfLayout({ columns, rows, filters }: ReportTable): GridPdfLayout {
  const widths = columns.map((column, index) => estimateGridColumnWidth(column, index, rows));
  const total = widths.reduce((sum, width) => sum + width, 0);
  const numberWidth = rowNumberWidth(rows.length);
  const fits = (pageWidth: number) => numberWidth + total <= pageWidth - 2 * PAGE_MARGIN;

  const pageFormat = fits(A4.long) ? 'a4' : 'a3';
  const isPortrait = fits(A4.short);
  const pageWidth = isPortrait ? A4.short : pageFormat === 'a4' ? A4.long : A3_LONG;
  // a table that is too wide for the largest page shrinks, but stays readable: its texts wrap more instead
  const scale = Math.min(1, (pageWidth - 2 * PAGE_MARGIN - numberWidth) / total);
  return {
    orientation: isPortrait ? 'portrait' : 'landscape',
    pageFormat,
    fontSize: Math.max(7, 9 * scale),
    cellPadding: Math.max(1.5, 3 * scale),
    rowNumberWidth: numberWidth,
    columnWidths: widths.map((width) => width * scale),
    filters: summarizeGridFilters(filters),
  };
}
