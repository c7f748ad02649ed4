import type { RunnerStore } from '../state/RunnerStore';

/** Milliseconds after which the worker reads that the server hasn't confirmed a save yet. The save continues. */
const UNCONFIRMED_AFTER = 28_000;

/** Tracks running saves of answers, signatures and the final observation. Callers dispatch the results. */
export class RunningSaves {
  private readonly running = new Set<Promise<unknown>>();

  constructor(private readonly store: RunnerStore) {}

  /** `key`: the question's id, `FINAL_OBSERVATION`, or `signatureSaveKey` of the question. */
  trackSave<Result>(key: string, save: () => Promise<Result>): Promise<Result> {
    this.store.dispatch({ type: 'saveStarted', key });
    const work = save();
    const timer = setTimeout(() => this.store.dispatch({ type: 'saveUnconfirmed', key }), UNCONFIRMED_AFTER);
    this.running.add(work);
    const settle = () => {
      clearTimeout(timer);
      this.running.delete(work);
    };
    work.then(settle, settle);
    return work;
  }

  /** Waits until no save is running, including those that start meanwhile. */
  async waitForAllSaves(): Promise<void> {
    while (this.running.size > 0) await Promise.allSettled(this.running);
  }
}
