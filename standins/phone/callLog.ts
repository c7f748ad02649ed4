import { ShellFailure } from './failure';

export interface ShellCall {
  operation: string;
  /** Milliseconds since the epoch. */
  at: number;
}

/** Enough for the longest journey, but limited, as a page may stay open for days. */
const MAX_CALLS = 20_000;

/** Logs the pages' calls to the shell since the page was loaded, and makes chosen calls fail. */
export class CallLog {
  private calls: ShellCall[] = [];
  private readonly failures = new Map<string, string>();

  list(): ShellCall[] {
    return [...this.calls];
  }

  failNextCall(operation: string, code = 'NATIVE_OFFLINE_FAILURE_DATA_PRESERVED') {
    this.failures.set(operation, code);
  }

  /** Throws if `failNextCall` was called for this operation. */
  recordCall(operation: string) {
    if (this.calls.length === MAX_CALLS) this.calls = this.calls.slice(MAX_CALLS / 2);
    this.calls.push({ operation, at: Date.now() });
    const code = this.failures.get(operation);
    this.failures.delete(operation);
    if (code) throw new ShellFailure(code, 'as the knob was turned');
  }
}
