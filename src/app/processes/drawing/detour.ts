import type { Box, Point } from './placement';

/** A level stretch between two rows of cards. */
export interface Detour {
  left: number;
  right: number;
  y: number;
}

const CLEARANCE = 24;

/**
 * A line that skips a column would run behind its cards, and seem to lead to them. Null where the course is free; else
 * the nearest way between or around the cards.
 */
export function detourAround(course: readonly Point[], boxes: Iterable<Box>): Detour | null {
  const [start, end] = [course[0], course.at(-1)];
  if (!start || !end) return null;
  const between = [...boxes].filter(({ x, width }) => x > start.x && x + width < end.x);
  const isHidden = course.some((point) => between.some((box) => covers(box, point)));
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
    // below the lowest card there is always a way
    y: heights[0] ?? middle,
  };
}

const covers = (box: Box, { x, y }: Point) =>
  x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height;
