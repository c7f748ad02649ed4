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

test('leaves no trace while switched off', async () => {
  const trace = await import('./perfTrace');
  trace.startPerfFlow(false, 'grid');
  trace.countNativeOperation('reads');
  trace.recordPerfTrace('grid', 'READY');
  expect([stored.size, trace.currentPerfOperationId()]).toEqual([0, null]);
});

test('counts what the phone did since the flow began, and ends with its last stage', async () => {
  const trace = await import('./perfTrace');
  trace.startPerfFlow(true, 'grid', 'offline');
  trace.countNativeOperation('reads');
  trace.startPerfFlow(true, 'runner');
  trace.countNativeOperation('unlocks', 12.4);
  trace.recordPerfTrace('grid', 'READY', 30);
  trace.startPerfFlow(true, 'grid');

  expect(
    entries().map((entry: Record<string, unknown>) => [entry.flow, entry.stage, entry.scenario]),
  ).toEqual([
    ['grid', 'START', 'cold'],
    ['runner', 'START', 'runner'],
    ['grid', 'UNLOCK_WAIT_DONE', 'cold'],
    ['runner', 'UNLOCK_WAIT_DONE', 'runner'],
    ['grid', 'READY', 'cold'],
    ['grid', 'START', 'warm'],
  ]);
  expect(entries()[3]).toMatchObject({ wait_ms: 12, native_since_start: { reads: 0, unlocks: 1 } });
  expect(entries()[4]).toMatchObject({ count: 30, network: 'offline', native_since_start: { reads: 1 } });
});

test('keeps the newest 200 entries and forgives a broken store', async () => {
  const trace = await import('./perfTrace');
  stored.set(KEY, '{"not":"a list"}');
  trace.startPerfFlow(true, 'runner');
  for (let count = 0; count < 250; count++) trace.recordPerfTrace('runner', 'CLICK', count);
  expect(entries()).toHaveLength(200);
  expect(entries()[199].count).toBe(249);
});

test('tells how long the last work in the vault waited and took, also when it failed', async () => {
  const trace = await import('./perfTrace');
  vi.spyOn(performance, 'now').mockReturnValueOnce(30).mockReturnValueOnce(42.4);
  await expect(trace.timeNativeWork(10, () => Promise.reject(new Error('locked')))).rejects.toThrow('locked');
  expect(trace.lastNativeTiming()).toEqual({ queue_wait_ms: 20, execution_ms: 12 });
});
