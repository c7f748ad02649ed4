/**
 * Times the moments that field workers wait for, on real phones: each flow leaves its stages in a ring in
 * local storage and in the device's log. Does nothing while no flow is active.
 */
import { randomUuid } from '../text/data/identifiers';

export type PerfFlow = 'boot' | 'runner' | 'return' | 'grid';

const COUNTERS = ['transactions', 'reads', 'writes', 'commits', 'rollbacks', 'unlocks'] as const;
export type NativeCounter = (typeof COUNTERS)[number];
type NativeCounts = Record<NativeCounter, number>;

interface NativeTiming {
  queue_wait_ms: number;
  execution_ms: number;
}

interface ActiveFlow {
  operation: string;
  start: number;
  countsAtStart: NativeCounts;
  scenario: string;
  network: string;
}

const STORAGE_KEY = 'tovalin.mobile.perf-trace.v1';
const KEPT_ENTRIES = 200;
const LAST_STAGES = ['READY', 'ERROR', 'DONE'];

const bootId = randomUuid();
const activeFlows = new Map<PerfFlow, ActiveFlow>();
const counts: NativeCounts = { transactions: 0, reads: 0, writes: 0, commits: 0, rollbacks: 0, unlocks: 0 };
let hasGridStarted = false;
let lastTiming: NativeTiming = { queue_wait_ms: 0, execution_ms: 0 };

const wholeMs = (milliseconds: number) => Math.max(0, Math.round(milliseconds));

export function startPerfFlow(enabled: boolean, flow: PerfFlow, network = 'unknown'): void {
  if (!enabled) return;
  let scenario: string = flow;
  if (flow === 'grid') {
    scenario = hasGridStarted ? 'warm' : 'cold';
    hasGridStarted = true;
  }
  activeFlows.set(flow, {
    operation: randomUuid(),
    start: performance.now(),
    countsAtStart: { ...counts },
    scenario,
    network,
  });
  recordPerfTrace(flow, 'START');
}

export function recordPerfTrace(
  flow: PerfFlow,
  stage: string,
  count?: number,
  waitMs?: number,
  timing?: NativeTiming,
): void {
  const active = activeFlows.get(flow);
  if (!active) return;
  const now = performance.now();
  keep({
    boot: bootId,
    operation: active.operation,
    flow,
    stage,
    scenario: active.scenario,
    network: active.network,
    elapsed_ms: wholeMs(now - active.start),
    native_since_start: Object.fromEntries(
      COUNTERS.map((name) => [name, counts[name] - active.countsAtStart[name]]),
    ),
    ...(flow === 'boot' && stage === 'START' && { webview_navigation_ms: Math.round(now) }),
    ...(Number.isSafeInteger(count) && Number(count) >= 0 && { count }),
    ...(waitMs !== undefined && Number.isFinite(waitMs) && { wait_ms: wholeMs(waitMs) }),
    ...(timing && {
      queue_wait_ms: wholeMs(timing.queue_wait_ms),
      execution_ms: wholeMs(timing.execution_ms),
    }),
  });
  if (LAST_STAGES.includes(stage)) activeFlows.delete(flow);
}

function keep(entry: object): void {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]');
    const earlier = Array.isArray(stored) ? stored.slice(1 - KEPT_ENTRIES) : [];
    localStorage.setItem(STORAGE_KEY, JSON.stringify([...earlier, entry]));
  } catch {
    // a full storage must not disturb what is being measured; the log below still has the entry
  }
  // biome-ignore lint/suspicious/noConsole: the device's log is where the figures are read
  console.info('MOBILE_PERF_TRACE', JSON.stringify(entry));
}

export const isPerfFlowActive = (flow: PerfFlow) => activeFlows.has(flow);

/** The operation that native calls of this moment belong to. */
export function currentPerfOperationId(): string | null {
  for (const flow of ['runner', 'return', 'grid', 'boot'] as const) {
    const active = activeFlows.get(flow);
    if (active) return active.operation;
  }
  return null;
}

export function countNativeOperation(counter: NativeCounter, milliseconds?: number): void {
  if (activeFlows.size === 0) return;
  counts[counter] += 1;
  if (counter !== 'unlocks' || milliseconds === undefined) return;
  for (const flow of activeFlows.keys()) recordPerfTrace(flow, 'UNLOCK_WAIT_DONE', undefined, milliseconds);
}

/** Remembers how long work in the vault had to wait for its turn, and how long it took. */
export async function timeNativeWork<Result>(queuedAt: number, work: () => Promise<Result>): Promise<Result> {
  const startedAt = performance.now();
  try {
    return await work();
  } finally {
    setLastNativeTiming(startedAt - queuedAt, performance.now() - startedAt);
  }
}

function setLastNativeTiming(queueWaitMs: number, executionMs: number): void {
  lastTiming = { queue_wait_ms: wholeMs(queueWaitMs), execution_ms: wholeMs(executionMs) };
}

export const lastNativeTiming = () => lastTiming;
