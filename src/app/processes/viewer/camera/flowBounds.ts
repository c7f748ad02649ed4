/*
 * Computes the rectangle that the drawn diagram takes up, with a margin on each side, or `null` if
 * no card is placed.
 */
import type { FlowConnection } from '../../../../form/records/processRecords';
import { type FlowGeometry, getConnectionLaneY } from '../../drawing/geometry';
import type { Box } from '../../drawing/placement';

const MARGIN = 36;

/** Bounds of the whole diagram: the cards, the loops above them and the lines below. */
export function getDiagramBounds(geometry: FlowGeometry, connections: readonly FlowConnection[]): Box | null {
  const { boxes, lanes } = geometry;
  // `Math.min` of no values is `Infinity`, which would spoil all sides.
  if (boxes.size === 0) return null;
  const cards = [...boxes.values()];
  // Connections from a stage to itself; those whose stage has no box are dropped.
  const loops = connections
    .filter(({ origem_id, destino_id }) => origem_id === destino_id)
    .flatMap(({ origem_id }) => boxes.get(origem_id) ?? []);
  const beside = lanes.length > 0 ? 76 : 0;
  const left = Math.min(...cards.map(({ x }) => x)) - beside - MARGIN;
  const right = Math.max(...cards.map(({ x, width }) => x + width)) + beside + MARGIN;
  // A card at y 100 with a loop gives 100 - 95 - 36 = -31.
  const top = Math.min(...cards.map(({ y }) => y), ...loops.map(({ y }) => y - 95)) - MARGIN;
  const lowest = Math.max(...cards.map(({ y, height }) => y + height));
  const bottom = (lanes.length > 0 ? getConnectionLaneY(geometry, lanes.length - 1) + 44 : lowest) + MARGIN;
  return { x: left, y: top, width: right - left, height: bottom - top };
}
