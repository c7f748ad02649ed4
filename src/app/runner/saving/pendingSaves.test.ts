/*
 * Checks with real timers that `awaitPendingSaves` lets all saves settle before it fails, and
 * which failure it then throws.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { awaitPendingSaves } from './pendingSaves';

const failing = async (delay: number, reason: string) => {
  await pause(delay);
  throw new Error(reason);
};

test('waits for every save and reports the first that was begun', async () => {
  let isSaved = false;
  const slow = pause(20).then(() => {
    isSaved = true;
  });
  const older = new Map([['q', new Error('older')]]);
  // “second” is rejected earlier, but the position in the list decides, so “first” is thrown, and
  // “older” is never reached.
  const saves = [failing(10, 'first'), failing(0, 'second'), slow];
  await expect(awaitPendingSaves(saves, () => older)).rejects.toThrow('first');
  expect(isSaved).toBe(true);
});

test('an older failure counts unless a save has made it good meanwhile', async () => {
  const failures = new Map([['q', new Error('older')]]);
  await expect(awaitPendingSaves([], () => failures)).rejects.toThrow('older');
  // Empties the map during the wait; as it is read only afterwards, nothing is thrown.
  const repeated = pause(0).then(() => failures.clear());
  await awaitPendingSaves([repeated], () => failures);
});
