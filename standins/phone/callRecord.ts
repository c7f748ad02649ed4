import { ShellFailure } from './failure';

export interface ShellCall {
  operation: string;
  /** Milliseconds since the epoch. */
  at: number;
}

/** Enough for the longest journey, but limited, as a page may stay open for days. */
const LIMIT = 20_000;

/** Logs the pages' calls to the shell since the page was loaded, and makes chosen calls fail. */
export class CallRecord {
  private calls: ShellCall[] = [];
  private readonly failures = new Map<string, string>();

  list(): ShellCall[] {
    return [...this.calls];
  }

  failNext(operation: string, code = 'NATIVE_OFFLINE_FAILURE_DATA_PRESERVED') {
    this.failures.set(operation, code);
  }

  /** Throws if `failNextCall` was called for this operation. */
  add(operation: string) {
    if (this.calls.length === LIMIT) this.calls = this.calls.slice(LIMIT / 2);
    this.calls.push({ operation, at: Date.now() });
    const code = this.failures.get(operation);
    this.failures.delete(operation);
    if (code) throw new ShellFailure(code, 'as the knob was turned');
  }
}
