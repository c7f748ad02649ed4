/** Places on a map that lie too close together to be touched one by one share a marker. */

interface ScreenPoint {
  x: number;
  y: number;
}

export interface Cluster<Point> extends ScreenPoint {
  points: Point[];
}

/** A finger's width, and some room around it. */
const CELL_SIZE = 56;

/** What a cluster's marker needs on each side. */
const MARKER_RADIUS = 20;

/** One cluster for each cell of the screen that holds something, in the order of their first points. */
export function clusterScreenPoints<Point>(
  points: readonly Point[],
  project: (point: Point) => ScreenPoint,
): Cluster<Point>[] {
  const cells = new Map<string, Cluster<Point>>();
  for (const point of points) {
    const { x, y } = project(point);
    const cell = `${Math.floor(x / CELL_SIZE)} ${Math.floor(y / CELL_SIZE)}`;
    const cluster = cells.get(cell);
    if (cluster) {
      cluster.x += x;
      cluster.y += y;
      cluster.points.push(point);
    } else {
      cells.set(cell, { x, y, points: [point] });
    }
  }
  return Array.from(cells.values(), (cluster) => {
    const { points: members, x, y } = cluster;
    const count = members.length;
    return count === 1 ? cluster : { points: members, x: withinCell(x / count), y: withinCell(y / count) };
  });
}

/** The mean, as far from the cell's edges as it takes that no marker covers that of the next cell. */
function withinCell(mean: number): number {
  const start = Math.floor(mean / CELL_SIZE) * CELL_SIZE;
  return Math.min(Math.max(mean, start + MARKER_RADIUS), start + CELL_SIZE - MARKER_RADIUS);
}
