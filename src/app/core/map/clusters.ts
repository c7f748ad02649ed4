/** Groups places that are too close together on the screen to be tapped one by one. */

interface ScreenPoint {
  x: number;
  y: number;
}

export interface Cluster<Point> extends ScreenPoint {
  points: Point[];
}

/** Grid cell in pixels: the width of a finger, with some space around it. */
const CELL_SIZE = 56;

/** Half the width of a cluster's marker in pixels. */
const MARKER_RADIUS = 20;

/** Returns one cluster for each grid cell that contains points, in the order of their first points. */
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
    return count === 1
      ? cluster
      : { points: members, x: clampToGridCell(x / count), y: clampToGridCell(y / count) };
  });
}

/** Keeps a cluster's marker inside its cell, so that it doesn't cover the marker of the next one. */
function clampToGridCell(mean: number): number {
  const start = Math.floor(mean / CELL_SIZE) * CELL_SIZE;
  return Math.min(Math.max(mean, start + MARKER_RADIUS), start + CELL_SIZE - MARKER_RADIUS);
}
