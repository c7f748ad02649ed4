import { Box, TableCell, TableSortLabel } from '@mui/material';
import type { DragEvent, ReactNode } from 'react';
import type { GridSort } from '../../lists/gridList';
import { ONE_LINE } from '../cellStyles';
import type { PlacedColumn } from './columnLayout';
import { ResizeHandle, type ResizeHandlers } from './ResizeHandle';

interface HeaderCellProps<Row> {
  column: PlacedColumn<Row>;
  /** Width in pixels, if the user has resized the column. */
  width?: number;
  /** Distance of a fixed column from the left edge, in pixels. */
  offset?: number;
  /** Replaces the label. */
  content?: ReactNode;
  sort?: GridSort;
  sortBy?: (key: string) => void;
  move?: (key: string, place: string) => void;
  /** Event handlers to resize the column, if users can. */
  grip?: ResizeHandlers;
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
      // without a label, screen readers announce the value of the resize handle as the column's name
      aria-label={content ? undefined : label}
      align={align}
      padding={content ? 'none' : undefined}
      sortDirection={isSorted ? sort.direction : false}
      onDragOver={isMovable ? (event) => event.preventDefault() : undefined}
      onDrop={isMovable ? drop : undefined}
      style={{ left: offset }}
      // in front of the other headings, which scroll behind this one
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
      {grip && !isFixed && <ResizeHandle {...{ label, width, leastWidth }} {...grip} />}
    </TableCell>
  );
}
