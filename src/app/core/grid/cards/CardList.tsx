import { Alert, Box, Stack } from '@mui/material';
import { type ReactNode, useEffect, useRef } from 'react';
import { ignorePressesOnMovedRows } from '../../presses/unseenContent';
import { MAX_UNVIRTUALISED, VirtualList } from '../../widgets/lists/VirtualList';
import type { TableRows } from '../lists/gridList';
import { LoadingOverlay } from '../lists/LoadingOverlay';
import { DayGroupedCards, type DayGrouping } from './DayGroupedCards';

interface CardListProps<Row> {
  label: string;
  list: TableRows<Row>;
  rowKey: (row: Row) => string;
  emptyText: ReactNode;
  /** Controls above the cards, such as sorting. */
  tools?: ReactNode;
  byDay?: DayGrouping<Row>;
  children: (row: Row) => ReactNode;
}

/** Estimated height in pixels, for virtualised lists. */
const CARD_HEIGHT = 250;

/** Shows the rows of a list as cards, on screens too narrow for a table. */
export function CardList<Row>(props: CardListProps<Row>) {
  const { label, list, rowKey, emptyText, tools, byDay, children } = props;
  const { rows, view, isWaiting = false } = list;
  const top = useRef<HTMLDivElement>(null);
  const shownView = useRef(view);

  useEffect(() => {
    // scrolls to the first card after a change of page, filters or sorting, but not when the screen opens
    if (shownView.current !== view) top.current?.scrollIntoView({ block: 'nearest' });
    shownView.current = view;
  }, [view]);

  if (rows.length === 0 && !isWaiting) return <Alert severity="info">{emptyText}</Alert>;
  return (
    <Box aria-busy={isWaiting} sx={{ position: 'relative' }}>
      <div ref={top} />
      {tools}
      {byDay ? (
        <DayGroupedCards {...{ list, rowKey }} {...byDay}>
          {children}
        </DayGroupedCards>
      ) : rows.length > MAX_UNVIRTUALISED ? (
        <VirtualList {...{ label, rows, rowKey }} rowHeight={CARD_HEIGHT}>
          {children}
        </VirtualList>
      ) : (
        <Stack
          ref={isWaiting ? undefined : ignorePressesOnMovedRows}
          component="ul"
          aria-label={label}
          spacing={1.5}
          sx={{ listStyle: 'none', m: 0, p: 0 }}
        >
          {rows.map((row) => (
            // focusable, so that the keyboard focus can move to the next card when one is removed
            <li key={rowKey(row)} tabIndex={-1}>
              {children(row)}
            </li>
          ))}
        </Stack>
      )}
      <LoadingOverlay isWaiting={isWaiting} />
    </Box>
  );
}
