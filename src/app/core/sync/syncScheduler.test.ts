/*
 * Drives the scheduler with mocked steps and fake timers, so that the debounce of 2.5 seconds and
 * the interval of 3 minutes pass without real waiting. Before each test, a new scheduler gets the
 * context of a signed-in user, and the mocked steps succeed with nothing sent or changed. Tests
 * then override single answers, and check both the resolved results and the calls that reach the
 * mocks.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SyncContext } from './syncContext';
import { SyncScheduler } from './syncScheduler';

/**
 * `canOperateExecutions` must be true, as a sync skips `syncOutbox` otherwise.
 */
const ana: SyncContext = {
  serverId: 'tovalin-prod',
  usuarioId: 'ana',
  empresaId: 'sabia',
  canAccessExecutions: true,
  canAccessReviews: false,
  canOperateExecutions: true,
  canCreateIndividualExecution: false,
  canAccessTargets: false,
};

const syncOutbox = vi.fn();
const syncDependencies = vi.fn();
/**
 * Must return a promise, because the scheduler calls `.catch` on the result.
 */
const configureBackgroundSync = vi.fn(async () => {});
const onSettled = vi.fn();
let hasWakeup: boolean;
let scheduler: SyncScheduler<string, unknown>;

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  syncOutbox.mockResolvedValue({ synced: 0 });
  syncDependencies.mockResolvedValue({ changed: false, nextDelta: 'seen' });
  hasWakeup = false;
  scheduler = new SyncScheduler({
    syncOutbox,
    syncDependencies,
    configureBackgroundSync,
    consumeBackgroundWakeup: async () => ({ pending: hasWakeup }),
    onSettled,
  });
  scheduler.setContext(ana);
});

afterEach(() => {
  scheduler.stop();
  vi.useRealTimers();
});

test('merges all sync requests that arrive during a sync into one more sync', async () => {
  let finish = (_: { synced: number }) => {};
  // Holds the first sync open until `finish` is called, so that the other three requests arrive
  // while it runs.
  syncOutbox.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  const requests = (['boot', 'resume', 'reconnect', 'interval'] as const).map((reason) =>
    scheduler.requestSync(reason),
  );
  finish({ synced: 2 });
  const results = await Promise.all(requests);
  expect(syncOutbox).toHaveBeenCalledTimes(2);
  // 'resume', 'reconnect' and 'interval' merge into 'reconnect'. The 'boot' caller gets that
  // result too, as it waits for the whole chain.
  expect(new Set(results.map(({ reason }) => reason))).toEqual(new Set(['reconnect']));
  expect(onSettled.mock.calls.map(([{ outboxSynced, changed }]) => [outboxSynced, changed])).toEqual([
    [2, true],
    [0, false],
  ]);
});

test('still syncs on time after the device’s clock was set back by a day', async () => {
  await scheduler.requestSync('boot');
  // Moves `Date` but not `performance.now()`. Measured with `Date`, the elapsed time would be
  // minus a day, and the delayed sync would wait that much longer.
  vi.setSystemTime(Date.now() - 24 * 3_600_000);
  const waiting = scheduler.requestSync('resume');
  expect(await scheduler.requestSync('interval')).toMatchObject({ skipped: 'debounced', ok: true });
  await vi.advanceTimersByTimeAsync(2500);
  expect(await waiting).toMatchObject({ ok: true, steps: ['outbox', 'dependencies'] });
  // The interval began at 0 ms and fires at 180,000 ms, which is 177,500 ms after the delayed
  // sync, so it isn't debounced and makes the third call.
  await vi.advanceTimersByTimeAsync(180_000);
  expect(syncOutbox).toHaveBeenCalledTimes(3);
});

test.each([
  ['nobody is signed in', () => scheduler.setContext(null), { skipped: 'no-context', ok: true }],
  [
    'the device is offline',
    () => scheduler.setEnvironment({ online: false, foreground: true }),
    { skipped: 'offline', ok: false },
  ],
  [
    'the app isn’t visible',
    () => scheduler.setEnvironment({ online: true, foreground: false }),
    { skipped: 'background', ok: true },
  ],
])('doesn’t sync while %s', async (_, change, expected) => {
  await change();
  expect(await scheduler.requestSync('interval')).toMatchObject(expected);
  // Long enough for three intervals of 180,000 ms, so one that was left running would show up
  // here.
  await vi.advanceTimersByTimeAsync(600_000);
  expect(syncOutbox).not.toHaveBeenCalled();
});

test('lets the phone wake the app up for syncs in the background until the user signs out', async () => {
  await scheduler.setEnvironment({ online: true, foreground: false });
  expect(await scheduler.requestSync('wakeup')).toMatchObject({ ok: true });
  hasWakeup = true;
  // Lets the debounce pass. Otherwise the next request would wait for a fake timer that nothing
  // advances, and the test would hang.
  await vi.advanceTimersByTimeAsync(2500);
  expect(await scheduler.setEnvironment({ online: true, foreground: true })).toMatchObject({
    reason: 'wakeup',
  });
  scheduler.setContext(null);
  expect(configureBackgroundSync.mock.calls).toEqual([
    [true, 15],
    [false, 15],
  ]);
});

test('stops a sync when another user signs in, and doesn’t use its result for that user', async () => {
  syncOutbox.mockImplementationOnce(async () => {
    scheduler.setContext({ ...ana, usuarioId: 'bia' });
    return { synced: 1 };
  });
  expect(await scheduler.requestSync('boot')).toMatchObject({ skipped: 'context-changed', outboxSynced: 1 });
  expect(onSettled).not.toHaveBeenCalled();
  // Starts at once, as the change of user reset the debounce. The new user has no hashes yet,
  // hence `undefined` below.
  await scheduler.requestSync('boot');
  expect(syncDependencies.mock.calls.map(([context, delta]) => [context.usuarioId, delta])).toEqual([
    ['bia', undefined],
  ]);
});

test('syncs again after a sync that failed because the vault was locked or a request was lost', async () => {
  // Manual requests aren't debounced, so the three can follow one another without advancing the
  // timers.
  syncOutbox.mockResolvedValueOnce({ synced: 0, deferredLock: true });
  expect(await scheduler.requestSync('manual')).toMatchObject({ skipped: 'vault-locked', ok: false });
  syncDependencies.mockRejectedValueOnce(new Error('Sem resposta'));
  expect(await scheduler.requestSync('manual')).toMatchObject({ ok: false, error: 'Sem resposta' });
  expect(await scheduler.requestSync('manual')).toMatchObject({ ok: true });
  expect(onSettled).toHaveBeenCalledOnce();
});
