import { ShellFailure } from './failure';

export interface ShellCall {
  operation: string;
  /** Milliseconds since the epoch. */
  at: number;
}

/** Enough for the longest journey; a page that stays open for days must not fill the memory with them. */
const LIMIT = 20_000;

/** What the pages have asked of the shell since they were loaded, and what shall fail when they ask next. */
export class CallRecord {
  private calls: ShellCall[] = [];
  private readonly failures = new Map<string, string>();

  list(): ShellCall[] {
    return [...this.calls];
  }

  failNext(operation: string, code = 'NATIVE_OFFLINE_FAILURE_DATA_PRESERVED') {
    this.failures.set(operation, code);
  }

  /** Throws when this call shall fail. */
  add(operation: string) {
    if (this.calls.length === LIMIT) this.calls = this.calls.slice(LIMIT / 2);
    this.calls.push({ operation, at: Date.now() });
    const code = this.failures.get(operation);
    this.failures.delete(operation);
    if (code) throw new ShellFailure(code, 'as the knob was turned');
  }
}
