/*
 * Checks which stages and connections are found on either side of a stage, in a chain from A to E
 * with a return to A and in a loop of two stages. Results are sorted, so the order of discovery
 * doesn't matter.
 */
import { expect, it } from 'vitest';
import { flowConnection } from '../../drawing/testFlow';
import { findUpstreamAndDownstreamElements } from './pathFocus';

const back = { retornar_tarefa_anterior: true, is_ciclo: true };
const connections = [
  flowConnection('AB'),
  flowConnection('BC'),
  flowConnection('CD'),
  flowConnection('DE'),
  flowConnection('EA', back),
];

it.each([
  ['only the nearest stages', 'C', false, ['B', 'BC'], ['CD', 'D']],
  ['also a stage that returns to it', 'A', false, ['E', 'EA'], ['AB', 'B']],
  ['the whole path, but not across returns', 'C', true, ['A', 'AB', 'B', 'BC'], ['CD', 'D', 'DE', 'E']],
])('finds stages before and after the selected one: %s', (_, stage, isWholePath, upstream, downstream) => {
  const focus = findUpstreamAndDownstreamElements(stage, connections, isWholePath);
  expect([...focus.upstream].sort()).toEqual(upstream);
  expect([...focus.downstream].sort()).toEqual(downstream);
});

// A belongs to its own downstream here, as BA leads back to it, but it isn't searched again.
it('finds each stage only once if the stages form a loop', () => {
  const loop = [flowConnection('AB'), flowConnection('BA')];
  expect([...findUpstreamAndDownstreamElements('A', loop, true).downstream].sort()).toEqual([
    'A',
    'AB',
    'B',
    'BA',
  ]);
});
