/**
 * Retries with exponential backoff saves that failed for a transient reason, as no event tells when the server or the
 * vault works again.
 */
import type { RunnerStore } from '../state/RunnerStore';
import { saveProgress } from '../state/runnerFacts';
import { isTransientFailure } from './operationErrors';

const FIRST_PAUSE = 2000;
const LONGEST_PAUSE = 30_000;

/** Returns the function that stops the retries. */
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
