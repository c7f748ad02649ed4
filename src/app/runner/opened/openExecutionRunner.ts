/*
 * Assembles what is needed to fill one execution: a store with its state, the services that save
 * into it, and the objects for actions, finishing and page changes. They all work on the same
 * store, so a change made by one is seen by the others. The dependencies are wrapped before
 * anything is built, so the objects created later never receive the unchecked ones.
 */
import type { PermissionOptions } from '../../core/location/requirement/requirement';
import { Finishing } from '../finishing/Finishing';
import { PageNavigation } from '../leaving/PageNavigation';
import {
  recheckLocationAndResumeExecution,
  retryBlockedSaves,
} from '../start/recheckLocationAndResumeExecution';
import { RunnerStore } from '../state/RunnerStore';
import { createRunnerState } from '../state/runnerState';
import { ShownState } from '../state/ShownState';
import { ActionRunner } from './ActionRunner';
import { type OpenedExecution, saveStrategyOf } from './openedExecution';
import type { RunnerDeps } from './runnerDeps';
import { createRunnerServices } from './runnerServices';
import { withSessionCheck } from './withSessionCheck';

/** Opens an execution to be filled: returns its state and the services that change it. */
export function openExecutionRunner(opened: OpenedExecution, uncheckedDeps: RunnerDeps, pageIndex = 0) {
  const deps = withSessionCheck(uncheckedDeps);
  const strategyName = saveStrategyOf(opened.execution);
  // `hasOutbox` is settled once, at opening: true with an identity and the `server` strategy,
  // false for `phone`, for `created` or without an identity.
  const store = new RunnerStore(
    createRunnerState(opened, { hasOutbox: deps.identity !== null && strategyName === 'server', pageIndex }),
  );
  const services = createRunnerServices(store, deps);
  const shown = new ShownState(store);
  const actions = new ActionRunner(store, deps);
  const finishing = new Finishing(services, actions);
  return {
    ...services,
    shown,
    actions,
    finishing,
    pages: new PageNavigation(services, actions, shown),
    revalidatePosition: (manner: PermissionOptions) =>
      recheckLocationAndResumeExecution(services, finishing, manner),
    resumeAfterReturn: () => retryBlockedSaves(services),
  };
}

export type Runner = ReturnType<typeof openExecutionRunner>;
