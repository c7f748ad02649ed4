import { Box } from '@mui/material';
import { type ReactNode, useCallback, useState } from 'react';
import { usePrinting } from './usePrinting';

interface LongListProps<Row> {
  label: string;
  rows: readonly Row[];
  rowKey: (row: Row) => string;
  /** About how high a row is: rows that nobody has seen yet leave as much room. */
  rowHeight: number;
  /** The rows to which somebody comes, or returns: they are always there. See `useReturnPlace`. */
  seen?: ReadonlySet<string>;
  /** Other things fill the window first, so that not even the first rows are needed from the start. */
  startsBelow?: boolean;
  /** How many rows lie side by side: up to four. */
  columns?: number;
  testId?: string;
  children: (row: Row) => ReactNode;
}

/** Fills whole lines, however many rows lie side by side. */
const STRETCH = 12;
const GAP = 8;

/** Rows that may be thousands, of any height, in whatever scrolls them: only those near the view are drawn. */
export function LongList<Row>(props: LongListProps<Row>) {
  const { label, rows, rowKey, rowHeight, seen, columns = 1, testId, children } = props;
  const { startsBelow = false } = props;
  // paper shows every row, and pictures that it came too early for load afterwards
  const { wasPrinted } = usePrinting();
  const isSeen = (row: Row) => seen?.has(rowKey(row)) ?? false;
  const starts = Array.from({ length: Math.ceil(rows.length / STRETCH) }, (_, index) => index * STRETCH);
  return (
    <Box role="list" aria-label={label} data-testid={testId}>
      {starts.map((start) => (
        <Stretch
          key={start}
          isFirst={start === 0 && !startsBelow}
          isKept={wasPrinted || rows.slice(start, start + STRETCH).some(isSeen)}
          height={(rowHeight + GAP) * Math.ceil(Math.min(STRETCH, rows.length - start) / columns)}
          columns={columns}
        >
          {() =>
            rows.slice(start, start + STRETCH).map((row, index) => (
              <Box
                key={rowKey(row)}
                role="listitem"
                data-row={rowKey(row)}
                aria-posinset={start + index + 1}
                aria-setsize={rows.length}
                sx={{ pb: `${GAP}px`, breakInside: 'avoid' }}
              >
                {children(row)}
              </Box>
            ))
          }
        </Stretch>
      ))}
    </Box>
  );
}

interface StretchProps {
  /** It is there from the start, so that nobody sees an empty list first. */
  isFirst: boolean;
  /** It is there also while it is out of view. */
  isKept: boolean;
  height: number;
  columns: number;
  children: () => ReactNode;
}

function Stretch({ isFirst, isKept, height, columns, children }: StretchProps) {
  const [isNear, setIsNear] = useState(isFirst);
  const [seenHeight, setSeenHeight] = useState<number | null>(null);
  const watch = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const observer = new IntersectionObserver((entries) => {
      const entry = entries.at(-1);
      if (!entry) return;
      setIsNear(entry.isIntersecting);
      if (!entry.isIntersecting && element.childElementCount > 0) {
        setSeenHeight(entry.boundingClientRect.height);
      }
    }, NEAR);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  const isDrawn = isNear || isKept;
  const grid = { display: 'grid', gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`, columnGap: GAP };
  return (
    <div ref={watch} role="presentation" style={isDrawn ? grid : { height: seenHeight ?? height }}>
      {isDrawn && children()}
    </div>
  );
}

/** Of the window, and of whatever scrolls inside it. */
const NEAR: IntersectionObserverInit & { scrollMargin: string } = {
  rootMargin: '600px',
  scrollMargin: '600px',
};
