/*
 * Checks the order of queued operations, and that an operation waiting for another one of its own
 * queue is refused instead of hanging. The pauses keep an operation running across turns of the
 * event loop, so that other calls meet a queue that is held.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { SerialQueue } from './serialQueue';

test('operations run one at a time in the order of the calls, also after a failure', async () => {
  const queue = new SerialQueue('vault');
  const log: string[] = [];
  const operation = (name: string) => async () => {
    log.push(`${name} begins`);
    await pause();
    log.push(`${name} ends`);
    if (name === 'a') throw new Error('a failed');
    return name;
  };
  const results = await Promise.allSettled(['a', 'b', 'c'].map((name) => queue.run(operation(name))));
  expect(results).toMatchObject([{ reason: new Error('a failed') }, { value: 'b' }, { value: 'c' }]);
  expect(log).toEqual(['a begins', 'a ends', 'b begins', 'b ends', 'c begins', 'c ends']);
});

type Run = <Result>(operation: () => Promise<Result>) => Promise<Result>;

// Each case puts the running operation on the inner call's await stack in another way.
test.each<[string, (run: Run) => Promise<unknown>]>([
  ['awaits', async (run) => void (await run(pause))],
  ['hands on', (run) => run(pause)],
  ['hands on through others', async (run) => (async () => (async () => run(pause))())()],
  ['awaits among others', (run) => Promise.all([pause(), (async () => run(pause))()])],
  ['continues after', (run) => run(pause).then(() => pause())],
])('an operation that %s another one fails instead of hanging', async (_, wait) => {
  const queue = new SerialQueue('vault');
  const run: Run = (operation) => queue.run(operation);
  const holding = run(async () => {
    // `next` is queued during this pause, so the refused inner call stands behind it and must not
    // block it or let it begin early.
    await pause();
    return wait(run);
  });
  const next = run(async () => 'next');
  await expect(holding).rejects.toThrow('An operation of the vault waits for another one');
  expect(await next).toBe('next');
});

test('what a running operation starts without waiting for it, and other queues, are no mistake', async () => {
  const [outer, inner] = [new SerialQueue('outer'), new SerialQueue('inner')];
  const started: Promise<string>[] = [];
  const result = await outer.run(async () => {
    await pause();
    // The promise is only stored: awaiting it here would be refused. It runs after the outer
    // operation has ended.
    started.push(outer.run(async () => 'later'));
    // Another queue has its own holder, so waiting for it is allowed.
    return inner.run(async () => {
      await pause();
      return 'inner';
    });
  });
  expect(result).toBe('inner');
  expect(await Promise.all(started)).toEqual(['later']);
});
