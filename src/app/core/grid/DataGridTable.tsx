import { Alert, Table, TableBody, TableCell, TableContainer, TableHead, TableRow } from '@mui/material';
import { useVirtualizer } from '@tanstack/react-virtual';
import { useRef } from 'react';
import type { TableColumn } from './gridColumns';
import { type RowAction, RowActions } from './RowActions';

interface DataGridTableProps<Row> {
  /** Names the table for those who don't see the heading above it. */
  label: string;
  columns: TableColumn<Row>[];
  rows: Row[];
  rowKey: (row: Row) => string;
  /** What can be done with a row; false stands for what this user may not do. */
  rowActions: (row: Row) => (RowAction | false)[];
  /** The column of buttons stands after the others. */
  actionsLast?: boolean;
  /** In pixels; the columns' own widths count as well. */
  minWidth?: number;
  /** Stands in for the rows when there are none. */
  emptyText: string;
}

export const ACTIONS_WIDTH = 104;
const ESTIMATED_ROW_HEIGHT = 49;

/** A table that scrolls inside the page under its fixed header and draws only the rows that are seen. */
export function DataGridTable<Row>(props: DataGridTableProps<Row>) {
  const { label, columns, rows, rowKey, rowActions, actionsLast = false, minWidth = 0, emptyText } = props;
  const container = useRef<HTMLDivElement>(null);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => container.current,
    estimateSize: () => ESTIMATED_ROW_HEIGHT,
    overscan: 10,
  });
  const drawn = virtualizer.getVirtualItems();
  const heightAbove = drawn[0]?.start ?? 0;
  const heightBelow = virtualizer.getTotalSize() - (drawn.at(-1)?.end ?? 0);

  const actions: TableColumn<Row> = {
    key: 'acoes',
    label: 'Ações',
    minWidth: ACTIONS_WIDTH,
    cell: (row) => <RowActions actions={rowActions(row)} />,
  };
  const shown = actionsLast ? [...columns, actions] : [actions, ...columns];
  const widths = shown.map((column) => column.minWidth);
  const ownWidth = widths.reduce((sum, width) => sum + width);
  // the widest column takes whatever room is left over
  const flexible = widths.indexOf(Math.max(...widths));

  return (
    <TableContainer
      ref={container}
      // takes the focus when a row has gone with it
      tabIndex={-1}
      sx={{
        containerType: 'inline-size',
        // on wide screens the page around it sets the limit
        maxHeight: { xs: '70dvh', md: 'none' },
        bgcolor: 'background.paper',
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
      }}
    >
      <Table
        stickyHeader
        size="small"
        aria-label={label}
        aria-rowcount={rows.length + 1}
        sx={{ tableLayout: 'fixed', minWidth: Math.max(minWidth, ownWidth) }}
      >
        <TableHead>
          <TableRow>
            {shown.map((column, index) => (
              <TableCell key={column.key} sx={{ width: index === flexible ? undefined : column.minWidth }}>
                {column.label}
              </TableCell>
            ))}
          </TableRow>
        </TableHead>
        <TableBody>
          {rows.length === 0 && (
            <TableRow>
              <TableCell colSpan={shown.length}>
                <Alert severity="info" sx={IN_VIEW}>
                  {emptyText}
                </Alert>
              </TableCell>
            </TableRow>
          )}
          <Spacer height={heightAbove} />
          {drawn.map(({ index }) => {
            const row = rows[index];
            return (
              row && (
                <TableRow
                  key={rowKey(row)}
                  ref={virtualizer.measureElement}
                  data-index={index}
                  aria-rowindex={index + 2}
                  hover
                  sx={{ bgcolor: index % 2 ? 'action.hover' : undefined }}
                >
                  {shown.map((column) => (
                    <TableCell key={column.key} sx={{ overflow: 'hidden', textOverflow: 'ellipsis' }}>
                      {column.cell(row)}
                    </TableCell>
                  ))}
                </TableRow>
              )
            );
          })}
          <Spacer height={heightBelow} />
        </TableBody>
      </Table>
    </TableContainer>
  );
}

/** As wide as what is seen of the table, wherever it is scrolled to. */
const IN_VIEW = { position: 'sticky', left: 16, maxWidth: 'calc(100cqw - 32px)' };

/** Keeps the room of the rows that aren't drawn, so that the scroll bar tells the truth. */
function Spacer({ height }: { height: number }) {
  return height > 0 && <tr aria-hidden style={{ height }} />;
}
