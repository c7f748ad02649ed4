/** Creates and connects the services that work on an open execution. */
import { MediaKeeping } from '../media/MediaKeeping';
import { MediaRemoval } from '../media/MediaRemoval';
import { SignatureKeeping } from '../media/SignatureKeeping';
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

const SAVE_STRATEGIES: Readonly<Record<SaveStrategyName, SaveStrategy>> = {
  phone: phoneStrategy,
  created: createdStrategy,
  server: serverStrategy,
};

export function createRunnerServices(store: RunnerStore, deps: RunnerDeps) {
  const context = {
    store,
    deps,
    gate: new StartGate(store, deps),
    runningSaves: new RunningSaves(store),
    serverAnswers: new ServerAnswers(deps),
    strategy: () => SAVE_STRATEGIES[saveStrategyOf(store.read().execution)],
  };
  const saving = new AnswerSaving(context);
  const phoneMedia = new PhoneMedia(store, deps, context.gate);
  const mediaContext = { ...context, saving, phoneMedia, signatureUploads: new Map<string, string>() };
  const removal = new MediaRemoval(mediaContext);
  return {
    ...mediaContext,
    recovery: new DraftRecovery(deps),
    observation: new FinalObservationSaving(context),
    media: new MediaKeeping(mediaContext),
    removal,
    signatures: new SignatureKeeping(mediaContext, removal),
  };
}

export type RunnerServices = ReturnType<typeof createRunnerServices>;
