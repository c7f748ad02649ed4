import { TableCell } from '@mui/material';
import { ONE_LINE } from './cellStyles';
import type { PlacedColumn } from './columnLayout';

interface TableRowCellsProps<Row> {
  row: Row;
  columns: PlacedColumn<Row>[];
  offsets: (number | undefined)[];
}

export function TableRowCells<Row>({ row, columns, offsets }: TableRowCellsProps<Row>) {
  return columns.map((column, index) => (
    <TableCell
      key={column.key}
      align={column.align}
      padding={column.hasControls ? 'none' : undefined}
      className={column.wraps || column.hasControls ? undefined : ONE_LINE}
      style={column.isFixed ? { position: 'sticky', left: offsets[index], zIndex: 1 } : undefined}
      sx={{ bgcolor: column.isFixed ? 'inherit' : undefined, px: column.hasControls ? 1 : undefined }}
    >
      {column.cell ? column.cell(row) : column.text(row)}
    </TableCell>
  ));
}
