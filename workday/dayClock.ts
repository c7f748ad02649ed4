/**
 * The time of a played day. Everything that phone and server do takes as long as the dice say, and one thing moves at
 * a time. So the same seed plays the same day again, however busy the machine is, and another seed meets other races.
 */
import { createHash } from 'node:crypto';
import { vi } from 'vitest';
import type { SampleRandom } from '../standins/backend/sample/random';
import type { TestServer } from '../standins/backend/testing/testServer';

/** The least that a call of the phone takes, and the way to the server, in milliseconds: each day has its own. */
const PHONES = [0.05, 0.2, 2];
const LINES = [1, 5, 40];
/** Now and then something takes this much longer. */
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
    // digests are made elsewhere on the machine, and would be ready in any order
    const digest = async (_: string, bytes: Uint8Array) =>
      new Uint8Array(createHash('sha256').update(bytes).digest()).buffer;
    vi.stubGlobal('crypto', { randomUUID: () => dice.id(), subtle: { digest } });
  }

  callPhone(): Promise<void> {
    return this.take(this.callOfThePhone);
  }

  /** The same server, at the end of a line that takes its time both ways. */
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

  /** Ends when nothing moves any more: whoever still waits does so for ever. */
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

  /** For what really takes time on this machine. */
  private async stopFor<Result>(task: () => Promise<Result>): Promise<Result> {
    this.isStopped = true;
    try {
      return await task();
    } finally {
      this.isStopped = false;
      this.tick();
    }
  }

  /** By the next turn of the event loop, all that the last one has woken waits again. */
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
