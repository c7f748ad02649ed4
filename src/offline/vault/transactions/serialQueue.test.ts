/*
 * Checks the order in which `SerialQueue` runs operations, and when it warns of a deadlock. Timers
 * are faked, so the delays take no real time. Operations log their names as they end, which shows
 * the order they ran in.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SerialQueue } from './serialQueue';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

test('runs operations in the order of the calls, even after one has failed', async () => {
  const queue = new SerialQueue('vault');
  const log: string[] = [];
  const run = (name: string, time: number) =>
    queue.enqueueOperation(async () => {
      await pause(time);
      log.push(name);
      if (name === 'b') throw new Error('b failed');
    });
  const all = Promise.allSettled([run('a', 30), run('b', 20), run('c', 10)]);
  // The delays add up to exactly 60 ms when run in turn. Run together, they would log c, b, a.
  await vi.advanceTimersByTimeAsync(60);
  expect((await all).map(({ status }) => status)).toEqual(['fulfilled', 'rejected', 'fulfilled']);
  expect(log).toEqual(['a', 'b', 'c']);
});

test('runs urgent operations before all others that are waiting', async () => {
  const queue = new SerialQueue('vault');
  const log: string[] = [];
  const run = (name: string, isUrgent?: boolean) =>
    queue.enqueueOperation(async () => {
      await pause(10);
      log.push(name);
    }, isUrgent);
  void run('download');
  await vi.advanceTimersByTimeAsync(5);
  // Queued before the urgent operations, yet runs after both. `download` has already begun, so
  // nothing overtakes it.
  void run('images');
  void run('half a number', true);
  void run('a remark', true);
  await vi.advanceTimersByTimeAsync(60);
  expect(log).toEqual(['download', 'half a number', 'a remark', 'images']);
});

test('logs a warning about an operation that waits for its own queue, but not about a slow one', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const vault = new SerialQueue('vault');
  void vault.enqueueOperation(() => vault.enqueueOperation(async () => {}));
  void new SerialQueue('screen lock').enqueueOperation(() => pause(60_000));
  // The check every 10 s has fired once by now. Nothing waits behind the slow screen lock
  // operation, so its queue stays silent.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(warn.mock.calls).toEqual([[expect.stringContaining('operation of the vault holds up others')]]);
});
