/*
 * Starts five overlapping calls on one `PluginThread` and reads from a shared log when each of
 * them held the thread.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { PluginThread } from './pluginThread';

it('runs native calls one at a time, but starts the next one while a call waits for the user', async () => {
  const thread = new PluginThread();
  const log: string[] = [];
  const run = (name: string, work: () => Promise<unknown>) =>
    thread.run(async () => {
      log.push(`${name} begins`);
      await work();
      // Not reached when the work fails, so `refused` has no such line; that `question` still
      // begins shows that a failure frees the thread.
      log.push(`${name} ends`);
    });

  const calls = [
    run('read', () => pause(20)),
    run('refused', () => pause(10).then(() => Promise.reject(new Error('refused')))),
    run('question', async () => {
      await pause(5);
      // From here `write` may start. It needs 20 ms and `question` another 60, so `question` ends
      // last.
      thread.releaseThread();
      await pause(60);
    }),
    run('write', () => pause(20)),
    run('commit', async () => {}),
  ];
  const ends = await Promise.allSettled(calls);

  expect(ends.map(({ status }) => status === 'fulfilled')).toEqual([true, false, true, true, true]);
  expect(log).toEqual([
    'read begins',
    'read ends',
    'refused begins',
    'question begins',
    'write begins',
    'write ends',
    'commit begins',
    'commit ends',
    'question ends',
  ]);
});
