import { runBetweenPresses } from '../../core/presses/deferQueryUpdatesDuringClick';
import type { RunnerStore } from './RunnerStore';
import type { RunnerEvent } from './runnerReducer';
import type { RunnerState } from './runnerState';

/** Debounce in milliseconds for updates of the screen after typing. */
const DEBOUNCE_BY_EVENT: Partial<Record<RunnerEvent['type'], number>> = {
  draftEdited: 250,
  finalObservationTyped: 250,
};

/** Background events, which don't end the debounce while the worker is typing. */
const BACKGROUND_EVENTS: readonly RunnerEvent['type'][] = ['answerSaved', 'queueRead'];

/**
 * The state as the screen shows it. A typed character appears in its field at once. Everything that depends on it
 * follows when the worker stops typing or does something else. `RunnerStore` itself is never delayed.
 */
export class ShownState {
  private readonly listeners = new Set<() => void>();
  private current: RunnerState;
  private debounceTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly store: RunnerStore) {
    this.current = store.getState();
    store.subscribe(({ type }) => {
      // this event changes nothing on the screen
      if (type === 'answerSent') return;
      if (this.debounceTimer !== undefined && BACKGROUND_EVENTS.includes(type)) return;
      clearTimeout(this.debounceTimer);
      const pause = DEBOUNCE_BY_EVENT[type];
      const show = () => runBetweenPresses(this.showLatestState);
      if (pause) this.debounceTimer = setTimeout(show, pause);
      else show();
    });
  }

  readonly getState = (): RunnerState => this.current;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  /** Ends the debounce. */
  readonly showLatestState = (): void => {
    clearTimeout(this.debounceTimer);
    this.debounceTimer = undefined;
    if (this.current === this.store.getState()) return;
    this.current = this.store.getState();
    for (const listener of this.listeners) listener();
  };
}
