import type { Box, Point } from '../../drawing/placement';

const LEAST_DISTANCE = 14;
const EDGE = 20;

/** Returns the new position of a dragged card. It slides along other cards instead of covering them. */
export function getDraggedCardPosition(
  boxes: ReadonlyMap<string, Box>,
  id: string,
  from: Box,
  wanted: Point,
): Point {
  const isFree = ({ x, y }: Point) =>
    [...boxes].every(
      ([other, box]) =>
        other === id ||
        x >= box.x + box.width + LEAST_DISTANCE ||
        x + from.width + LEAST_DISTANCE <= box.x ||
        y >= box.y + box.height + LEAST_DISTANCE ||
        y + from.height + LEAST_DISTANCE <= box.y,
    );
  const x = Math.max(EDGE, Math.round(wanted.x));
  const y = Math.max(EDGE, Math.round(wanted.y));
  const beside = isFree({ x, y: from.y }) ? x : from.x;
  return { x: beside, y: isFree({ x: beside, y }) ? y : from.y };
}
