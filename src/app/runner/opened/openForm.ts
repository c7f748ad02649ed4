import type { RunnerStore } from '../state/RunnerStore';
import type { RunnerDeps } from './runnerDeps';

/** The state of an open execution and its dependencies. Functions that need no runner service take only this. */
export interface OpenForm {
  store: RunnerStore;
  deps: RunnerDeps;
}
