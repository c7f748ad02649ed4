/**
 * Measures how long workers wait on real phones for the start of the app and the opening of a form. Each stage is
 * written to a ring buffer in local storage and to the device's log. Does nothing while no flow is active.
 */
import { randomUuid } from '../text/data/identifiers';

type PerfFlow = 'boot' | 'runner';

const COUNTERS = ['transactions', 'reads', 'writes', 'commits', 'rollbacks', 'unlocks'] as const;
export type NativeCounter = (typeof COUNTERS)[number];
type NativeCounts = Record<NativeCounter, number>;

interface ActiveFlow {
  operation: string;
  start: number;
  countsAtStart: NativeCounts;
}

const STORAGE_KEY = 'tovalin.mobile.perf-trace.v1';
const MAX_ENTRIES = 200;
const LAST_STAGES = ['READY', 'ERROR'];

const bootId = randomUuid();
const activeFlows = new Map<PerfFlow, ActiveFlow>();
const counts: NativeCounts = { transactions: 0, reads: 0, writes: 0, commits: 0, rollbacks: 0, unlocks: 0 };

const roundMilliseconds = (milliseconds: number) => Math.max(0, Math.round(milliseconds));

export function startPerfFlow(enabled: boolean, flow: PerfFlow): void {
  if (!enabled) return;
  activeFlows.set(flow, {
    operation: randomUuid(),
    start: performance.now(),
    countsAtStart: { ...counts },
  });
  recordPerfTrace(flow, 'START');
}

export function recordPerfTrace(flow: PerfFlow, stage: string, waitMs?: number): void {
  const active = activeFlows.get(flow);
  if (!active) return;
  const now = performance.now();
  storeTraceEntry({
    boot: bootId,
    operation: active.operation,
    flow,
    stage,
    elapsed_ms: roundMilliseconds(now - active.start),
    native_since_start: Object.fromEntries(
      COUNTERS.map((name) => [name, counts[name] - active.countsAtStart[name]]),
    ),
    ...(flow === 'boot' && stage === 'START' && { webview_navigation_ms: Math.round(now) }),
    ...(waitMs !== undefined && Number.isFinite(waitMs) && { wait_ms: roundMilliseconds(waitMs) }),
  });
  if (LAST_STAGES.includes(stage)) activeFlows.delete(flow);
}

function storeTraceEntry(entry: object): void {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]');
    const earlier = Array.isArray(stored) ? stored.slice(1 - MAX_ENTRIES) : [];
    localStorage.setItem(STORAGE_KEY, JSON.stringify([...earlier, entry]));
  } catch {
    // a full storage must not disturb the measurement; the log below still gets the entry
  }
  // biome-ignore lint/suspicious/noConsole: the device's log is where the figures are read
  console.info('MOBILE_PERF_TRACE', JSON.stringify(entry));
}

export function countNativeOperation(counter: NativeCounter, milliseconds?: number): void {
  if (activeFlows.size === 0) return;
  counts[counter] += 1;
  if (counter !== 'unlocks' || milliseconds === undefined) return;
  for (const flow of activeFlows.keys()) recordPerfTrace(flow, 'UNLOCK_WAIT_DONE', milliseconds);
}
