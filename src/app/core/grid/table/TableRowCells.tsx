import { FIXED, ONE_LINE, WITH_CONTROLS } from './cellStyles';
import type { PlacedColumn } from './frame/columnLayout';

interface TableRowCellsProps<Row> {
  row: Row;
  columns: PlacedColumn<Row>[];
  offsets: (number | undefined)[];
}

/** Uses plain `td` elements with styles of the table: hundreds of styled components would slow down every update. */
export function TableRowCells<Row>({ row, columns, offsets }: TableRowCellsProps<Row>) {
  return columns.map((column, index) => {
    const holds = column.hasControls ? WITH_CONTROLS : !column.wraps && ONE_LINE;
    return (
      <td
        key={column.key}
        className={[holds, column.isFixed && FIXED].filter(Boolean).join(' ')}
        // a click beside a button, or on a disabled one, doesn't open the row
        data-stop-propagation={column.hasControls}
        style={{ left: offsets[index], textAlign: column.align }}
      >
        {column.cell ? column.cell(row) : column.text(row)}
      </td>
    );
  });
}
