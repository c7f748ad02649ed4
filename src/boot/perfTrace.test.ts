/*
 * Runs the trace against a `localStorage` held in a map and reads back the entries it wrote. Each
 * test imports the module anew after `vi.resetModules()`, because active flows and counters live
 * in module variables and would otherwise carry over.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const KEY = 'tovalin.mobile.perf-trace.v1';
const stored = new Map<string, string>();
const entries = () => JSON.parse(stored.get(KEY) ?? '[]');

beforeEach(() => {
  stored.clear();
  vi.resetModules();
  vi.spyOn(console, 'info').mockReturnValue();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
  });
});

test('stores no performance measurements while they are switched off', async () => {
  const trace = await import('./perfTrace');
  trace.startPerfFlow(false, 'boot');
  trace.countNativeOperation('reads');
  trace.recordPerfTrace('boot', 'READY');
  expect(stored.size).toBe(0);
});

test('measures each flow (app start, opening a form) until it is ready, and counts its native operations', async () => {
  const trace = await import('./perfTrace');
  trace.startPerfFlow(true, 'boot');
  trace.countNativeOperation('reads');
  trace.startPerfFlow(true, 'runner');
  trace.countNativeOperation('unlocks', 12.4);
  trace.recordPerfTrace('boot', 'READY');
  trace.recordPerfTrace('boot', 'RENDER');

  // One unlock adds an entry to both active flows. "RENDER" is missing because "READY" had already
  // ended the flow.
  expect(entries().map((entry: Record<string, unknown>) => [entry.flow, entry.stage])).toEqual([
    ['boot', 'START'],
    ['runner', 'START'],
    ['boot', 'UNLOCK_WAIT_DONE'],
    ['runner', 'UNLOCK_WAIT_DONE'],
    ['boot', 'READY'],
  ]);
  // The read was counted before `runner` started, so only `boot` includes it. The wait of 12.4 ms
  // is rounded to 12.
  expect(entries()[3]).toMatchObject({ wait_ms: 12, native_since_start: { reads: 0, unlocks: 1 } });
  expect(entries()[4]).toMatchObject({ native_since_start: { reads: 1, unlocks: 1 } });
});

test('keeps only the newest 200 performance measurements, even if the stored ones were damaged', async () => {
  const trace = await import('./perfTrace');
  // Valid JSON but no array, so the trace starts again from an empty list.
  stored.set(KEY, '{"not":"a list"}');
  trace.startPerfFlow(true, 'runner');
  for (let count = 0; count < 250; count++) trace.recordPerfTrace('runner', `STAGE ${count}`);
  // START and 250 stages make 251 entries, of which the oldest 51 are dropped.
  expect(entries()).toHaveLength(200);
  expect(entries()[199].stage).toBe('STAGE 249');
});
