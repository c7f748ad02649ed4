import type { ReactNode } from 'react';

export interface TableColumn<Row> {
  key: string;
  label: string;
  /** In pixels. */
  minWidth: number;
  cell: (row: Row) => ReactNode;
}

/** A column of a grid that people arrange and export. */
export interface GridColumnDefinition<Row> extends TableColumn<Row> {
  /** What spreadsheets and reports say in place of the cell. */
  exportValue: (row: Row) => string;
}

/** The known columns of a stored choice; null when it holds none, so that the default shows. */
export function validateColumnChoice(stored: unknown, known: readonly string[]): string[] | null {
  if (!Array.isArray(stored)) return null;
  const kept = stored.filter((key) => known.includes(key));
  return kept.length > 0 ? kept : null;
}

export function toggleColumn(visible: string[], key: string): string[] {
  return visible.includes(key) ? visible.filter((other) => other !== key) : [...visible, key];
}

export function gridExportTable<Row>(rows: Row[], columns: GridColumnDefinition<Row>[]) {
  return {
    headers: columns.map((column) => column.label),
    rows: rows.map((row) => columns.map((column) => column.exportValue(row))),
  };
}
