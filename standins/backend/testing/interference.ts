/**
 * The faults of a real day, played on chosen requests. Each call below waits for the next request that fits
 * its pattern (or the next few, with `times`) and is spent then.
 */
import { Gate } from './gate';
import { matchesPattern, type RequestLine, type RequestPattern } from './requestPattern';

export interface HeldResponse {
  /** Resolves when a request has been carried out and its response waits here. */
  arrived: Promise<void>;
  /** Lets the waiting response go; later ones of the same plan do not wait any more. */
  release(): void;
}

export type Fault =
  | { kind: 'hold'; arrived: Gate; released: Gate }
  | { kind: 'refuse'; status: number; code: string }
  | { kind: 'repeat' }
  | { kind: 'lose' };

export class Interference {
  private planned: { pattern: RequestPattern; left: number; fault: Fault }[] = [];

  /** The request is carried out at once; its response leaves only when it is released. */
  holdResponse(pattern: RequestPattern, times = 1): HeldResponse {
    const [arrived, released] = [new Gate(), new Gate()];
    this.plan(pattern, times, { kind: 'hold', arrived, released });
    return { arrived: arrived.opened, release: () => released.open() };
  }

  /** The request gets a failure and changes nothing. */
  refuse(pattern: RequestPattern, status: number, code: string, times = 1): void {
    this.plan(pattern, times, { kind: 'refuse', status, code });
  }

  /** The request is carried out twice, as when a line repeats it; the client gets the second response. */
  repeat(pattern: RequestPattern, times = 1): void {
    this.plan(pattern, times, { kind: 'repeat' });
  }

  /** The request is carried out, but the connection breaks before its response. */
  loseResponse(pattern: RequestPattern, times = 1): void {
    this.plan(pattern, times, { kind: 'lose' });
  }

  /** Ends all plans and lets every waiting response go. */
  clear(): void {
    for (const { fault } of this.planned) if (fault.kind === 'hold') fault.released.open();
    this.planned = [];
  }

  /** The fault that this request meets, if any. */
  next(request: RequestLine): Fault | undefined {
    const plan = this.planned.find(({ pattern, left }) => left > 0 && matchesPattern(pattern, request));
    if (plan) plan.left -= 1;
    return plan?.fault;
  }

  private plan(pattern: RequestPattern, times: number, fault: Fault): void {
    this.planned.push({ pattern, left: times, fault });
  }
}
