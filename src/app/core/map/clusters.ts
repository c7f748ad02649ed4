/** Places on a map that lie too close together to be touched one by one share a marker. */
import type { Coordinates } from '../../../form/positions/distances';

interface ScreenPoint {
  x: number;
  y: number;
}

/** A finger's width, and some room around it. */
const CELL_SIZE = 56;

/** One cluster for each cell of the screen that holds something, in the order of their first points. */
export function clusterScreenPoints<Point>(
  points: readonly Point[],
  project: (point: Point) => ScreenPoint,
  cellSize = CELL_SIZE,
): Point[][] {
  const cells = new Map<string, Point[]>();
  for (const point of points) {
    const { x, y } = project(point);
    const cell = `${Math.floor(x / cellSize)} ${Math.floor(y / cellSize)}`;
    const known = cells.get(cell);
    if (known) known.push(point);
    else cells.set(cell, [point]);
  }
  return [...cells.values()];
}

export function middleOf(points: readonly Coordinates[]): Coordinates {
  const mean = (member: keyof Coordinates) =>
    points.reduce((sum, point) => sum + point[member], 0) / points.length;
  return { latitude: mean('latitude'), longitude: mean('longitude') };
}
