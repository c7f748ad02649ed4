import { Alert, Box, Stack } from '@mui/material';
import { type ReactNode, useEffect, useRef } from 'react';
import { VirtualList } from '../../widgets/lists/VirtualList';
import type { TableRows } from '../lists/gridList';
import { LoadingOverlay } from '../lists/LoadingOverlay';
import { type CardDays, DayGroupedCards } from './DayGroupedCards';

interface CardListProps<Row> {
  label: string;
  list: TableRows<Row>;
  rowKey: (row: Row) => string;
  /** Stands in for the cards when there are none. */
  emptyText: ReactNode;
  /** Above them, and in view with the first. */
  tools?: ReactNode;
  /** Puts them under the days to which they belong. */
  byDay?: CardDays<Row>;
  children: (row: Row) => ReactNode;
}

/** The largest page of any list. One without pages may have thousands of rows. */
const MOST_DRAWN = 100;
/** In pixels, about. */
const CARD_HEIGHT = 250;

/** The rows of a list as cards, for windows that are too narrow for a table. */
export function CardList<Row>(props: CardListProps<Row>) {
  const { label, list, rowKey, emptyText, tools, byDay, children } = props;
  const { rows, view, isWaiting = false } = list;
  const top = useRef<HTMLDivElement>(null);
  const shownView = useRef(view);

  useEffect(() => {
    // what was there when the screen opened is read from the top of the screen, and whoever types what they look for
    // sees the top already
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
      ) : rows.length > MOST_DRAWN ? (
        <VirtualList {...{ label, rows, rowKey }} rowHeight={CARD_HEIGHT}>
          {children}
        </VirtualList>
      ) : (
        <Stack component="ul" aria-label={label} spacing={1.5} sx={{ listStyle: 'none', m: 0, p: 0 }}>
          {rows.map((row) => (
            // whoever removes one by the keyboard goes on at the next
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
