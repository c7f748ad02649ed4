import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import type { GridColumn } from '../columns/gridColumns';
import type { GridSort } from './gridList';

/** Sorts rows by the text that `textIn` returns. Equal rows keep their order. */
export function sortRows<Row>(
  rows: Row[],
  { direction }: GridSort,
  textIn: (row: Row) => string | null | undefined,
): Row[] {
  const sign = direction === 'desc' ? -1 : 1;
  return rows
    .map((row) => ({ row, text: textIn(row) ?? '' }))
    .sort((a, b) => sign * ROUTINE_TEXT_COLLATOR.compare(a.text, b.text))
    .map(({ row }) => row);
}

/** Returns a function that sorts rows in the browser by the text of a column. */
export function createColumnSorter<Row>(columns: GridColumn<Row>[]) {
  return (rows: Row[], sort: GridSort): Row[] => {
    const column = columns.find(({ sortKey }) => sortKey === sort.key);
    return column ? sortRows(rows, sort, column.sortText ?? column.text) : rows;
  };
}
