/*
 * Checks that showing and sorting execution numbers agree on what counts as one: a positive
 * integer without leading zeros.
 */
import { expect, test } from 'vitest';
import { compareExecutionNumbers, formatExecutionNumber } from './executionNumbers';

// 2 ** 53 is refused as a number since it is beyond the safe integers, whereas the larger bigint
// keeps its exact digits and passes.
test.each([
  [42, '000042'],
  [' 42 ', '000042'],
  [1234567, '1234567'],
  [9007199254740993n, '9007199254740993'],
  [2 ** 53, '—'],
  [0, '—'],
  [-42, '—'],
  [4.2, '—'],
  ['042', '—'],
  ['OFFLINE', '—'],
  ['', '—'],
  [null, '—'],
])('shows the execution number %s as %s', (number, text) => {
  expect(formatExecutionNumber(number)).toBe(text);
});

test('sorts execution numbers beyond 2^53 exactly, and rows without a number last', () => {
  const numbers = ['OFFLINE', '9007199254740993', 7, '9007199254740992', 10];
  const sorted = (direction: 1 | -1) => [...numbers].sort((a, b) => compareExecutionNumbers(a, b, direction));
  expect(sorted(1)).toEqual([7, 10, '9007199254740992', '9007199254740993', 'OFFLINE']);
  expect(sorted(-1)).toEqual(['9007199254740993', '9007199254740992', 10, 7, 'OFFLINE']);
});
