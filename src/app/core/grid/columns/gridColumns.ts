import type { ReactNode } from 'react';
import { type CellText, formatCellValue, textOrDash } from '../../../../text/cells';
import { formatExportDateTime } from '../exports/files/exportTexts';

/**
 * A column of a list, and of the files exported from it. `SortKey` limits the sort keys to those that the server knows.
 */
export interface GridColumn<Row, SortKey extends string = string> {
  key: string;
  label: string;
  /** In pixels. Also the initial width, until the user resizes the column. */
  minWidth: number;
  /** Minimum width in pixels when the user resizes the column. Default: `WIDTH_LIMITS.min`. */
  leastWidth?: number;
  /** Key by which a click on the heading sorts the list. */
  sortKey?: SortKey;
  /** Text to sort by in the browser, if it isn't `text`: dates need their ISO form. */
  sortText?: (row: Row) => string;
  /** Names of the ascending and descending order, if "A–Z" doesn't fit. */
  sortNames?: [upwards: string, downwards: string];
  align?: 'right' | 'center';
  /** Value as plain text, for cells, tooltips and exported files. */
  text: (row: Row) => string;
  /** Content of the cell, if it is more than text. */
  cell?: (row: Row) => ReactNode;
  /** Text for PDF reports, if it isn't `text`: dates use the time zone of São Paulo there. */
  pdfText?: (row: Row) => string;
  /** Wraps long text instead of cutting it off. */
  wraps?: boolean;
}

/** Column that shows a member of the record as plain text. */
export function createTextColumn<Key extends string>(key: Key, label: string, minWidth: number) {
  return { key, label, minWidth, text: (row: Partial<Record<Key, CellText>>) => textOrDash(row[key]) };
}

/** Column for date and time: in the device's time zone on screen, in that of São Paulo in PDF reports. */
export function createDateTimeColumn<Key extends string>(key: Key, label: string, minWidth: number) {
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

/** Rules for reading a user's stored columns. */
export interface ColumnRules {
  known: string[];
  /** Columns that are always shown first. */
  pinned?: string[];
  /** New keys of renamed columns, by old key. */
  renamed?: Record<string, string>;
}

/**
 * Returns the known columns of a stored choice, pinned ones first; null if there are none, so that the default applies.
 */
export function parseStoredColumns(stored: unknown, { known, pinned = [], renamed = {} }: ColumnRules) {
  if (!Array.isArray(stored)) return null;
  const keys = stored.map((key) => renamed[key] ?? key).filter((key) => known.includes(key));
  return keys.length > 0 ? [...new Set<string>([...pinned, ...keys])] : null;
}

/**
 * Returns the valid entries of stored widths. If a column has widths under its old and new key, the new key's applies.
 */
export function parseStoredWidths(stored: unknown, { known, renamed = {} }: ColumnRules) {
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

export function toggleColumnKey(visible: string[], key: string): string[] {
  return visible.includes(key) ? visible.filter((other) => other !== key) : [...visible, key];
}

export function moveColumnKey(visible: string[], key: string, targetKey: string): string[] {
  const [from, to] = [visible.indexOf(key), visible.indexOf(targetKey)];
  if (from < 0 || to < 0) return visible;
  return visible.toSpliced(from, 1).toSpliced(to, 0, key);
}
