import type { RunnerStore } from '../state/RunnerStore';
import type { RunnerDeps } from './runnerDeps';

/** The state of an open execution and its dependencies, for functions that need none of the `RunnerServices`. */
export interface OpenForm {
  store: RunnerStore;
  deps: RunnerDeps;
}
