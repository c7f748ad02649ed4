/*
 * Checks when a limiter starts its tasks, using promises that the test settles by hand.
 */
import { expect, test } from 'vitest';
import { limitConcurrency } from './limitConcurrency';

test('with a limit of two tasks at a time, starts the next one when a running one ends or fails', async () => {
  const inTurn = limitConcurrency(2);
  const begun: number[] = [];
  const ends: (() => void)[] = [];
  const tasks = [0, 1, 2, 3].map((number) =>
    inTurn(() => {
      begun.push(number);
      // `ends[1]` rejects, so task 1 fails and its place goes to task 2; task 0 ends normally and
      // lets task 3 start.
      return new Promise<void>((end, fail) => ends.push(number === 1 ? fail : end));
    }).catch(() => {}),
  );
  expect(begun).toEqual([0, 1]);
  ends[1]?.();
  await tasks[1];
  await expect.poll(() => begun).toEqual([0, 1, 2]);
  ends[0]?.();
  await expect.poll(() => begun).toEqual([0, 1, 2, 3]);
});
