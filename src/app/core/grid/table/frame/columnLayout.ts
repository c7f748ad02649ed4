/** Computes widths and positions of a table's columns. */
import type { GridColumn } from '../../columns/gridColumns';
import { VIEWPORT_WIDTH } from './useTableViewportWidth';

export interface PlacedColumn<Row> extends GridColumn<Row> {
  /** Stays in view on the left when the table is scrolled sideways. Users can't move it. */
  isFixed?: boolean;
  /** Contains buttons or checkboxes, which need no padding. */
  hasControls?: boolean;
}

export interface ColumnLayout {
  /** CSS lengths, one for each column. */
  widths: string[];
  tableWidth: string;
  /** Distance in pixels of each fixed column from the left edge; undefined for the others. */
  offsets: (number | undefined)[];
  fixedWidth: number;
}

/**
 * Columns that the user has resized keep their width. The others share the free space in proportion to their own width.
 * If all were resized, the last column gets it.
 */
export function computeColumnLayout<Row>(
  columns: PlacedColumn<Row>[],
  chosen: Record<string, number>,
  minTableWidth = 0,
): ColumnLayout {
  const known = columns.map((column) => chosen[column.key] ?? column.minWidth);
  const growing = columns.map((column, index) =>
    column.isFixed || column.hasControls || chosen[column.key] ? 0 : (known[index] ?? 0),
  );
  if (!growing.some(Boolean)) growing[columns.length - 1] = 1;
  const sum = (widths: number[]) => widths.reduce((total, width) => total + width, 0);
  const [ownWidth, growingWidth] = [sum(known), sum(growing)];
  const tableWidth = `max(${ownWidth}px, ${minTableWidth}px, ${VIEWPORT_WIDTH})`;

  let fixedWidth = 0;
  const offsets = columns.map((column, index) => {
    if (!column.isFixed) return undefined;
    const offset = fixedWidth;
    fixedWidth += known[index] ?? 0;
    return offset;
  });
  return {
    widths: known.map((width, index) => {
      const share = growing[index] ? growing[index] / growingWidth : 0;
      return share > 0 ? `calc(${width}px + (${tableWidth} - ${ownWidth}px) * ${share})` : `${width}px`;
    }),
    tableWidth,
    offsets,
    fixedWidth,
  };
}
