import { Box, TableCell, TableSortLabel } from '@mui/material';
import type { DragEvent, ReactNode } from 'react';
import type { GridSort } from '../../lists/gridList';
import { ONE_LINE } from '../cellStyles';
import type { PlacedColumn } from './columnLayout';
import { type GripHandlers, ResizeGrip } from './ResizeGrip';

interface HeaderCellProps<Row> {
  column: PlacedColumn<Row>;
  /** In pixels, when somebody has chosen it. */
  width?: number;
  /** How far from the left edge a fixed column stays. */
  offset?: number;
  /** In place of the label. */
  content?: ReactNode;
  sort?: GridSort;
  sortBy?: (key: string) => void;
  move?: (key: string, place: string) => void;
  /** Absent where nobody arranges the widths. */
  grip?: GripHandlers;
}

export function HeaderCell<Row>(props: HeaderCellProps<Row>) {
  const { column, width = column.minWidth, offset, content, sort, sortBy, move, grip } = props;
  const { key, label, align, isFixed, sortKey, wraps, leastWidth } = column;
  const isSorted = sortKey !== undefined && sort?.key === sortKey;

  function drop(event: DragEvent) {
    event.preventDefault();
    const dropped = event.dataTransfer.getData('text/plain');
    if (dropped !== key) move?.(dropped, key);
  }

  const isMovable = move !== undefined && !isFixed;
  return (
    <TableCell
      data-column={isFixed ? undefined : key}
      align={align}
      padding={content ? 'none' : undefined}
      sortDirection={isSorted ? sort.direction : false}
      onDragOver={isMovable ? (event) => event.preventDefault() : undefined}
      onDrop={isMovable ? drop : undefined}
      style={{ left: offset }}
      // a fixed one stays above the headings that pass under it
      sx={{ zIndex: isFixed ? 3 : undefined }}
    >
      <Box
        draggable={isMovable}
        onDragStart={(event) => event.dataTransfer.setData('text/plain', key)}
        className={content || wraps ? undefined : ONE_LINE}
        sx={{ cursor: isMovable ? 'grab' : undefined }}
      >
        {content ??
          (sortKey !== undefined && sortBy ? (
            <TableSortLabel
              active={isSorted}
              direction={isSorted ? sort.direction : 'asc'}
              onClick={() => sortBy(sortKey)}
            >
              <span className={wraps ? undefined : ONE_LINE}>{label}</span>
            </TableSortLabel>
          ) : (
            label
          ))}
      </Box>
      {grip && !isFixed && <ResizeGrip {...{ label, width, leastWidth }} {...grip} />}
    </TableCell>
  );
}
