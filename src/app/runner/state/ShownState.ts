import type { RunnerStore } from './RunnerStore';
import type { RunnerEvent } from './runnerReducer';
import type { RunnerState } from './runnerState';

/** Milliseconds from what the worker does to whatever else follows from it on the screen. */
const PAUSES: Partial<Record<RunnerEvent['type'], number>> = {
  draftEdited: 250,
  finalObservationTyped: 250,
};

/** What comes by itself while somebody is already typing on. */
const NEWS: readonly RunnerEvent['type'][] = ['answerSaved', 'queueRead'];

/**
 * The state as the screen shows it. A letter or an answer must stand in its field at once, however long the form: what
 * else follows from it waits until the hand rests, or does anything but type. The store itself never waits.
 */
export class ShownState {
  private readonly listeners = new Set<() => void>();
  private current: RunnerState;
  private pause: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly store: RunnerStore) {
    this.current = store.read();
    store.subscribe(({ type }) => {
      // nothing on the screen tells of it
      if (type === 'answerSent') return;
      if (this.pause !== undefined && NEWS.includes(type)) return;
      clearTimeout(this.pause);
      const pause = PAUSES[type];
      if (pause) this.pause = setTimeout(this.catchUp, pause);
      else this.catchUp();
    });
  }

  readonly read = (): RunnerState => this.current;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  private readonly catchUp = (): void => {
    this.pause = undefined;
    this.current = this.store.read();
    for (const listener of this.listeners) listener();
  };
}
