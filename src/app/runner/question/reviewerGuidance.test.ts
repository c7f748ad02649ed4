/*
 * Checks which review round's notes are picked, with and without a given round.
 */
import { expect, test } from 'vitest';
import { latestRoundObservations } from './reviewerGuidance';

const observations = [{ rodada: 1 }, { rodada: 2 }, { rodada: 2 }];

// `undefined` brings in the default, the highest round: `Math.max(1, 2, 2)` is 2, which two notes
// share.
test.each([
  [undefined, [2, 2]],
  [1, [1]],
  [3, []],
])('if the current review round is %s, shows the reviewer’s notes of the rounds %j', (current, cycles) => {
  expect(latestRoundObservations(observations, current).map(({ rodada }) => rodada)).toEqual(cycles);
});

test('shows no guidance if the reviewer has written no notes', () => {
  expect(latestRoundObservations([])).toEqual([]);
});
