/**
 * How wide the columns of a grid report are, in PDF points. How wide texts are is estimated where they may wrap; words
 * must not, so the PDF writer measures them.
 */

export interface GridPdfColumn {
  key: string;
  label: string;
  /** As on the screen, in pixels. */
  minWidth?: number;
}

/** The first rows are enough to tell how wide a column's texts are. */
const SAMPLED_ROWS = 50;

function estimateColumnWidth({ minWidth = 100 }: GridPdfColumn, texts: string[]): number {
  const longest = Math.max(...texts.map((text) => text.length));
  return Math.min(180, Math.max(42, longest * 3.6 + 12, minWidth * 0.45));
}

export const FONT_SIZE = 9;
export const CELL_PADDING = 3;

/** How wide a text is in the letters of a cell at their full size, or in those of a heading. */
export type TextRuler = (text: string, isHeading: boolean) => number;

/** The width of the longest word that a column is widened for. */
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
  /** What it would take beyond its width for none of its texts to wrap. */
  lack: number;
}

export function columnNeeds(column: GridPdfColumn, cells: string[], widthOf: TextRuler): ColumnNeeds {
  const sample = cells.slice(0, SAMPLED_ROWS);
  const word = widestWord(column, cells, widthOf);
  const width = Math.max(estimateColumnWidth(column, [column.label, ...sample]), word);
  return { word, width, lack: Math.max(0, widestLine(column, sample, widthOf) - width) };
}

export const neededWidth = (needs: ColumnNeeds[]): number => sumOf(needs.map(({ width }) => width));

/** All of the room is used: what is left goes to the columns whose texts would wrap, and then to all. */
export function columnWidths(needs: ColumnNeeds[], room: number, letterScale: number): number[] {
  const left = room - neededWidth(needs);
  const widths = left < 0 ? shrunkWidths(needs, room, letterScale) : needs.map(({ width }) => width);
  const lacking = sumOf(needs.map(({ lack }) => lack));
  const share = Math.min(1, Math.max(0, left) / (lacking || 1));
  const stretch = room / (sumOf(widths) + lacking * share);
  return needs.map(({ lack }, index) => ((widths[index] ?? 0) + lack * share) * stretch);
}

/** Letters shrink only so far. Below that, texts that can wrap make room before words are broken. */
function shrunkWidths(needs: ColumnNeeds[], room: number, letterScale: number): number[] {
  const words = sumOf(needs.map(({ word }) => word)) * letterScale;
  const wrapping = sumOf(needs.map(({ word, width }) => width - word)) || 1;
  const left = Math.max(0, room - words);
  return needs.map(({ word, width }) => word * letterScale + (left * (width - word)) / wrapping);
}

const sumOf = (lengths: number[]) => lengths.reduce((sum, length) => sum + length, 0);
