/**
 * Simulated time: each call to the phone or the server takes a random time, and only one continues at a time. The same
 * seed repeats the same day on any machine; another seed finds other race conditions.
 */
import { createHash } from 'node:crypto';
import { vi } from 'vitest';
import type { SampleRandom } from '../standins/backend/sample/random';
import type { TestServer } from '../standins/backend/testing/testServer';

/** Minimum time of a call to the phone, and latency of the server, in milliseconds: each day has its own. */
const SHELL_CALL_TIMES = [0.05, 0.2, 2];
const SERVER_LATENCIES = [1, 5, 40];
/** Limits how many times longer than the minimum a call may take. */
const MAX_DELAY_FACTOR = 400;

interface Sleeper {
  until: number;
  wake: () => void;
}

export class SimulatedClock {
  private now = Date.parse('2026-03-02T08:00:00-03:00');
  private readonly shellCallTime: number;
  private readonly serverLatency: number;
  private readonly sleepers: Sleeper[] = [];
  private isTicking = false;
  private isPaused = false;
  private resolveIdle: () => void = () => {};
  private idle: Promise<void> | null = null;

  constructor(private readonly random: SampleRandom) {
    this.shellCallTime = random.pick(SHELL_CALL_TIMES);
    this.serverLatency = random.pick(SERVER_LATENCIES);
    vi.useFakeTimers({ toFake: ['Date'], now: this.now });
    vi.spyOn(performance, 'now').mockImplementation(() => this.now);
    // hashes synchronously, as the real digests would be ready in any order
    const digest = async (_: string, bytes: Uint8Array) =>
      new Uint8Array(createHash('sha256').update(bytes).digest()).buffer;
    vi.stubGlobal('crypto', { randomUUID: () => random.id(), subtle: { digest } });
  }

  delayShellCall(): Promise<void> {
    return this.delay(this.shellCallTime);
  }

  /** Returns the same server, with latency before and after each request. */
  withLatency(server: TestServer): TestServer {
    const callWithLatency = async <Result>(ask: () => Promise<Result>) => {
      await this.delay(this.serverLatency);
      const result = await this.pauseDuring(ask);
      await this.delay(this.serverLatency);
      return result;
    };
    return {
      ...server,
      call: (request, options) => callWithLatency(() => server.call(request, options)),
      signIn: (email, portal) => callWithLatency(() => server.signIn(email, portal)),
    };
  }

  /** Resolves when no call is delayed any more: whatever still waits then waits for ever. */
  waitUntilIdle(): Promise<void> {
    this.idle ??= new Promise((resolve) => {
      this.resolveIdle = resolve;
    });
    this.wakeNextSleeper();
    return this.idle;
  }

  private delay(minimum: number): Promise<void> {
    const time = minimum * Math.min(MAX_DELAY_FACTOR, 1 / this.random.next());
    return new Promise((wake) => {
      this.sleepers.push({ until: this.now + time, wake });
      this.wakeNextSleeper();
    });
  }

  /** Pauses the clock for work that takes real time. */
  private async pauseDuring<Result>(task: () => Promise<Result>): Promise<Result> {
    this.isPaused = true;
    try {
      return await task();
    } finally {
      this.isPaused = false;
      this.wakeNextSleeper();
    }
  }

  /** Waits one turn of the event loop, in which the call woken last reaches its next delay. */
  private wakeNextSleeper(): void {
    if (this.isTicking || this.isPaused) return;
    this.isTicking = true;
    setImmediate(() => {
      this.isTicking = false;
      if (this.isPaused) return;
      const next = this.sleepers.reduce<Sleeper | null>(
        (first, other) => (first && first.until <= other.until ? first : other),
        null,
      );
      if (!next) {
        this.idle = null;
        this.resolveIdle();
        return;
      }
      this.sleepers.splice(this.sleepers.indexOf(next), 1);
      this.now = next.until;
      vi.setSystemTime(this.now);
      next.wake();
      this.wakeNextSleeper();
    });
  }
}
