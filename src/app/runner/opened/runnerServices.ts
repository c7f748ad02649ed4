/** Creates and connects the services that work on an open execution. */
import { MediaRemoval } from '../media/MediaRemoval';
import { MediaSaving } from '../media/MediaSaving';
import { SignatureSaving } from '../media/SignatureSaving';
import { AnswerSaving } from '../saving/answerSaving';
import { DraftRecovery } from '../saving/DraftRecovery';
import { FinalObservationSaving } from '../saving/finalObservationSaving';
import { RunningSaves } from '../saving/RunningSaves';
import { StartGate } from '../start/StartGate';
import type { RunnerStore } from '../state/RunnerStore';
import { createdStrategy } from '../strategies/createdStrategy';
import { PhoneMedia } from '../strategies/phone/PhoneMedia';
import { phoneStrategy } from '../strategies/phone/phoneStrategy';
import type { SaveStrategy } from '../strategies/saveStrategy';
import { ServerAnswers } from '../strategies/server/ServerAnswers';
import { serverStrategy } from '../strategies/server/serverStrategy';
import { type SaveStrategyName, saveStrategyOf } from './openedExecution';
import type { RunnerDeps } from './runnerDeps';

/**
 * The strategies are module-level objects that all open executions share, so what belongs to one
 * execution has to come from its services.
 */
const SAVE_STRATEGIES: Readonly<Record<SaveStrategyName, SaveStrategy>> = {
  phone: phoneStrategy,
  created: createdStrategy,
  server: serverStrategy,
};

/** Functions that save or finish the whole form take all of these services; others take only an `OpenForm`. */
export function createRunnerServices(store: RunnerStore, deps: RunnerDeps) {
  // These objects are created once per open execution. `PhoneMedia` receives the same gate below,
  // so that starting the execution is coordinated in one place.
  const context = {
    store,
    deps,
    gate: new StartGate(store, deps),
    runningSaves: new RunningSaves(store),
    serverAnswers: new ServerAnswers(deps),
    // Chosen anew at each call from the execution in the store. `_localfirst` is tested first, so
    // an execution with both `_localfirst` and `_offline_created` gets `phone`; with only the
    // second it gets `created`, and with neither `server`.
    strategy: () => SAVE_STRATEGIES[saveStrategyOf(store.getState().execution)],
  };
  const saving = new AnswerSaving(context);
  const phoneMedia = new PhoneMedia(store, deps, context.gate);
  // Every media service gets the same `signatureUploads` map through this object. A copy for each
  // would hide the entries of one service from the others.
  const mediaContext = { ...context, saving, phoneMedia, signatureUploads: new Map<string, string>() };
  // Has to precede the returned object, since it is exposed there and also passed to
  // `SignatureSaving`.
  const removal = new MediaRemoval(mediaContext);
  return {
    ...mediaContext,
    recovery: new DraftRecovery(deps),
    observation: new FinalObservationSaving(context),
    media: new MediaSaving(mediaContext),
    removal,
    signatures: new SignatureSaving(mediaContext, removal),
  };
}

/**
 * Inferred from the returned object, so a service added there is available to all functions that
 * take `RunnerServices`.
 */
export type RunnerServices = ReturnType<typeof createRunnerServices>;
