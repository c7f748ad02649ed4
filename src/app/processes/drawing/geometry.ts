/** Positions of the cards in a process diagram, also after the user has dragged some, and data for the lines. */
import type { FlowConnection, FlowGraph } from '../../../form/records/processRecords';
import { groupBy } from '../../../text/data/groupBy';
import { leadsToEarlierStage } from './leadsToEarlierStage';
import { type Box, getCanvasSize, type Placement, type Point, type Size } from './placement';

export interface FlowGeometry {
  boxes: ReadonlyMap<string, Box>;
  canvas: Size;
  /**
   * Vertical position of the first lane. Lines that don't lead to the right run below all cards, each in its own lane.
   */
  laneY: number;
  /** Connections that run in lanes: first those to an earlier stage, then the others. Both are sorted by length. */
  lanes: readonly FlowConnection[];
  /** Lane number by connection id. */
  laneOf: ReadonlyMap<string, number>;
  /** Lane number of connections to an earlier stage. Their colour and their label depend on it. */
  returnLaneOf: ReadonlyMap<string, number>;
  returnsOf: ReadonlyMap<string, StageReturns>;
  /** Connections grouped by their two stages. */
  parallel: ReadonlyMap<string, readonly FlowConnection[]>;
  bundles: readonly Bundle[];
  /** Ids of all connections in `bundles`. */
  bundled: ReadonlySet<string>;
}

/** Connections from a stage back to earlier ones, and those from later stages back to it. */
export interface StageReturns {
  outgoing: FlowConnection[];
  incoming: FlowConnection[];
}

/** Connections that are joined, as the next stage only starts after all of them. */
export interface Bundle {
  key: string;
  connections: readonly FlowConnection[];
}

const LANE_DISTANCE = 92;
const LANE_HEIGHT = 34;

export const getConnectionLaneY = ({ laneY }: FlowGeometry, lane: number) => laneY + LANE_HEIGHT * lane;

export const getStagePairKey = ({ origem_id, destino_id }: FlowConnection) => `${origem_id}->${destino_id}`;

export function buildFlowGeometry(
  { arestas }: FlowGraph,
  placement: Placement,
  dragOffsets: ReadonlyMap<string, Point>,
): FlowGeometry {
  const boxes = new Map(
    [...placement.boxes].map(([id, box]) => {
      const { x, y } = dragOffsets.get(id) ?? { x: 0, y: 0 };
      return [id, { ...box, x: box.x + x, y: box.y + y }];
    }),
  );
  const connected = arestas.filter(({ destino_id }) => destino_id);
  const lanes = findConnectionsBelowCards(arestas, boxes);
  const placesIn = (connections: FlowConnection[]) =>
    new Map(connections.map(({ id }, place) => [id, place]));
  const bundles = [
    ...groupBy(
      connected.filter(
        ({ aguardar_convergencia, convergencia_grupo_id: group }) => aguardar_convergencia && group,
      ),
      ({ convergencia_grupo_id, destino_id }) => `${convergencia_grupo_id}->${destino_id}`,
    ),
  ]
    .map(([key, connections]) => ({ key, connections }))
    .filter(({ connections }) => connections.length > 1);
  return {
    boxes,
    canvas: getCanvasSize(boxes.values(), placement.canvas),
    laneY: Math.max(0, ...[...boxes.values()].map(({ y, height }) => y + height)) + LANE_DISTANCE,
    lanes,
    laneOf: placesIn(lanes),
    returnLaneOf: placesIn(lanes.filter(leadsToEarlierStage)),
    returnsOf: groupReturnConnectionsByStage(arestas.filter(leadsToEarlierStage)),
    parallel: groupBy(connected, getStagePairKey),
    bundles,
    bundled: new Set(bundles.flatMap(({ connections }) => connections.map(({ id }) => id))),
  };
}

/** Connections whose lines run below the cards: those to an earlier stage, to the left or straight down. */
function findConnectionsBelowCards(connections: FlowConnection[], boxes: Map<string, Box>): FlowConnection[] {
  const way = ({ origem_id, destino_id }: FlowConnection) => {
    const [from, to] = [boxes.get(origem_id), boxes.get(destino_id)];
    return from && to ? to.x - from.x : undefined;
  };
  const length = (connection: FlowConnection) => Math.abs(way(connection) ?? 0);
  return connections
    .filter(
      (connection) =>
        connection.origem_id !== connection.destino_id &&
        (leadsToEarlierStage(connection) || (way(connection) ?? 1) <= 0),
    )
    .sort(
      (a, b) =>
        Number(leadsToEarlierStage(b)) - Number(leadsToEarlierStage(a)) ||
        length(a) - length(b) ||
        a.ordem - b.ordem,
    );
}

function groupReturnConnectionsByStage(returns: FlowConnection[]): Map<string, StageReturns> {
  const outgoing = groupBy(returns, ({ origem_id }) => origem_id);
  const incoming = groupBy(returns, ({ destino_id }) => destino_id);
  const stages = new Set([...outgoing.keys(), ...incoming.keys()]);
  return new Map(
    [...stages].map((id) => [id, { outgoing: outgoing.get(id) ?? [], incoming: incoming.get(id) ?? [] }]),
  );
}
