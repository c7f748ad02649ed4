/*
 * Draws a table's header and sets its column widths, around a body passed in as `children`. The
 * widths come from `arrangement` or, during a drag, from `useColumnResizing`.
 * `computeColumnLayout` turns them into CSS lengths for the `col` elements and into left offsets
 * for the fixed headings. A drag changes state only in here, so the `children` element stays the
 * same and React can skip the body until the release.
 */
import { Table, TableHead, TableRow } from '@mui/material';
import type { ReactNode } from 'react';
import type { TableColumns } from '../../columns/useGridColumns';
import type { TableRows } from '../../lists/gridList';
import { CAPITAL_STYLES, TABLE_STYLES } from '../cellStyles';
import { computeColumnLayout, type PlacedColumn } from './columnLayout';
import { HeaderCell } from './HeaderCell';
import { useColumnResizing } from './useColumnResizing';

interface TableWithHeaderProps<Row> {
  label: string;
  rowCount: number;
  columns: PlacedColumn<Row>[];
  arrangement: TableColumns<Row>;
  order: Pick<TableRows<Row>, 'sort' | 'sortBy'>;
  minWidth?: number;
  hasCapitalHeadings?: boolean;
  /** Content of headings that show more than their label, by column key. */
  headings?: Record<string, ReactNode>;
  /** The table's body. It doesn't re-render while the user resizes a column. */
  children: ReactNode;
}

/** Table with header and column widths; its rows are passed as `children`. */
export function TableWithHeader<Row>(props: TableWithHeaderProps<Row>) {
  const {
    label,
    rowCount,
    columns,
    arrangement,
    order,
    minWidth,
    hasCapitalHeadings,
    headings = {},
    children,
  } = props;
  const { widths = {}, resize, move } = arrangement;
  // Without `resize`, `grip` is undefined and the headings get no handle.
  const { dragged, grip } = useColumnResizing(columns, resize);
  // The widths of a drag replace the stored ones instead of being merged with them, as a drag
  // measures every column that isn't fixed. Columns without an entry fall back to their
  // `minWidth`.
  const chosen = dragged ?? widths;
  const layout = computeColumnLayout(columns, chosen, minWidth);

  // `layout` is matched by index, so `col` elements and headings must both come from `columns` in
  // the same order. The header counts as a row: 50 rows give an `aria-rowcount` of 51.
  return (
    <Table
      stickyHeader
      size="small"
      aria-label={label}
      aria-rowcount={rowCount + 1}
      sx={hasCapitalHeadings ? CAPITAL_STYLES : TABLE_STYLES}
      style={{ width: layout.tableWidth }}
    >
      <colgroup>
        {columns.map(({ key }, index) => (
          <col key={key} style={{ width: layout.widths[index] }} />
        ))}
      </colgroup>
      <TableHead>
        <TableRow>
          {columns.map((column, index) => (
            <HeaderCell
              key={column.key}
              column={column}
              width={chosen[column.key]}
              offset={layout.offsets[index]}
              content={headings[column.key]}
              {...order}
              move={move}
              grip={grip}
            />
          ))}
        </TableRow>
      </TableHead>
      {children}
    </Table>
  );
}
