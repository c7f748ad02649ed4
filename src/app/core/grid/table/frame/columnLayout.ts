/** Where the columns of a table stand and how wide they are. */
import type { GridColumn } from '../../columns/gridColumns';
import { WINDOW_WIDTH } from './useWindowWidth';

export interface PlacedColumn<Row> extends GridColumn<Row> {
  /** It stands before the columns that people arrange, and stays in view when these are scrolled. */
  isFixed?: boolean;
  /** It holds buttons or boxes, which need no room around them. */
  hasControls?: boolean;
}

export interface ColumnLayout {
  /** As CSS lengths. */
  widths: string[];
  tableWidth: string;
  /** How far from the left edge each fixed column stays, in pixels. */
  offsets: (number | undefined)[];
  fixedWidth: number;
}

/**
 * A width that somebody has chosen is kept to the pixel. The other columns share whatever room the window has to
 * spare, the wide ones more than the narrow ones; without any, the last column takes it all.
 */
export function layOutColumns<Row>(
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
  const tableWidth = `max(${ownWidth}px, ${minTableWidth}px, ${WINDOW_WIDTH})`;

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
