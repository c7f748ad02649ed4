import type { RunnerState } from './runnerState';
import type { ShownState } from './ShownState';

/**
 * The state that the screen shows, one frame later. Used by components that show the whole form: drawing them on a slow
 * phone would delay the question that an answer has just revealed.
 */
export class DeferredState {
  private readonly listeners = new Set<() => void>();
  private current: RunnerState;
  private isScheduled = false;

  constructor(shown: ShownState) {
    this.current = shown.getState();
    shown.subscribe(() => {
      if (this.isScheduled) return;
      this.isScheduled = true;
      requestAnimationFrame(() =>
        setTimeout(() => {
          this.isScheduled = false;
          this.current = shown.getState();
          for (const listener of this.listeners) listener();
        }),
      );
    });
  }

  readonly getState = (): RunnerState => this.current;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };
}
