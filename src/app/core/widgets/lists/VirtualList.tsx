import { Box } from '@mui/material';
import { type ReactNode, useCallback, useState } from 'react';
import { ignorePressesOnMovedRows } from '../../presses/unseenContent';
import { usePagePrintStatus } from './usePagePrintStatus';

interface VirtualListProps<Row> {
  label: string;
  rows: readonly Row[];
  rowKey: (row: Row) => string;
  /** Estimated height of a row in pixels: rows that were never rendered take up this much space. */
  rowHeight: number;
  /** Keys of rows that are always rendered, as the user returns to them. See `useScrollRestoration`. */
  seen?: ReadonlySet<string>;
  /** Whether the list begins below the visible area, so that not even its first rows are rendered at the start. */
  startsBelow?: boolean;
  /** Number of rows side by side, up to four. */
  columns?: number;
  testId?: string;
  children: (row: Row) => ReactNode;
}

/** Number of rows on a page up to which all are rendered, so that the browser's search and copying miss none. */
export const MAX_UNVIRTUALISED = 100;

/** Rows that are rendered or removed together. Divisible by every number of columns. */
const BLOCK_SIZE = 12;
const GAP = 8;

/**
 * Virtualised list for thousands of rows of any height, whichever element scrolls: only rows near the visible area are
 * rendered.
 */
export function VirtualList<Row>(props: VirtualListProps<Row>) {
  const { label, rows, rowKey, rowHeight, seen, columns = 1, testId, children } = props;
  const { startsBelow = false } = props;
  const isSeen = (row: Row) => seen?.has(rowKey(row)) ?? false;
  const starts = Array.from(
    { length: Math.ceil(rows.length / BLOCK_SIZE) },
    (_, index) => index * BLOCK_SIZE,
  );
  return (
    <Box role="list" aria-label={label} data-testid={testId}>
      {starts.map((start) => (
        <LazyBlock
          key={start}
          isFirst={start === 0 && !startsBelow}
          isKept={rows.slice(start, start + BLOCK_SIZE).some(isSeen)}
          height={(rowHeight + GAP) * Math.ceil(Math.min(BLOCK_SIZE, rows.length - start) / columns)}
          columns={columns}
        >
          {() =>
            rows.slice(start, start + BLOCK_SIZE).map((row, index) => (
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
        </LazyBlock>
      ))}
    </Box>
  );
}

interface LazyBlockProps {
  /** Whether the content is rendered from the start, so that the user never sees an empty list. */
  isFirst?: boolean;
  /** Whether the content is rendered even while it is out of view. */
  isKept?: boolean;
  /** Estimated height in pixels, until the content was rendered. */
  height: number;
  columns?: number;
  children: () => ReactNode;
}

/** Renders its content only near the visible area, and otherwise takes up its space. */
export function LazyBlock(props: LazyBlockProps) {
  const { isFirst = false, isKept = false, height, columns = 1, children } = props;
  // renders everything for printing, and keeps it, so that images load for the next print
  const { wasPrinted } = usePagePrintStatus();
  const [isNear, setIsNear] = useState(isFirst);
  const [measuredHeight, setSeenHeight] = useState<number | null>(null);
  const observe = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const observer = new IntersectionObserver((entries) => {
      const entry = entries.at(-1);
      if (!entry) return;
      setIsNear(entry.isIntersecting);
      if (!entry.isIntersecting && element.childElementCount > 0) {
        setSeenHeight(entry.boundingClientRect.height);
      }
    }, RENDER_MARGINS);
    observer.observe(element);
    const stopObservingRows = ignorePressesOnMovedRows(element);
    return () => {
      observer.disconnect();
      stopObservingRows?.();
    };
  }, []);
  const isDrawn = isNear || isKept || wasPrinted;
  const grid = { display: 'grid', gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`, columnGap: GAP };
  return (
    <div ref={observe} role="presentation" style={isDrawn ? grid : { height: measuredHeight ?? height }}>
      {isDrawn && children()}
    </div>
  );
}

/** Pixels around the window, and around elements that scroll inside it, within which rows are rendered. */
const RENDER_MARGINS: IntersectionObserverInit & { scrollMargin: string } = {
  rootMargin: '600px',
  scrollMargin: '600px',
};
