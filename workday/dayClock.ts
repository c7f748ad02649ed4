/**
 * Simulated time: each call to the phone or the server takes a random time, and only one continues at a time. The same
 * seed repeats the same day on any machine; another seed finds other race conditions.
 */
import { createHash } from 'node:crypto';
import { vi } from 'vitest';
import type { SampleRandom } from '../standins/backend/sample/random';
import type { TestServer } from '../standins/backend/testing/testServer';

/** Minimum time of a call to the phone, and latency of the server, in milliseconds: each day has its own. */
const PHONES = [0.05, 0.2, 2];
const LINES = [1, 5, 40];
/** Limits how many times longer than the minimum a call may take. */
const LONGEST = 400;

interface Sleeper {
  until: number;
  wake: () => void;
}

export class DayClock {
  private now = Date.parse('2026-03-02T08:00:00-03:00');
  private readonly callOfThePhone: number;
  private readonly wayToTheServer: number;
  private readonly sleepers: Sleeper[] = [];
  private isTicking = false;
  private isStopped = false;
  private tellStandstill: () => void = () => {};
  private standstill: Promise<void> | null = null;

  constructor(private readonly dice: SampleRandom) {
    this.callOfThePhone = dice.pick(PHONES);
    this.wayToTheServer = dice.pick(LINES);
    vi.useFakeTimers({ toFake: ['Date'], now: this.now });
    vi.spyOn(performance, 'now').mockImplementation(() => this.now);
    // hashes synchronously, as the real digests would be ready in any order
    const digest = async (_: string, bytes: Uint8Array) =>
      new Uint8Array(createHash('sha256').update(bytes).digest()).buffer;
    vi.stubGlobal('crypto', { randomUUID: () => dice.id(), subtle: { digest } });
  }

  callPhone(): Promise<void> {
    return this.take(this.callOfThePhone);
  }

  /** Returns the same server, with latency before and after each request. */
  atDistance(server: TestServer): TestServer {
    const travel = async <Result>(ask: () => Promise<Result>) => {
      await this.take(this.wayToTheServer);
      const result = await this.stopFor(ask);
      await this.take(this.wayToTheServer);
      return result;
    };
    return {
      ...server,
      call: (request, options) => travel(() => server.call(request, options)),
      signIn: (email, portal) => travel(() => server.signIn(email, portal)),
    };
  }

  /** Resolves when no call is delayed any more: whatever still waits then waits for ever. */
  nothingMoves(): Promise<void> {
    this.standstill ??= new Promise((resolve) => {
      this.tellStandstill = resolve;
    });
    this.tick();
    return this.standstill;
  }

  private take(least: number): Promise<void> {
    const time = least * Math.min(LONGEST, 1 / this.dice.next());
    return new Promise((wake) => {
      this.sleepers.push({ until: this.now + time, wake });
      this.tick();
    });
  }

  /** Pauses the clock for work that takes real time. */
  private async stopFor<Result>(task: () => Promise<Result>): Promise<Result> {
    this.isStopped = true;
    try {
      return await task();
    } finally {
      this.isStopped = false;
      this.tick();
    }
  }

  /** Waits one turn of the event loop, in which the call woken last reaches its next delay. */
  private tick(): void {
    if (this.isTicking || this.isStopped) return;
    this.isTicking = true;
    setImmediate(() => {
      this.isTicking = false;
      if (this.isStopped) return;
      const next = this.sleepers.reduce<Sleeper | null>(
        (first, other) => (first && first.until <= other.until ? first : other),
        null,
      );
      if (!next) {
        this.standstill = null;
        this.tellStandstill();
        return;
      }
      this.sleepers.splice(this.sleepers.indexOf(next), 1);
      this.now = next.until;
      vi.setSystemTime(this.now);
      next.wake();
      this.tick();
    });
  }
}
