/**
 * Retries with exponential backoff saves that failed for a transient reason, as no event tells when the server or the
 * vault works again.
 */
import type { RunnerStore } from '../state/RunnerStore';
import { getSaveProgress } from '../state/runnerFacts';
import { isTransientFailure } from './operationErrors';

const FIRST_DELAY = 2000;
const MAX_DELAY = 30_000;

/** Returns the function that stops the retries. */
export function retryFailedSaves(store: RunnerStore, retry: () => void): () => void {
  let delay = FIRST_DELAY;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const scheduleRetry = () => {
    const state = store.getState();
    if (getSaveProgress(state) === 'saving') return;
    if (![...state.saves.failures.values()].some(isTransientFailure)) {
      clearTimeout(timer);
      timer = undefined;
      delay = FIRST_DELAY;
      return;
    }
    timer ??= setTimeout(() => {
      timer = undefined;
      delay = Math.min(2 * delay, MAX_DELAY);
      retry();
    }, delay);
  };
  const end = store.subscribe(scheduleRetry);
  return () => {
    end();
    clearTimeout(timer);
  };
}
