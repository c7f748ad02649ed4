/** All that acts on an open execution, and what each of them needs of the others. */
import { MediaKeeping } from '../media/MediaKeeping';
import { MediaRemoval } from '../media/MediaRemoval';
import { SignatureKeeping } from '../media/SignatureKeeping';
import { createdRoad } from '../roads/createdRoad';
import { PhoneMedia } from '../roads/phone/PhoneMedia';
import { phoneRoad } from '../roads/phone/phoneRoad';
import type { Road } from '../roads/road';
import { ServerAnswers } from '../roads/server/ServerAnswers';
import { serverRoad } from '../roads/server/serverRoad';
import { AnswerSaving } from '../saving/answerSaving';
import { FinalObservationSaving } from '../saving/finalObservationSaving';
import { RunningSaves } from '../saving/RunningSaves';
import { WorkMemory } from '../saving/WorkMemory';
import { StartGate } from '../start/StartGate';
import type { RunnerStore } from '../state/RunnerStore';
import { type RoadName, roadOf } from './openedExecution';
import type { RunnerWorld } from './runnerWorld';

/**
 * Keyed by `RoadName`, so the compiler rejects a new name until it has a road here.
 */
const ROADS: Readonly<Record<RoadName, Road>> = {
  phone: phoneRoad,
  created: createdRoad,
  server: serverRoad,
};

export function runnerHands(store: RunnerStore, world: RunnerWorld) {
  // One gate, one `RunningSaves` and one `ServerAnswers` are created per open execution and passed
  // on, so the objects below share their state instead of each keeping its own.
  const context = {
    store,
    world,
    gate: new StartGate(store, world),
    runningSaves: new RunningSaves(store),
    serverAnswers: new ServerAnswers(world),
    // Looks the road up at each call instead of once, because the execution in the store can
    // change while it is open. Callers shouldn't keep the result for later.
    road: () => ROADS[roadOf(store.read().execution)],
  };
  const saving = new AnswerSaving(context);
  const phoneMedia = new PhoneMedia(store, world, context.gate);
  // Extends the context with what media also need, so `saving` and `phoneMedia` must exist by now.
  // The map starts empty and is the same object for removal, media and signatures.
  const mediaContext = { ...context, saving, phoneMedia, signatureUploads: new Map<string, string>() };
  // Created before the returned object, as `SignatureKeeping` takes this same instance.
  const removal = new MediaRemoval(mediaContext);
  return {
    ...mediaContext,
    memory: new WorkMemory(world),
    observation: new FinalObservationSaving(context),
    media: new MediaKeeping(mediaContext),
    removal,
    signatures: new SignatureKeeping(mediaContext, removal),
  };
}

export type RunnerHands = ReturnType<typeof runnerHands>;
