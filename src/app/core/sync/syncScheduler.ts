/**
 * Decides when the phone's copy and the worker's lists are synced: every few minutes while the app is visible, when the
 * connection returns, and when the phone wakes the app up. Requests that arrive during a sync are merged into one more
 * sync.
 */
import { type SyncContext, syncContextKey } from './syncContext';

export type SyncReason = 'boot' | 'interval' | 'manual' | 'wakeup' | 'reconnect' | 'resume';

export interface SyncEnvironment {
  online: boolean;
  foreground: boolean;
}

export type SyncSkip =
  'no-context' | 'offline' | 'background' | 'debounced' | 'context-changed' | 'vault-locked';

export interface SyncResult<Snapshot = unknown> {
  ok: boolean;
  reason: SyncReason;
  /** Why the sync didn't run, or stopped early. */
  skipped?: SyncSkip;
  /**
   * A step is added once its call has resolved, so 'outbox' alone means that the sync stopped or
   * failed after that step.
   */
  steps: string[];
  /** Whether something was sent, or the lists have changed. */
  changed: boolean;
  outboxSynced: number;
  /**
   * Set in skipped results too, so it doesn't prove that a sync took place.
   */
  syncedAt: string;
  executionSnapshot?: Snapshot;
  error?: string;
}

interface OutboxResult {
  synced: number;
  /** Nothing can be sent until the worker opens the vault. */
  deferredLock?: boolean;
}

interface DependenciesResult<Delta, Snapshot> {
  changed: boolean;
  /** Hashes of the lists: the next sync detects changes by comparing them. */
  nextDelta: Delta;
  executionSnapshot?: Snapshot;
}

/**
 * Passed to both steps, so that a long one can stop early when the user changes.
 */
type IsCurrent = () => boolean;

interface SchedulerOptions<Delta, Snapshot> {
  /** Sends everything that waits on this phone. */
  syncOutbox(context: SyncContext, isCurrent: IsCurrent): Promise<OutboxResult>;
  syncDependencies(
    context: SyncContext,
    delta: Delta | undefined,
    isCurrent: IsCurrent,
  ): Promise<DependenciesResult<Delta, Snapshot>>;
  /** Lets the phone wake the app up regularly, even if it isn't visible. */
  configureBackgroundSync(enabled: boolean, intervalMinutes: number): Promise<void>;
  consumeBackgroundWakeup(): Promise<{ pending: boolean }>;
  /**
   * Called after a sync that ran to its end for a user who is still current, not after skipped or
   * stopped ones.
   */
  onSettled(result: SyncResult<Snapshot>, context: SyncContext): void;
  foregroundIntervalMs?: number;
  debounceMs?: number;
}

const FOREGROUND_INTERVAL_MS = 3 * 60_000;
const BACKGROUND_INTERVAL_MINUTES = 15;
const MIN_DEBOUNCE_MS = 10;

/** Reasons for which a sync runs even if the app isn't visible. */
const BACKGROUND_REASONS: readonly SyncReason[] = ['manual', 'wakeup'];

/**
 * 'manual' wins over 'wakeup', and that over 'reconnect'; between the others, the newer one wins.
 * Pending 'wakeup' and incoming 'reconnect' give 'wakeup', while pending 'resume' and incoming
 * 'interval' give 'interval'. Keeping 'manual' and 'wakeup' matters, as the merged sync may then
 * run even if the app isn't visible.
 */
export function mergeSyncReasons(pending: SyncReason | null, incoming: SyncReason): SyncReason {
  const strongest = (['manual', 'wakeup', 'reconnect'] as const).find(
    (reason) => reason === pending || reason === incoming,
  );
  return strongest ?? incoming;
}

const createEmptySyncResult = (reason: SyncReason) => ({
  ok: true,
  reason,
  steps: [],
  changed: false,
  outboxSynced: 0,
  syncedAt: new Date().toISOString(),
});

interface DebouncedSync<Snapshot> {
  timer: ReturnType<typeof setTimeout>;
  settle(result: SyncResult<Snapshot>): void;
  reason: SyncReason;
}

/**
 * Holds at most one running sync, one pending reason and one delayed sync. Requests go from
 * `requestSync` through `startOrQueueSync` to `runSync`, and their promises resolve with a result
 * even when a sync is skipped or a step fails.
 */
export class SyncScheduler<Delta, Snapshot> {
  private context: SyncContext | null = null;
  /** Incremented when the user, Portal or server changes: a sync that is still running then stops. */
  private generation = 0;
  private environment: SyncEnvironment = { online: true, foreground: true };
  private interval: ReturnType<typeof setInterval> | undefined;
  private debounced: DebouncedSync<Snapshot> | null = null;
  private running: Promise<SyncResult<Snapshot>> | null = null;
  private pending: SyncReason | null = null;
  /** From `performance.now()`, as the next sync would be late if the system clock were set back. */
  private lastStart = Number.NEGATIVE_INFINITY;
  private lastResult: SyncResult<Snapshot> | null = null;
  /**
   * Kept by context key when the user changes, so that a user who returns is compared with their
   * own earlier hashes.
   */
  private readonly deltas = new Map<string, Delta>();

  constructor(private readonly options: SchedulerOptions<Delta, Snapshot>) {}

  setContext(context: SyncContext | null): void {
    const isSame = syncContextKey(context) === syncContextKey(this.context);
    // Replaced even if the key is the same, so that the next sync uses the new rights. A running
    // one keeps the object it started with.
    this.context = context;
    if (!isSame) {
      this.generation += 1;
      this.pending = null;
      this.cancelDebouncedSync('context-changed');
      // Lets the new user's first sync start at once, without waiting for the previous user's
      // debounce.
      this.lastStart = Number.NEGATIVE_INFINITY;
      this.configureBackgroundWakeups(context !== null);
    }
    this.restartSyncInterval();
  }

  /**
   * Resolves with null if the change calls for no sync. The new state is stored first, as
   * `requestSync` decides by it.
   */
  async setEnvironment(environment: SyncEnvironment): Promise<SyncResult<Snapshot> | null> {
    const before = this.environment;
    this.environment = { ...environment };
    this.restartSyncInterval();
    if (!this.context || !environment.online || !environment.foreground) return null;
    // A returning connection comes first, so a waiting wakeup isn't consumed here.
    if (!before.online) return this.requestSync('reconnect');
    if (before.foreground) return null;
    const { pending } = await this.options.consumeBackgroundWakeup().catch(() => ({ pending: false }));
    return this.requestSync(pending ? 'wakeup' : 'resume');
  }

  async requestSync(reason: SyncReason): Promise<SyncResult<Snapshot>> {
    const skipReason = this.findSyncSkipReason(reason);
    if (skipReason) return this.buildSkippedSyncResult(reason, skipReason);
    // Runs without the debounce and takes the place of a delayed sync, whose caller gets
    // 'debounced' with `ok: true`.
    if (reason === 'manual') {
      this.cancelDebouncedSync('debounced');
      return this.startOrQueueSync(reason);
    }
    const { debounceMs = 2500 } = this.options;
    const elapsed = performance.now() - this.lastStart;
    if (elapsed >= debounceMs) {
      this.lastStart = performance.now();
      return this.startOrQueueSync(reason);
    }
    if (this.running) return this.startOrQueueSync(reason);
    // The delayed sync covers this request too, so its caller isn't kept waiting.
    if (this.debounced) return this.buildSkippedSyncResult(reason, 'debounced');
    // If the last start was 1000 ms ago, the timer waits the remaining 1500 ms of the default
    // 2500. After 2495 ms, it waits 10 ms rather than 5.
    return new Promise((settle) => {
      const timer = setTimeout(
        () => {
          this.debounced = null;
          this.lastStart = performance.now();
          settle(this.startOrQueueSync(reason));
        },
        Math.max(MIN_DEBOUNCE_MS, debounceMs - elapsed),
      );
      // `settle` is kept so that a cancelled sync still resolves; otherwise its caller would wait
      // forever.
      this.debounced = { timer, settle, reason };
    });
  }

  getState() {
    return {
      contextKey: syncContextKey(this.context),
      env: { ...this.environment },
      inFlight: this.running !== null,
      timerActive: this.interval !== undefined,
      lastResult: this.lastResult,
    };
  }

  /**
   * A running sync isn't interrupted, as the generation stays the same, but the pending one is
   * dropped.
   */
  stop(): void {
    clearInterval(this.interval);
    this.interval = undefined;
    this.pending = null;
    this.cancelDebouncedSync('debounced');
    this.configureBackgroundWakeups(false);
  }

  private findSyncSkipReason(reason: SyncReason): SyncSkip | null {
    if (!this.context) return 'no-context';
    if (!this.environment.online) return 'offline';
    return this.environment.foreground || BACKGROUND_REASONS.includes(reason) ? null : 'background';
  }

  private buildSkippedSyncResult(reason: SyncReason, skipped: SyncSkip): SyncResult<Snapshot> {
    const ok = skipped !== 'offline' && skipped !== 'context-changed' && skipped !== 'vault-locked';
    return { ...createEmptySyncResult(reason), ok, skipped };
  }

  /** Cancels the delayed sync, and resolves its promise as skipped. */
  private cancelDebouncedSync(skipped: SyncSkip): void {
    if (!this.debounced) return;
    const { timer, settle, reason } = this.debounced;
    clearTimeout(timer);
    this.debounced = null;
    settle(this.buildSkippedSyncResult(reason, skipped));
  }

  private configureBackgroundWakeups(enabled: boolean): void {
    // if the phone doesn't support this, the app syncs only while it is open
    this.options.configureBackgroundSync(enabled, BACKGROUND_INTERVAL_MINUTES).catch(() => {});
  }

  /**
   * Clears the old interval first, so that two never run side by side. Each call begins a full
   * interval anew.
   */
  private restartSyncInterval(): void {
    clearInterval(this.interval);
    const { online, foreground } = this.environment;
    const { foregroundIntervalMs = FOREGROUND_INTERVAL_MS } = this.options;
    const isDue = this.context !== null && online && foreground;
    this.interval = isDue
      ? setInterval(() => void this.requestSync('interval'), foregroundIntervalMs)
      : undefined;
  }

  /**
   * Keeps syncs from overlapping. A caller who joins gets the promise of the whole chain, which
   * resolves after the merged sync.
   */
  private startOrQueueSync(reason: SyncReason): Promise<SyncResult<Snapshot>> {
    if (this.running) {
      this.pending = mergeSyncReasons(this.pending, reason);
      return this.running;
    }
    this.running = this.syncUntilNothingPending(reason).finally(() => {
      this.running = null;
    });
    return this.running;
  }

  private async syncUntilNothingPending(first: SyncReason): Promise<SyncResult<Snapshot>> {
    let result = await this.runSync(first);
    while (this.pending) {
      const reason = this.pending;
      // Cleared before the sync starts, so that a request arriving during it leads to another one.
      this.pending = null;
      // A reason that is no longer allowed, for example because the connection was lost, is
      // dropped, and the previous result stands.
      if (!this.findSyncSkipReason(reason)) result = await this.runSync(reason);
    }
    return result;
  }

  private async runSync(reason: SyncReason): Promise<SyncResult<Snapshot>> {
    const { context, generation } = this;
    // Checked again, as a delayed sync gets here some time after `requestSync` was called, and the
    // connection may be gone by then.
    const obstacle = this.findSyncSkipReason(reason);
    if (!context || obstacle) return this.buildSkippedSyncResult(reason, obstacle ?? 'no-context');
    const isCurrent = () => generation === this.generation;
    const result: SyncResult<Snapshot> = createEmptySyncResult(reason);
    const stopped = (skipped: SyncSkip) => ({ ...result, ok: false, skipped });
    try {
      if (context.canOperateExecutions) {
        const { synced, deferredLock } = await this.options.syncOutbox(context, isCurrent);
        result.steps.push('outbox');
        // Counted before the checks below, so that a stopped result still tells how much was sent.
        result.outboxSynced += synced;
        if (!isCurrent()) return stopped('context-changed');
        if (deferredLock) return stopped('vault-locked');
      }
      const key = syncContextKey(context);
      const refresh = await this.options.syncDependencies(context, this.deltas.get(key), isCurrent);
      result.steps.push('dependencies');
      if (!isCurrent()) return stopped('context-changed');
      // Reached only if the steps succeeded for a user who is still current. A sync that stops or
      // fails in a step leaves the old hashes, so the next one compares with them again.
      this.deltas.set(key, refresh.nextDelta);
      result.changed = refresh.changed || result.outboxSynced > 0;
      result.syncedAt = new Date().toISOString();
      result.executionSnapshot = refresh.executionSnapshot;
      this.lastResult = result;
      this.options.onSettled(result, context);
      return result;
    } catch (failure) {
      // A failure resolves as a result with `ok: false`, which keeps the steps done and the number
      // sent before it.
      const error = failure instanceof Error ? failure.message : String(failure);
      this.lastResult = { ...result, ok: false, syncedAt: new Date().toISOString(), error };
      return this.lastResult;
    }
  }
}
