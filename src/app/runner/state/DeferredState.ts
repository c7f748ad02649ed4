import type { RunnerState } from './runnerState';
import type { ShownState } from './ShownState';

/**
 * What the screen shows, a frame later: for whatever tells of the form as a whole. A slow phone takes as long to draw that
 * as the question that an answer brings, which would wait for it.
 */
export class DeferredState {
  private readonly listeners = new Set<() => void>();
  private current: RunnerState;
  private isDue = false;

  constructor(shown: ShownState) {
    this.current = shown.read();
    shown.subscribe(() => {
      if (this.isDue) return;
      this.isDue = true;
      requestAnimationFrame(() =>
        setTimeout(() => {
          this.isDue = false;
          this.current = shown.read();
          for (const listener of this.listeners) listener();
        }),
      );
    });
  }

  readonly read = (): RunnerState => this.current;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };
}
