import { type RunnerEvent, runnerReducer } from './runnerReducer';
import type { RunnerState } from './runnerState';

/**
 * Holds the state of one open execution. Events are applied synchronously: `getState` returns the new state at once.
 */
export class RunnerStore {
  private readonly listeners = new Set<(event: RunnerEvent) => void>();

  constructor(private current: RunnerState) {}

  readonly getState = (): RunnerState => this.current;

  readonly subscribe = (listener: (event: RunnerEvent) => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  readonly dispatch = (event: RunnerEvent): void => {
    const next = runnerReducer(this.current, event);
    if (next === this.current) return;
    this.current = next;
    for (const listener of this.listeners) listener(event);
  };
}
