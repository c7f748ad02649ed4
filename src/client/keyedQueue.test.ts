/*
 * Checks the order in which a keyed queue runs its tasks, with a promise that holds the first task
 * open while others are queued behind it.
 */
import { expect, test } from 'vitest';
import { KeyedQueue } from './keyedQueue';

test('runs tasks with the same key in order, even if one fails, and tasks with different keys in parallel', async () => {
  const tasks = new KeyedQueue();
  const log: string[] = [];
  let endFirstTask = () => {};
  const firstTaskEnded = new Promise<void>((resolve) => {
    endFirstTask = resolve;
  });
  const task = (name: string, end?: Promise<void>) => async () => {
    await end;
    log.push(name);
    if (name === 'a1') throw new Error('a1 failed');
  };
  // The rejection gets its handler before the task can fail, so it is not reported as unhandled.
  const failing = expect(tasks.runAfterPreviousTasks('a', task('a1', firstTaskEnded))).rejects.toThrow(
    'a1 failed',
  );
  const all = [tasks.runAfterPreviousTasks('a', task('a2')), tasks.runAfterPreviousTasks('b', task('b1'))];
  // `b1` can end while `a1` is still held open, so key `b` is free again and `a` is not.
  await all[1];
  expect([tasks.hasUnfinishedTask('a'), tasks.hasUnfinishedTask('b'), tasks.hasUnfinishedTask()]).toEqual([
    true,
    false,
    true,
  ]);
  endFirstTask();
  await Promise.all([failing, ...all]);
  expect(log).toEqual(['b1', 'a1', 'a2']);
  expect(tasks.hasUnfinishedTask()).toBe(false);
});
