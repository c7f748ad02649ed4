/** The path of each connection in a process diagram, and the position of its label. */
import type { FlowConnection } from '../../../form/records/processRecords';
import { type Detour, findDetourAroundCards } from './detour';
import { type Bundle, type FlowGeometry, getConnectionLaneY, getStagePairKey } from './geometry';
import { type Box, COLUMN_GAP, type Point } from './placement';

export interface ConnectionPath {
  /** SVG path data. */
  d: string;
  label: Point;
  /** Other positions for the label, the best one first. */
  otherLabelPositions: readonly Point[];
  /** Both ends get a dot if the line runs below the cards, as it is hard to follow. */
  ends?: { start: Point; end: Point };
}

/** Null if the connection leads nowhere, or to a stage that isn't shown. */
export function buildConnectionPath(
  connection: FlowConnection,
  geometry: FlowGeometry,
): ConnectionPath | null {
  const from = geometry.boxes.get(connection.origem_id);
  const to = geometry.boxes.get(connection.destino_id);
  if (!from || !to) return null;
  const siblings = geometry.parallel.get(getStagePairKey(connection)) ?? [];
  const place = Math.max(0, siblings.indexOf(connection));
  if (from === to) return buildSelfLoopPath(from, place);
  const lane = geometry.laneOf.get(connection.id);
  return lane === undefined
    ? buildForwardPath(from, to, place, siblings.length, geometry.boxes.values())
    : buildConnectionPathBelowCards(from, to, lane, geometry);
}

const svgCurveTo = (...points: Point[]) => `C ${points.map(({ x, y }) => `${x} ${y}`).join(', ')}`;
const svgMoveTo = ({ x, y }: Point) => `M ${x} ${y}`;
const svgLineTo = ({ x, y }: Point) => `L ${x} ${y}`;

function buildSelfLoopPath({ x, y, width }: Box, place: number): ConnectionPath {
  const [start, end] = [x + 0.75 * width, x + 0.25 * width];
  const height = 65 + 22 * place;
  return {
    d: `${svgMoveTo({ x: start, y })} ${svgCurveTo({ x: start, y: y - height }, { x: end, y: y - height }, { x: end, y })}`,
    label: { x: (start + end) / 2, y: y - 0.75 * height },
    otherLabelPositions: [],
  };
}

/** Lines between the same two stages are spread out, and so are their labels. */
function buildForwardPath(
  from: Box,
  to: Box,
  place: number,
  siblings: number,
  boxes: Iterable<Box>,
): ConnectionPath {
  const isAlone = siblings < 2;
  const heightOn = ({ y, height }: Box) =>
    y + (isAlone ? height / 2 : ((place + 1) / (siblings + 1)) * (height - 20) + 10);
  const start = { x: from.x + from.width, y: heightOn(from) };
  const end = { x: to.x, y: heightOn(to) };
  const reach = Math.max(65, 0.48 * (end.x - start.x));
  const fan = isAlone ? 0 : (place - (siblings - 1) / 2) * 35;
  const bends = [
    { x: start.x + reach, y: start.y + fan },
    { x: end.x - reach, y: end.y + fan },
  ] as const;
  const course = [start, ...bends, end] as const;
  const detour = findDetourAroundCards(
    COURSE_STEPS.map((way) => getPointOnCurve(course, way)),
    boxes,
  );
  if (detour) return buildDetourPath(start, end, detour);
  const labelAt = isAlone ? 0.35 : Math.min(0.9, 0.28 + 0.14 * place);
  return {
    d: `${svgMoveTo(start)} ${svgCurveTo(...bends, end)}`,
    label: getPointOnCurve(course, labelAt),
    otherLabelPositions: OTHER_LABEL_POSITIONS.map((way) => getPointOnCurve(course, way)),
  };
}

/** Other label positions, as fractions of the line. */
const OTHER_LABEL_POSITIONS = [0.5, 0.65, 0.25, 0.8];
const COURSE_STEPS = Array.from({ length: 21 }, (_, step) => step / 20);

function buildDetourPath(start: Point, end: Point, { left, right, y }: Detour): ConnectionPath {
  const [down, up] = [(start.x + left) / 2, (right + end.x) / 2];
  const d = [
    svgMoveTo(start),
    svgCurveTo({ x: down, y: start.y }, { x: down, y }, { x: left, y }),
    svgLineTo({ x: right, y }),
    svgCurveTo({ x: up, y }, { x: up, y: end.y }, end),
  ].join(' ');
  const middle = { x: (left + right) / 2, y };
  return { d, label: middle, otherLabelPositions: listLabelPositionsBeside(middle, left, right) };
}

const PLACE_DISTANCE = 60;

/** Label positions on a horizontal part of a line, the nearest first. */
function listLabelPositionsBeside({ x, y }: Point, left: number, right: number): Point[] {
  const count = Math.ceil((right - left) / PLACE_DISTANCE);
  return Array.from({ length: count }, (_, step) => (step + 1) * PLACE_DISTANCE)
    .flatMap((distance) => [x - distance, x + distance])
    .filter((place) => place >= left && place <= right)
    .map((place) => ({ x: place, y }));
}

function getPointOnCurve(
  [start, first, second, end]: readonly [Point, Point, Point, Point],
  way: number,
): Point {
  const rest = 1 - way;
  const at = (axis: 'x' | 'y') =>
    rest ** 3 * start[axis] +
    3 * rest ** 2 * way * first[axis] +
    3 * rest * way ** 2 * second[axis] +
    way ** 3 * end[axis];
  return { x: at('x'), y: at('y') };
}

/** Path that leaves a card on the right, runs below all cards and enters the next card from the left. */
function buildConnectionPathBelowCards(
  from: Box,
  to: Box,
  lane: number,
  geometry: FlowGeometry,
): ConnectionPath {
  const laneY = getConnectionLaneY(geometry, lane);
  const clearance = 24 + (lane % 3) * 14;
  const start = { x: from.x + from.width, y: from.y + 0.7 * from.height };
  const end = { x: to.x, y: to.y + 0.7 * to.height };
  const [down, up] = [start.x + clearance, end.x - clearance];
  /** 1 if the line below the cards runs to the right, else -1. */
  const direction = down < up ? 1 : -1;
  const d = [
    svgMoveTo(start),
    svgCurveTo({ x: down, y: start.y }, { x: down, y: start.y + 8 }, { x: down, y: start.y + 16 }),
    svgLineTo({ x: down, y: laneY - 16 }),
    svgCurveTo(
      { x: down, y: laneY },
      { x: down + 8 * direction, y: laneY },
      { x: down + 16 * direction, y: laneY },
    ),
    svgLineTo({ x: up - 16 * direction, y: laneY }),
    svgCurveTo({ x: up, y: laneY }, { x: up, y: laneY - 8 }, { x: up, y: laneY - 16 }),
    svgLineTo({ x: up, y: end.y + 16 }),
    svgCurveTo({ x: up, y: end.y }, { x: up + 8, y: end.y }, end),
  ].join(' ');
  const label = { x: getLabelXBelowCards(down, up, lane, geometry.lanes.length), y: laneY };
  return {
    d,
    label,
    otherLabelPositions: listLabelPositionsBeside(label, Math.min(down, up), Math.max(down, up)),
    ends: { start, end },
  };
}

/** Shifts the labels of neighbouring lines below the cards apart, without covering the bends. */
function getLabelXBelowCards(down: number, up: number, lane: number, lanes: number): number {
  const middle = (down + up) / 2;
  const [left, right] = [Math.min(down, up) + 70, Math.max(down, up) - 70];
  if (left >= right) return middle;
  return clamp(middle + (lane - (lanes - 1) / 2) * 120, left, right);
}

/** Joined connections: their separate lines, the point where these meet and the common line from there. */
export interface BundlePaths {
  junction: Point;
  sharedPath: string;
  /** Lines by connection id. */
  branches: Map<string, ConnectionPath>;
}

export function buildJoinedConnectionPaths(
  { connections }: Bundle,
  { boxes }: FlowGeometry,
): BundlePaths | null {
  const target = boxes.get(connections[0]?.destino_id ?? '');
  const sources = connections.flatMap(({ id, origem_id }) => {
    const box = boxes.get(origem_id);
    return box ? [{ id, exit: { x: box.x + box.width, y: box.y + box.height / 2 } }] : [];
  });
  if (!target || sources.length === 0) return null;
  const junction = {
    // near the next stage, so that the labels fit on the separate lines
    x: target.x - 0.3 * COLUMN_GAP,
    y: sources.reduce((sum, { exit }) => sum + exit.y, 0) / sources.length,
  };
  const entry = { x: target.x, y: target.y + target.height / 2 };
  const reach = Math.max(45, 0.5 * (entry.x - junction.x));
  const bends = [
    { x: junction.x + reach, y: junction.y },
    { x: entry.x - reach, y: entry.y },
  ];
  return {
    junction,
    sharedPath: `${svgMoveTo(junction)} ${svgCurveTo(...bends, entry)}`,
    branches: new Map(sources.map(({ id, exit }) => [id, buildBranchPath(exit, junction)])),
  };
}

function buildBranchPath(exit: Point, junction: Point): ConnectionPath {
  const reach = Math.max(55, 0.55 * (junction.x - exit.x));
  const bends = [
    { x: exit.x + reach, y: exit.y },
    { x: junction.x - 0.35 * reach, y: junction.y },
  ] as const;
  const course = [exit, ...bends, junction] as const;
  return {
    d: `${svgMoveTo(exit)} ${svgCurveTo(...bends, junction)}`,
    label: getPointOnCurve(course, 0.27),
    otherLabelPositions: OTHER_LABEL_POSITIONS.map((way) => getPointOnCurve(course, way)),
  };
}

/** Largest width of a connection's label that doesn't cover the cards. */
export function getMaxLabelWidth(
  connection: FlowConnection,
  { boxes }: FlowGeometry,
  isCompact: boolean,
): number {
  const from = boxes.get(connection.origem_id);
  const to = boxes.get(connection.destino_id);
  if (!from || !to) return isCompact ? 260 : 180;
  const distance = Math.abs(to.x - from.x);
  // returns to earlier stages run below the cards, where labels have more room
  if (connection.retornar_tarefa_anterior) return clamp(distance - 32, 180, 340);
  return clamp(distance - from.width - 20, 120, 340);
}

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));
