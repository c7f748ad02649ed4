/*
 * Checks which `ordem` values change when a question moves by one place, including at the edges
 * and among equal positions.
 */
import { expect, test } from 'vitest';
import { getSortOrdersAfterMove } from './partOrder';

test.each([
  ['down', { a: 1, b: 4, c: 9 }, 'a', 1, { a: 4, b: 1 }],
  ['up', { a: 1, b: 4, c: 9 }, 'c', -1, { b: 9, c: 4 }],
  ['up from the top', { a: 1, b: 4 }, 'a', -1, {}],
  ['that a colleague has deleted', { a: 1, b: 4 }, 'x', 1, {}],
  ['down among equal positions', { a: 0, b: 0, c: 0, d: 5 }, 'b', 1, { c: 1, b: 2 }],
  ['down after a half-saved move', { a: 2, b: 2, c: 3 }, 'a', 1, { a: 3, c: 4 }],
] as const)('moving a question %s saves only changed positions: $4', (_name, orders, id, step, changed) => {
  // Object.entries keeps the order in which the letters are written, so each table row lists its
  // siblings from top to bottom.
  const siblings = Object.entries(orders).map(([id, ordem]) => ({ id, ordem }));
  const sent = getSortOrdersAfterMove(siblings, id, step);
  expect(Object.fromEntries(sent.map(({ id, ordem }) => [id, ordem]))).toEqual(changed);
});
