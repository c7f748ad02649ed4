import type { ReactNode } from 'react';
import { type CellText, formatCellValue, textOrDash } from '../../../../text/cells';
import { formatExportDateTime } from '../exports/files/exportTexts';

/**
 * A column of a list, and of the files exported from it while it is shown. Where the server sorts the list, `SortKey`
 * names the orders that it knows.
 */
export interface GridColumn<Row, SortKey extends string = string> {
  key: string;
  label: string;
  /** In pixels; as wide as the column is until somebody drags its edge. */
  minWidth: number;
  /** As narrow as people can make it, where it has a limit of its own. */
  leastWidth?: number;
  /** What the list is sorted by when the heading is pressed. */
  sortKey?: SortKey;
  /** What lists that are sorted here compare, where that isn't the text: dates go by their moment. */
  sortText?: (row: Row) => string;
  /** What the order upwards and the one downwards are called, where A to Z doesn't tell. */
  sortNames?: [upwards: string, downwards: string];
  align?: 'right' | 'center';
  /** The value in words: on the screen, when the pointer rests on it, and in exported files. */
  text: (row: Row) => string;
  /** Where the screen shows more than text. */
  cell?: (row: Row) => ReactNode;
  /** Where reports say it differently, such as dates in the time of São Paulo. */
  pdfText?: (row: Row) => string;
  /** Whole sentences take as many lines as they need. */
  wraps?: boolean;
}

/** A column that shows a member of the record as it is. */
export function plainColumn<Key extends string>(key: Key, label: string, minWidth: number) {
  return { key, label, minWidth, text: (row: Partial<Record<Key, CellText>>) => textOrDash(row[key]) };
}

/** A moment: screens tell it in the device's own time, reports in that of São Paulo. */
export function instantColumn<Key extends string>(key: Key, label: string, minWidth: number) {
  type Row = Partial<Record<Key, string | null>>;
  return {
    key,
    label,
    minWidth,
    text: (row: Row) => formatCellValue(row[key], 'datetime'),
    pdfText: (row: Row) => formatExportDateTime(row[key]),
  };
}

export const WIDTH_LIMITS = { min: 60, max: 600 };

export function clampColumnWidth(width: number, least = WIDTH_LIMITS.min): number {
  return Math.round(Math.min(WIDTH_LIMITS.max, Math.max(least, width)));
}

/** What a screen asks of its users' arrangement of columns. */
export interface ColumnRules {
  known: string[];
  /** Always shown, and always first. */
  pinned?: string[];
  /** Columns that have another key by now. */
  renamed?: Record<string, string>;
}

/** The known columns of a stored choice; null when it holds none, so that the default shows. */
export function readColumnChoice(stored: unknown, { known, pinned = [], renamed = {} }: ColumnRules) {
  if (!Array.isArray(stored)) return null;
  const keys = stored.map((key) => renamed[key] ?? key).filter((key) => known.includes(key));
  return keys.length > 0 ? [...new Set<string>([...pinned, ...keys])] : null;
}

/** The usable entries of stored widths. A column's own entry counts before that of one it took the place of. */
export function readColumnWidths(stored: unknown, { known, renamed = {} }: ColumnRules) {
  if (stored === null || typeof stored !== 'object' || Array.isArray(stored)) return null;
  const widths: Record<string, number> = {};
  for (const [key, width] of Object.entries(stored)) {
    const present = renamed[key] ?? key;
    const isUsable = width >= WIDTH_LIMITS.min && width <= WIDTH_LIMITS.max;
    if (typeof width !== 'number' || !isUsable || !known.includes(present)) continue;
    if (present === key || !(present in widths)) widths[present] = width;
  }
  return widths;
}

export function toggleColumn(visible: string[], key: string): string[] {
  return visible.includes(key) ? visible.filter((other) => other !== key) : [...visible, key];
}

/** Puts a column where another one stands. */
export function moveColumn(visible: string[], key: string, place: string): string[] {
  const [from, to] = [visible.indexOf(key), visible.indexOf(place)];
  if (from < 0 || to < 0) return visible;
  return visible.toSpliced(from, 1).toSpliced(to, 0, key);
}
