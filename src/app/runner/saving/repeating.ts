/**
 * The server, or the phone's own store, may be back in a moment, and no event tells of it: what it could not take is
 * tried again by the clock, less and less often.
 */
import type { RunnerStore } from '../state/RunnerStore';
import { saveProgress } from '../state/runnerFacts';
import { isTransientFailure } from './operationErrors';

const FIRST_PAUSE = 2000;
const LONGEST_PAUSE = 30_000;

/** Returns the function that ends it. */
export function repeatFailedSaves(store: RunnerStore, repeat: () => void): () => void {
  let pause = FIRST_PAUSE;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const follow = () => {
    const state = store.read();
    if (saveProgress(state) === 'saving') return;
    if (![...state.saves.failures.values()].some(isTransientFailure)) {
      clearTimeout(timer);
      timer = undefined;
      pause = FIRST_PAUSE;
      return;
    }
    timer ??= setTimeout(() => {
      timer = undefined;
      pause = Math.min(2 * pause, LONGEST_PAUSE);
      repeat();
    }, pause);
  };
  const end = store.subscribe(follow);
  return () => {
    end();
    clearTimeout(timer);
  };
}
