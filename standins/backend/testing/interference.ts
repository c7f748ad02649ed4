/**
 * Fault injection for tests: delays, refuses, repeats or interrupts the next request that matches a pattern, or the
 * next `times` ones.
 */
import { Gate } from './gate';
import { matchesPattern, type RequestLine, type RequestPattern } from './requestPattern';

export interface HeldResponse {
  /** Resolves when the request was handled and its response is being held back. */
  arrived: Promise<void>;
  /** Sends the held response. Later responses aren't held back any more. */
  release(): void;
}

export type Fault =
  | { kind: 'hold'; arrived: Gate; released: Gate }
  | { kind: 'refuse'; status: number; code: string }
  | { kind: 'repeat' }
  | { kind: 'lose' };

export class Interference {
  private planned: { pattern: RequestPattern; left: number; fault: Fault }[] = [];

  /** Handles the request at once, but sends its response only after `release()`. */
  holdResponse(pattern: RequestPattern, times = 1): HeldResponse {
    const [arrived, released] = [new Gate(), new Gate()];
    this.plan(pattern, times, { kind: 'hold', arrived, released });
    return { arrived: arrived.opened, release: () => released.open() };
  }

  /** Answers the request with an error, without handling it. */
  refuse(pattern: RequestPattern, status: number, code: string, times = 1): void {
    this.plan(pattern, times, { kind: 'refuse', status, code });
  }

  /** Handles the request twice, as if the network had repeated it. The client gets the second response. */
  repeat(pattern: RequestPattern, times = 1): void {
    this.plan(pattern, times, { kind: 'repeat' });
  }

  /** Handles the request, but breaks the connection before the response is complete. */
  loseResponse(pattern: RequestPattern, times = 1): void {
    this.plan(pattern, times, { kind: 'lose' });
  }

  /** Removes all planned faults and sends all held responses. */
  clear(): void {
    for (const { fault } of this.planned) if (fault.kind === 'hold') fault.released.open();
    this.planned = [];
  }

  /** Returns the fault planned for this request, if any, and counts it as used. */
  next(request: RequestLine): Fault | undefined {
    const plan = this.planned.find(({ pattern, left }) => left > 0 && matchesPattern(pattern, request));
    if (plan) plan.left -= 1;
    return plan?.fault;
  }

  private plan(pattern: RequestPattern, times: number, fault: Fault): void {
    this.planned.push({ pattern, left: times, fault });
  }
}
