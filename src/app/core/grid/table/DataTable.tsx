import { Alert, TableBody, TableCell, TableRow, useMediaQuery } from '@mui/material';
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { Fragment, type ReactNode, useEffect, useRef } from 'react';
import type { TableRows } from '../lists/gridList';
import { openOnPress } from '../openOnPress';
import { layOutColumns } from './frame/columnLayout';
import { TableFrame } from './frame/TableFrame';
import { TableViewport } from './frame/TableViewport';
import { WINDOW_WIDTH } from './frame/useWindowWidth';
import { type ColumnChoice, placeColumns, SELECTION_KEY } from './placeColumns';
import { PageBox } from './SelectionBoxes';
import { TableRowCells } from './TableRowCells';

export interface DataTableProps<Row> extends ColumnChoice<Row> {
  /** Names the table for those who don't see the heading above it. */
  label: string;
  list: TableRows<Row>;
  rowKey: (row: Row) => string;
  /** Makes the whole row the way to its record. */
  onOpen?: (row: Row) => void;
  /** Where people only choose: a press anywhere in a row does it. */
  selectsOnPress?: boolean;
  hasCapitalHeadings?: boolean;
  /** In pixels; the columns' own widths count as well. */
  minWidth?: number;
  /** Where the page around it sets no limit, as in a dialog. */
  maxHeight?: string;
  /** Stands in for the rows when there are none. */
  emptyText: ReactNode;
}

type Pressed<Row> = Pick<DataTableProps<Row>, 'selection' | 'onOpen' | 'selectsOnPress'>;

/** What a press anywhere in a row or card does. One that can't be chosen doesn't react. */
export function pressOn<Row>(row: Row, { selection, onOpen, selectsOnPress }: Pressed<Row>) {
  const press = selectsOnPress ? !selection?.refusalOf?.(row) && selection?.toggle : onOpen;
  return press ? () => press(row) : undefined;
}

const ESTIMATED_ROW_HEIGHT = 45;

/** A table that scrolls inside the page under its fixed header and draws only the rows that are seen or in use. */
export function DataTable<Row>(props: DataTableProps<Row>) {
  const { label, list, columns, rowKey, selection, minWidth, maxHeight, emptyText } = props;
  const { rows, view, isWaiting = false } = list;
  const container = useRef<HTMLDivElement>(null);
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => container.current,
    estimateSize: () => ESTIMATED_ROW_HEIGHT,
    overscan: 5,
    rangeExtractor: (range) => withRowInUse(defaultRangeExtractor(range), container.current, range.count),
  });
  const drawn = virtualizer.getVirtualItems();
  const heightBelow = virtualizer.getTotalSize() - (drawn.at(-1)?.end ?? 0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another view is what sends people to the top
  useEffect(() => {
    container.current?.scrollTo({ top: 0 });
  }, [view]);

  const placed = placeColumns(props, useMediaQuery('(pointer: coarse)'));
  const { offsets, fixedWidth } = layOutColumns(placed, columns.widths ?? {});
  const pageBox = selection && (
    // people press it for the page that is on its way, and would take the rows of the one before back
    <span inert={isWaiting}>
      <PageBox rows={rows} selection={selection} />
    </span>
  );
  return (
    <TableViewport {...{ container, fixedWidth, isWaiting, maxHeight }}>
      <TableFrame
        label={label}
        rowCount={rows.length}
        columns={placed}
        arrangement={columns}
        order={{ sort: list.sort, sortBy: list.sortBy }}
        minWidth={minWidth}
        hasCapitalHeadings={props.hasCapitalHeadings}
        headings={{ [SELECTION_KEY]: pageBox }}
      >
        <TableBody>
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
                  <Spacer height={start - (drawn[place - 1]?.end ?? 0)} />
                  <TableRow
                    ref={virtualizer.measureElement}
                    data-index={index}
                    data-odd={index % 2 === 1}
                    aria-rowindex={index + 2}
                    aria-selected={selection?.has(row)}
                    aria-disabled={Boolean(selection?.refusalOf?.(row)) || undefined}
                    // whoever removes one by the keyboard goes on at the next
                    tabIndex={-1}
                    {...openOnPress(pressOn(row, props))}
                  >
                    <TableRowCells row={row} columns={placed} offsets={offsets} />
                  </TableRow>
                </Fragment>
              )
            );
          })}
          <Spacer height={heightBelow} />
        </TableBody>
      </TableFrame>
    </TableViewport>
  );
}

/** The keys that scroll do nothing more once the row with the focus has gone. */
function withRowInUse(indexes: number[], table: HTMLElement | null, count: number): number[] {
  const row = document.activeElement?.closest<HTMLElement>('tr[data-index]');
  const index = row && table?.contains(row) ? Number(row.dataset.index) : count;
  return index < count ? [...new Set([...indexes, index])].sort((a, b) => a - b) : indexes;
}

/** As wide as what is seen of the table, wherever it is scrolled to. */
const IN_VIEW = { position: 'sticky', left: 16, maxWidth: `calc(${WINDOW_WIDTH} - 32px)` };

/** Keeps the room of the rows that aren't drawn, so that the scroll bar tells the truth. */
function Spacer({ height }: { height: number }) {
  return height > 0 && <tr aria-hidden style={{ height }} />;
}
