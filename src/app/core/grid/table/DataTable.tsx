import { Alert, TableBody, TableCell, TableRow, useMediaQuery } from '@mui/material';
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { Fragment, type ReactNode, useEffect, useRef } from 'react';
import { ignorePressesOnMovedRows } from '../../presses/unseenContent';
import { MAX_UNVIRTUALISED } from '../../widgets/lists/VirtualList';
import { getClickableProps } from '../getClickableProps';
import type { TableRows } from '../lists/gridList';
import { buildTableColumns, SELECTION_KEY, type TableColumnOptions } from './buildTableColumns';
import { computeColumnLayout } from './frame/columnLayout';
import { TableViewport } from './frame/TableViewport';
import { TableWithHeader } from './frame/TableWithHeader';
import { VIEWPORT_WIDTH } from './frame/useTableViewportWidth';
import { PageCheckbox } from './SelectionCheckboxes';
import { TableRowCells } from './TableRowCells';

export interface DataTableProps<Row> extends TableColumnOptions<Row> {
  /** Accessible name of the table. */
  label: string;
  list: TableRows<Row>;
  rowKey: (row: Row) => string;
  /** Opens a record when its row is clicked anywhere. */
  onOpen?: (row: Row) => void;
  /** Selects a row when it is clicked anywhere, in tables that only serve to select. */
  selectsOnPress?: boolean;
  hasCapitalHeadings?: boolean;
  /** Minimum width of the whole table in pixels, if its columns are narrower. */
  minWidth?: number;
  /** Maximum height as a CSS length, for tables in dialogs. On pages, the page limits the height. */
  maxHeight?: string;
  emptyText: ReactNode;
}

type RowPressOptions<Row> = Pick<DataTableProps<Row>, 'selection' | 'onOpen' | 'selectsOnPress'>;

/** Returns the click handler of a row or card, to select it or to open its record; undefined if neither is possible. */
export function getRowPressHandler<Row>(
  row: Row,
  { selection, onOpen, selectsOnPress }: RowPressOptions<Row>,
) {
  const press = selectsOnPress ? !selection?.refusalOf?.(row) && selection?.toggle : onOpen;
  return press ? () => press(row) : undefined;
}

const ESTIMATED_ROW_HEIGHT = 45;

/** Table that scrolls under a fixed header. Of a long one, only visible rows and the focused one are rendered. */
export function DataTable<Row>(props: DataTableProps<Row>) {
  const { label, list, columns, rowKey, selection, minWidth, maxHeight, emptyText } = props;
  const { rows, view, isWaiting = false } = list;
  const container = useRef<HTMLDivElement>(null);
  const isVirtualised = rows.length > MAX_UNVIRTUALISED;
  const virtualizer = useVirtualizer({
    enabled: isVirtualised,
    count: rows.length,
    getScrollElement: () => container.current,
    estimateSize: () => ESTIMATED_ROW_HEIGHT,
    overscan: 5,
    rangeExtractor: (range) =>
      includeFocusedRow(defaultRangeExtractor(range), container.current, range.count),
  });
  const drawn = isVirtualised
    ? virtualizer.getVirtualItems()
    : rows.map((_, index) => ({ index, start: 0, end: 0 }));
  const heightBelow = virtualizer.getTotalSize() - (drawn.at(-1)?.end ?? 0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls to the top whenever `view` changes
  useEffect(() => {
    container.current?.scrollTo({ top: 0 });
  }, [view]);

  const placed = buildTableColumns(props, useMediaQuery('(pointer: coarse)'));
  const { offsets, fixedWidth } = computeColumnLayout(placed, columns.widths ?? {});
  const pageBox = selection && (
    // disabled while the next page loads, as a click would still apply to the rows of the old one
    <span inert={isWaiting}>
      <PageCheckbox rows={rows} selection={selection} />
    </span>
  );
  return (
    <TableViewport {...{ container, fixedWidth, isWaiting, maxHeight }}>
      <TableWithHeader
        label={label}
        rowCount={rows.length}
        columns={placed}
        arrangement={columns}
        order={{ sort: list.sort, sortBy: list.sortBy }}
        minWidth={minWidth}
        hasCapitalHeadings={props.hasCapitalHeadings}
        headings={{ [SELECTION_KEY]: pageBox }}
      >
        {/* users wait for the rows that replace outdated ones, so these can be pressed at once */}
        <TableBody ref={isVirtualised || isWaiting ? undefined : ignorePressesOnMovedRows}>
          {rows.length === 0 && !isWaiting && (
            <TableRow>
              <TableCell colSpan={placed.length}>
                <Alert severity="info" sx={IN_VIEW}>
                  {emptyText}
                </Alert>
              </TableCell>
            </TableRow>
          )}
          {drawn.map(({ index, start }, place) => {
            const row = rows[index];
            return (
              row && (
                <Fragment key={rowKey(row)}>
                  <RowSpacer height={start - (drawn[place - 1]?.end ?? 0)} />
                  <TableRow
                    ref={virtualizer.measureElement}
                    data-index={index}
                    data-odd={index % 2 === 1}
                    aria-rowindex={index + 2}
                    aria-selected={selection?.has(row)}
                    aria-disabled={Boolean(selection?.refusalOf?.(row)) || undefined}
                    // focusable, so that the keyboard focus can move to the next row when one is removed
                    tabIndex={-1}
                    {...getClickableProps(getRowPressHandler(row, props))}
                  >
                    <TableRowCells row={row} columns={placed} offsets={offsets} />
                  </TableRow>
                </Fragment>
              )
            );
          })}
          <RowSpacer height={heightBelow} />
        </TableBody>
      </TableWithHeader>
    </TableViewport>
  );
}

/** Keeps the focused row rendered, as the keys for scrolling stop working without it. */
function includeFocusedRow(indexes: number[], table: HTMLElement | null, count: number): number[] {
  const row = document.activeElement?.closest<HTMLElement>('tr[data-index]');
  const index = row && table?.contains(row) ? Number(row.dataset.index) : count;
  return index < count ? [...new Set([...indexes, index])].sort((a, b) => a - b) : indexes;
}

/** Keeps the message in the visible part of a table that is scrolled sideways. */
const IN_VIEW = { position: 'sticky', left: 16, maxWidth: `calc(${VIEWPORT_WIDTH} - 32px)` };

/** Takes up the height of rows that aren't rendered, so that the scroll bar is right. */
function RowSpacer({ height }: { height: number }) {
  return height > 0 && <tr aria-hidden style={{ height }} />;
}
