import type { Box, Point } from './placement';

/** Horizontal part of a line that passes above or below cards. */
export interface Detour {
  left: number;
  right: number;
  y: number;
}

const CLEARANCE = 24;

/**
 * Finds the shortest way for a line around the cards between its ends: a line behind a card would seem to end there.
 * Null if no card is in the way.
 */
export function findDetourAroundCards(course: readonly Point[], boxes: Iterable<Box>): Detour | null {
  const [start, end] = [course[0], course.at(-1)];
  if (!start || !end) return null;
  const between = [...boxes].filter(({ x, width }) => x > start.x && x + width < end.x);
  const isHidden = course.some((point) => between.some((box) => containsPoint(box, point)));
  if (!isHidden) return null;
  const middle = (start.y + end.y) / 2;
  const heights = between
    .flatMap(({ y, height }) => [y - CLEARANCE, y + height + CLEARANCE])
    .filter((height) =>
      between.every((box) => height <= box.y - CLEARANCE || height >= box.y + box.height + CLEARANCE),
    )
    .sort((a, b) => Math.abs(a - middle) - Math.abs(b - middle));
  return {
    left: Math.min(...between.map(({ x }) => x)),
    right: Math.max(...between.map(({ x, width }) => x + width)),
    // `heights` always has a value: there is room below the lowest card
    y: heights[0] ?? middle,
  };
}

const containsPoint = (box: Box, { x, y }: Point) =>
  x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height;
