import { setTimeout as pause } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { KeyedQueue } from './keyedQueue';

test('runs tasks with the same key in order, even if one fails, and tasks with different keys in parallel', async () => {
  const tasks = new KeyedQueue();
  const log: string[] = [];
  const task = (name: string, time: number) => async () => {
    await pause(time);
    log.push(name);
    if (name === 'a1') throw new Error('a1 failed');
  };
  const failing = expect(tasks.runAfterPreviousTasks('a', task('a1', 30))).rejects.toThrow('a1 failed');
  const all = [
    tasks.runAfterPreviousTasks('a', task('a2', 0)),
    tasks.runAfterPreviousTasks('b', task('b1', 0)),
  ];
  await all[1];
  expect([tasks.hasUnfinishedTask('a'), tasks.hasUnfinishedTask('b'), tasks.hasUnfinishedTask()]).toEqual([
    true,
    false,
    true,
  ]);
  await Promise.all([failing, ...all]);
  expect(log).toEqual(['b1', 'a1', 'a2']);
  expect(tasks.hasUnfinishedTask()).toBe(false);
});
