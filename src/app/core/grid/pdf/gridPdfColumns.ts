/**
 * Computes the column widths of a PDF report, in points. The widths of texts that may wrap are estimated; words must
 * not be broken, so they are measured.
 */

export interface GridPdfColumn {
  key: string;
  label: string;
  /** Minimum width on the screen, in pixels. */
  minWidth?: number;
}

/** Number of rows that are sampled to estimate the width of a column's texts. */
const SAMPLED_ROWS = 50;

function estimateColumnWidth({ minWidth = 100 }: GridPdfColumn, texts: string[]): number {
  const longest = Math.max(...texts.map((text) => text.length));
  return Math.min(180, Math.max(42, longest * 3.6 + 12, minWidth * 0.45));
}

export const FONT_SIZE = 9;
export const CELL_PADDING = 3;

/** Measures the width of a text in the font of headings or of cells, at its normal size. */
export type MeasureText = (text: string, isHeading: boolean) => number;

/** Maximum width to which a column grows for its longest word. */
const MAX_WORD_WIDTH = 260;
/** Width of the widest letter, relative to the font size. Words that fit by this estimate needn't be measured. */
const WIDEST_LETTER_RATIO = 1.02;

/** Returns the width that keeps the longest word on one line, as a broken e-mail address looks like two. */
function measureWidestWord({ label }: GridPdfColumn, cells: string[], widthOf: MeasureText): number {
  let widest = 0;
  const measure = (text: string, isHeading: boolean) => {
    for (const word of text.split(/\s+/)) {
      if (word.length * FONT_SIZE * WIDEST_LETTER_RATIO > widest)
        widest = Math.max(widest, widthOf(word, isHeading));
    }
  };
  measure(label, true);
  for (const cell of cells) measure(cell, false);
  return Math.min(MAX_WORD_WIDTH, widest + 2 * CELL_PADDING + 1);
}

/** Returns the width at which none of the sampled texts wraps. */
function measureWidestLine({ label }: GridPdfColumn, texts: string[], widthOf: MeasureText): number {
  const lines = texts.flatMap((text) => text.split('\n')).map((line) => widthOf(line, false));
  return Math.max(widthOf(label, true), ...lines) + 2 * CELL_PADDING + 1;
}

interface ColumnMeasures {
  /** Width that keeps the longest word on one line. */
  wordWidth: number;
  width: number;
  /** Additional width at which none of the texts would wrap. */
  missingWidth: number;
}

export function measureColumn(column: GridPdfColumn, cells: string[], widthOf: MeasureText): ColumnMeasures {
  const sample = cells.slice(0, SAMPLED_ROWS);
  const word = measureWidestWord(column, cells, widthOf);
  const width = Math.max(estimateColumnWidth(column, [column.label, ...sample]), word);
  return {
    wordWidth: word,
    width,
    missingWidth: Math.max(0, measureWidestLine(column, sample, widthOf) - width),
  };
}

export const sumColumnWidths = (needs: ColumnMeasures[]): number =>
  sumNumbers(needs.map(({ width }) => width));

/** Distributes the page's whole width: free space goes first to columns whose texts would wrap, then to all. */
export function computeColumnWidths(needs: ColumnMeasures[], room: number, letterScale: number): number[] {
  const left = room - sumColumnWidths(needs);
  const widths = left < 0 ? shrinkColumnWidths(needs, room, letterScale) : needs.map(({ width }) => width);
  const lacking = sumNumbers(needs.map(({ missingWidth }) => missingWidth));
  const share = Math.min(1, Math.max(0, left) / (lacking || 1));
  const stretch = room / (sumNumbers(widths) + lacking * share);
  return needs.map(({ missingWidth: lack }, index) => ((widths[index] ?? 0) + lack * share) * stretch);
}

/**
 * Fits the columns into a page that is too narrow. Columns whose texts can wrap shrink first, so that no word is
 * broken.
 */
function shrinkColumnWidths(needs: ColumnMeasures[], room: number, letterScale: number): number[] {
  const words = sumNumbers(needs.map(({ wordWidth }) => wordWidth)) * letterScale;
  const wrapping = sumNumbers(needs.map(({ wordWidth: word, width }) => width - word)) || 1;
  const left = Math.max(0, room - words);
  return needs.map(({ wordWidth: word, width }) => word * letterScale + (left * (width - word)) / wrapping);
}

const sumNumbers = (lengths: number[]) => lengths.reduce((sum, length) => sum + length, 0);
