/*
 * Checks the depth limit on a small cyclic process of three stages.
 */
import { expect, it } from 'vitest';
import { flowConnection, flowGraph, flowStage } from '../../drawing/testFlow';
import { limitGraphDepth } from './flowDepth';

it('hides stages of a process that are further from its start than the selected depth', () => {
  const stages = [flowStage('A', 0), flowStage('B', 1), flowStage('C', 2)];
  const whole = flowGraph(stages, [flowConnection('AB'), flowConnection('BC'), flowConnection('CA')]);
  const near = limitGraphDepth(whole, 1);
  expect(near.nos.map(({ id }) => id)).toEqual(['A', 'B']);
  // BC ends and CA starts at the hidden stage C, so both go with it.
  expect(near.arestas.map(({ id }) => id)).toEqual(['AB']);
  // `toBe` requires the same object, not an equal copy.
  expect(limitGraphDepth(whole, 'complete')).toBe(whole);
});
