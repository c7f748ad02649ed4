import { expect, test } from 'vitest';
import { latestRoundObservations } from './reviewerGuidance';

const observations = [{ rodada: 1 }, { rodada: 2 }, { rodada: 2 }];

test.each([
  [undefined, [2, 2]],
  [1, [1]],
  [3, []],
])('in cycle %s these cycles are shown: %j', (current, cycles) => {
  expect(latestRoundObservations(observations, current).map(({ rodada }) => rodada)).toEqual(cycles);
});

test('no observations, no guidance', () => {
  expect(latestRoundObservations([])).toEqual([]);
});
