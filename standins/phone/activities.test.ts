/*
 * Runs two overlapping activities on fake timers and compares the order of everything they log.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { createActivityOpener } from './activities';

afterEach(() => {
  vi.useRealTimers();
});

it('reports that the app is visible again only after all system dialogs have returned their results', async () => {
  vi.useFakeTimers();
  const log: unknown[] = [];
  const openActivity = createActivityOpener((isInFront) => log.push(isInFront ? 'front' : 'background'));

  openActivity(() => Promise.reject(new Error('not passed'))).catch(({ message }) => log.push(message));
  await vi.advanceTimersByTimeAsync(50);
  // Opened at 50 ms, this one ends at 250 ms, after the first has failed at 200 ms, so 'front' is
  // logged once.
  openActivity(() => 'granted').then((result) => log.push(result));
  await vi.runAllTimersAsync();

  expect(log).toEqual(['background', 'background', 'not passed', 'granted', 'front']);
});
