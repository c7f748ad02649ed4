import type { RunnerStore } from '../state/RunnerStore';

/** Milliseconds until people read that the server hasn't confirmed a save yet. Nothing else follows from it. */
const PATIENCE = 28_000;

/** Saves that are under way, whatever they save. How each of them ended is told elsewhere. */
export class RunningSaves {
  private readonly running = new Set<Promise<unknown>>();

  constructor(private readonly store: RunnerStore) {}

  /** `key` is what the state calls it by. */
  track<Result>(key: string, save: () => Promise<Result>): Promise<Result> {
    this.store.dispatch({ type: 'saveStarted', key });
    const work = save();
    const timer = setTimeout(() => this.store.dispatch({ type: 'saveUnconfirmed', key }), PATIENCE);
    this.running.add(work);
    const settle = () => {
      clearTimeout(timer);
      this.running.delete(work);
    };
    work.then(settle, settle);
    return work;
  }

  /** Also waits for what begins meanwhile. */
  async whenSettled(): Promise<void> {
    while (this.running.size > 0) await Promise.allSettled(this.running);
  }
}
