import { FIXED, ONE_LINE, WITH_CONTROLS } from './cellStyles';
import type { PlacedColumn } from './frame/columnLayout';

interface TableRowCellsProps<Row> {
  row: Row;
  columns: PlacedColumn<Row>[];
  offsets: (number | undefined)[];
}

/** Plain cells that take their looks from the table: hundreds of styled ones would hold up every new view. */
export function TableRowCells<Row>({ row, columns, offsets }: TableRowCellsProps<Row>) {
  return columns.map((column, index) => {
    const holds = column.hasControls ? WITH_CONTROLS : !column.wraps && ONE_LINE;
    return (
      <td
        key={column.key}
        className={[holds, column.isFixed && FIXED].filter(Boolean).join(' ')}
        // a press beside a button, or on one that can't be used now, wasn't meant for the row
        data-stop-propagation={column.hasControls}
        style={{ left: offsets[index], textAlign: column.align }}
      >
        {column.cell ? column.cell(row) : column.text(row)}
      </td>
    );
  });
}
