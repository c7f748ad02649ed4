/*
 * Checks the diagram's layout and lines on small graphs whose stages have one-letter ids. The
 * stages are placed automatically first, then drag offsets are added, and the paths are computed
 * from the resulting boxes. The expected numbers follow from the sizes and gaps in the layout
 * code, so a change to one of those constants shifts many of them. Labels are the exception to
 * independent steps: their finder remembers earlier places, so their order matters.
 */
import { expect, it } from 'vitest';
import type { FlowConnection, FlowStage } from '../../../form/records/processRecords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { buildConnectionPath, buildJoinedConnectionPaths, getMaxLabelWidth } from './connectionPaths';
import { buildFlowGeometry } from './geometry';
import { createLabelPositionFinder } from './labelPositionFinder';
import { type Point, placeStages } from './placement';
import { buildProcessTerms } from './processTerms';
import { flowConnection, flowGraph, flowStage } from './testFlow';

/**
 * The layout needs words too, as the width of the connection labels decides how far apart the
 * columns are.
 */
const words = buildProcessTerms(DEFAULT_VOCABULARY);

/**
 * Takes the same steps for each test: graph, automatic placement, then geometry. The points in
 * `dragged` are offsets from the automatic position, not new positions.
 */
function draw(stages: FlowStage[], connections: FlowConnection[] = [], dragged: [string, Point][] = []) {
  const graph = flowGraph(stages, connections);
  const geometry = buildFlowGeometry(graph, placeStages(graph, words), new Map(dragged));
  // An unknown id gives two undefined values instead of an exception, so a wrong id shows up as a
  // failed comparison.
  const at = (id: string) => {
    const { x, y } = geometry.boxes.get(id) ?? {};
    return [x, y];
  };
  return {
    geometry,
    at,
    // The index refers to the order in which the test lists its connections, not to their lanes.
    path: (index: number) => buildConnectionPath(connections[index] ?? flowConnection(''), geometry),
  };
}

/**
 * Either flag makes a connection a return, but only `retornar_tarefa_anterior` keeps its label
 * from widening the gap between columns.
 */
const back = { retornar_tarefa_anterior: true, is_ciclo: true };

it('makes the card of a stage higher if its name is long or it has badges', () => {
  const heightOf = (details: Partial<FlowStage>, connections: FlowConnection[] = []) =>
    draw([flowStage('A', 0, details), flowStage('B', 1)], connections).geometry.boxes.get('A')?.height;
  // Frame 50, badge row 24 and name 24 make 98, which is raised to the minimum of 100.
  expect(heightOf({})).toBe(100);
  // The name has 22 characters, more than the 20 that count as one line: 50 + 24 + 38 = 112.
  expect(heightOf({ nome: 'Conferência do serviço' })).toBe(112);
  // Two badges need 46 instead of 24: 50 + 46 + 24 = 120.
  expect(heightOf({ is_raiz: true, is_selecionado: true })).toBe(120);
  // A return adds a row of 28 to the cards at both of its ends, so A grows although it is the
  // destination: 98 + 28 = 126.
  expect(heightOf({}, [flowConnection('BA', back)])).toBe(126);
});

it('places each stage next to those that lead to it, without overlaps', () => {
  const stages = [
    flowStage('B', 0),
    flowStage('A', 0),
    flowStage('C', 1),
    flowStage('E', 2),
    flowStage('D', 2),
  ];
  const { at, geometry } = draw(
    stages,
    ['AC', 'BC', 'CD', 'CE'].map((ends) => flowConnection(ends)),
  );
  // A and B have nothing before them and start at 70, sorted by code. B follows at 70 + 100 + 82 =
  // 252. C gets the average of both, 161, one column further on: 70 + 270 + 200 = 540.
  expect([at('A'), at('B'), at('C')]).toEqual([
    [70, 70],
    [70, 252],
    [540, 161],
  ]);
  // Both stages prefer the height of C, 161. D comes first by its code and pushes E down to 161 +
  // 100 + 82 = 343.
  expect([at('D'), at('E')]).toEqual([
    [1010, 161],
    [1010, 343],
  ]);
  // E is the furthest card: 1010 + 270 + 260 = 1540 and 343 + 100 + 260 = 703, both above the
  // minimum of 1200 by 700.
  expect(geometry.canvas).toEqual({ width: 1540, height: 703 });
  // The bottom of E, 443, plus the distance of 92.
  expect(geometry.laneY).toBe(535);
});

it('moves two columns of stages apart if the label of a connection doesn’t fit between them', () => {
  const stages = [flowStage('A', 0), flowStage('B', 1)];
  const label = { tipo: 'OUTRO', tipo_rotulo: 'x'.repeat(60) };
  // The label widens the gap from 200 to 360.
  expect(draw(stages, [flowConnection('AB', label)]).at('B')).toEqual([70 + 270 + 360, 70]);
  // The label of a return is placed below the cards, so the gap keeps its 200.
  expect(draw(stages, [flowConnection('AB', { ...label, ...back })]).at('B')).toEqual([540, 70]);
});

it('draws connections back to earlier stages below all cards, the shortest one first', () => {
  const stages = [flowStage('A', 0), flowStage('B', 1), flowStage('C', 2)];
  const connections = [
    flowConnection('CA', back),
    flowConnection('AB'),
    flowConnection('CB', back),
    flowConnection('BB'),
  ];
  const { geometry, path } = draw(stages, connections);
  // CB spans one column (470) and CA two (940). AB leads to the right and BB to itself, so neither
  // gets a lane.
  expect(geometry.lanes.map(({ id }) => id)).toEqual(['CB', 'CA']);
  // Here the order is that of the connections in the graph, not that of the lanes.
  expect(geometry.returnsOf.get('C')?.outgoing.map(({ id }) => id)).toEqual(['CA', 'CB']);
  // CA has lane number 1, one lane height of 34 below the first.
  expect(path(0)?.label.y).toBe(geometry.laneY + 34);
  // The line starts at the right edge of C, 1010 + 270, and ends at the left edge of A.
  expect(path(0)?.ends).toEqual({ start: { x: 1280, y: 158.2 }, end: { x: 70, y: 158.2 } });
  expect(path(1)?.ends).toBeUndefined();

  // A now stands at x 670, to the right of B at 540. AB therefore leads to the left and needs a
  // lane. It is the shortest with 130, but comes after the returns.
  const moved = draw(stages, connections, [['A', { x: 600, y: 900 }]]);
  expect(moved.geometry.lanes.map(({ id }) => id)).toEqual(['CA', 'CB', 'AB']);
  // connections to a later stage are no returns, even if the user drags the cards around
  expect([...moved.geometry.returnLaneOf.keys()]).toEqual(['CA', 'CB']);
  expect(moved.geometry.returnsOf.get('B')?.incoming.map(({ id }) => id)).toEqual(['CB']);
  expect(moved.geometry.laneY).toBe(geometry.laneY + 900);
});

it('draws a return to an earlier stage below the cards, even if it leads to the right', () => {
  // Both cards are 126 high because of the return, so the first lane is at 70 + 126 + 92 = 288.
  const { path } = draw([flowStage('A', 0), flowStage('B', 1)], [flowConnection('AB', back)]);
  expect(path(0)?.ends).toBeDefined();
  // the path leads to the right, along the lane and up again
  expect(path(0)?.d).toContain('L 500 288 C 516 288, 516 280, 516 272');
});

it('draws several connections between the same stages apart from each other', () => {
  const stages = [flowStage('A', 0), flowStage('B', 1, { nome: 'Um nome que precisa de duas linhas' })];
  const { path } = draw(stages, [
    flowConnection('AB1'),
    flowConnection('AB2'),
    flowConnection('BB1'),
    flowConnection('BB2'),
  ]);
  const [first, second] = [path(0), path(1)];
  // Reads the vertical position of the start and of the end from the path, which works as long as
  // its parts are separated by single spaces.
  const heights = (d = '') => [d.split(' ')[2], d.split(' ').at(-1)].map((y) => Number(y).toFixed(1));
  // The two lines lie evenly around the middle of each card: 120 for A, which is 100 high, and 126
  // for B, whose long name makes it 112 high.
  expect([heights(first?.d), heights(second?.d)]).toEqual([
    ['106.7', '110.7'],
    ['133.3', '141.3'],
  ]);
  expect(second?.label.x).toBeGreaterThan(first?.label.x ?? 0);
  // Loops run above the card, whose top is at 70, and the second one is 16.5 further up.
  expect([path(2)?.label.y, path(3)?.label.y]).toEqual([70 - 48.75, 70 - 65.25]);
});

it('places the labels of all connections without overlaps', () => {
  const stages = [
    flowStage('A', 0),
    flowStage('B', 0),
    flowStage('C', 1),
    flowStage('D', 2),
    flowStage('E', 2),
  ];
  const ways = ['AD', 'AD2', 'AE', 'AE2', 'BD', 'BD2', 'BE', 'AC', 'AC2', 'AC3', 'AC4'];
  const { geometry, path } = draw(
    stages,
    ways.map((ends) => flowConnection(ends)),
  );
  // One finder serves all labels, as it avoids only the places that it has given out itself.
  const placeLabel = createLabelPositionFinder([...geometry.boxes.values()]);
  const places = ways.flatMap((_, index) => {
    const line = path(index);
    return line ? [placeLabel(line, 120)] : [];
  });
  // Compares each label with those before it. Places are centres, so two labels of width 120
  // overlap if they are closer than that sideways and also close in height.
  const hidden = places.filter((one, index) =>
    places.slice(0, index).some(({ x, y }) => Math.abs(x - one.x) < 120 && Math.abs(y - one.y) < 20),
  );
  // Without this count, connections that have no path would go unnoticed, as they are left out of
  // the places.
  expect(places).toHaveLength(ways.length);
  expect(hidden).toEqual([]);
});

it('draws no connection to a missing stage', () => {
  const { path, geometry } = draw(
    [flowStage('A', 0)],
    [flowConnection('AB'), flowConnection('A', { destino_id: '' })],
  );
  expect([path(0), path(1)]).toEqual([null, null]);
  // Even without a box for B, the width limit is a usable number.
  expect(getMaxLabelWidth(flowConnection('AB'), geometry, true)).toBe(260);
});

it('joins connections into one line if the next stage waits for all of them', () => {
  // Both fields are needed: a connection without a group id isn't joined, even if it waits.
  const waiting = { aguardar_convergencia: true, convergencia_grupo_id: 'g' };
  const stages = [flowStage('A', 0), flowStage('B', 0), flowStage('C', 1)];
  const { geometry } = draw(stages, [flowConnection('AC', waiting), flowConnection('BC', waiting)]);
  const [bundle] = geometry.bundles;
  expect([...geometry.bundled]).toEqual(['AC', 'BC']);
  const drawing = bundle && buildJoinedConnectionPaths(bundle, geometry);
  // C stands at 540, 161, so the lines meet 60 pixels before its left edge, at half its height:
  // 161 + 50 = 211.
  expect(drawing?.junction).toEqual({ x: 480, y: 211 });
  expect([...(drawing?.branches.keys() ?? [])]).toEqual(['AC', 'BC']);
  // A single waiting connection has nothing to join, so it makes no bundle.
  expect(draw(stages, [flowConnection('AC', waiting)]).geometry.bundles).toEqual([]);
});

// The gap between the cards is 200 wide, and a normal label must stay within it. A return runs
// below the cards, so its label may be wider than the gap.
it.each([
  ['a normal connection', {}, 180],
  ['a return', back, 340],
])('limits the label of %s between two cards to $2 pixels', (_, details, room) => {
  const connection = flowConnection('AB', details);
  const { geometry } = draw([flowStage('A', 0), flowStage('B', 1)], [connection]);
  expect(getMaxLabelWidth(connection, geometry, false)).toBe(room);
});
