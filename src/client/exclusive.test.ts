/*
 * Checks that tasks sharing a lock run one after the other, and that they still run when the
 * browser refuses the means of locking. The tests use fake timers, so a minute of work passes only
 * when a test advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LeaseLock, runExclusiveByName } from './exclusive';
import { stubBrowser } from './testBrowser';

beforeEach(() => {
  stubBrowser();
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

/** Work that takes a minute: longer than a lease lasts unless it is renewed. */
function minuteOfWork(log: string[], name: string) {
  return async () => {
    log.push(`${name} begins`);
    await new Promise((resolve) => setTimeout(resolve, 60_000));
    log.push(`${name} ends`);
  };
}

test('runs the tasks of two tabs one after the other', async () => {
  const log: string[] = [];
  const tabs = ['a', 'b'].map((name) =>
    new LeaseLock(localStorage, 'lock').runWithLease(minuteOfWork(log, name)),
  );
  // Two tasks of 60 seconds in sequence need 120 seconds, which leaves 10 for passing on the lock.
  await vi.advanceTimersByTimeAsync(130_000);
  await Promise.all(tabs);
  expect(log).toEqual(['a begins', 'a ends', 'b begins', 'b ends']);
  expect(localStorage.getItem('lock')).toBeNull();
});

test('takes over the lock of a closed tab after its lease has expired', async () => {
  // The lease has 30 seconds left: the work must still wait after 29 and must have run after 31.
  localStorage.setItem('lock', JSON.stringify({ owner: 'closed tab', expiresAt: Date.now() + 30_000 }));
  const work = vi.fn(async () => 'done');
  const result = new LeaseLock(localStorage, 'lock').runWithLease(work);
  await vi.advanceTimersByTimeAsync(29_000);
  expect(work).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2_000);
  expect(await result).toBe('done');
});

test('runs a task without a lock if localStorage is full', async () => {
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  // No timer is advanced here, so the task must run without waiting for one.
  expect(await new LeaseLock(localStorage, 'lock').runWithLease(async () => 'done')).toBe('done');
});

test('runs a task without a lock if the browser allows neither locks nor localStorage', async () => {
  const refusal = new DOMException('Access is denied for this document.', 'SecurityError');
  vi.stubGlobal('navigator', { locks: { request: () => Promise.reject(refusal) } });
  // The getter makes even reading `localStorage` throw, before any of its methods is called.
  Object.defineProperty(globalThis, 'localStorage', {
    configurable: true,
    get() {
      throw refusal;
    },
  });
  expect(await runExclusiveByName('name', async () => 'done')).toBe('done');
});

test('runs tasks of the same name in one tab in order, even after one has failed', async () => {
  const log: string[] = [];
  const failing = runExclusiveByName('name', async () => {
    await minuteOfWork(log, 'a')();
    throw new Error('a failed');
  });
  const next = runExclusiveByName('name', minuteOfWork(log, 'b'));
  // Attached before the clock moves, as `failing` rejects during the advance and would otherwise
  // be reported as an unhandled rejection.
  const failed = expect(failing).rejects.toThrow('a failed');
  await vi.advanceTimersByTimeAsync(130_000);
  await Promise.all([failed, next]);
  expect(log).toEqual(['a begins', 'a ends', 'b begins', 'b ends']);
});
