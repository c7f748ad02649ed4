import { isRefused } from '../../../offline/creation/createdRefusals';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { finishOnPhone } from '../finishing/finishOnPhone';
import { forgetPage } from '../leaving/rememberedPage';
import { nativeRoutineReturnPath } from '../leaving/returnPaths';
import type { MediaContext } from '../media/MediaKeeping';
import type { RunnerWorld } from '../opened/runnerWorld';
import { requireIdentity } from '../saving/requireIdentity';
import { queuePickedFile, queueSignature, withQueue } from './queuedFiles';
import type { Road } from './road';

/** An execution that was created on this phone: its answers and files wait there until the server knows it. */
export const createdRoad: Road = {
  ...withQueue,
  needsServer: false,

  reach: ({ world }) => world.openVault('confirmed'),

  save: async ({ world }, { question, payload }) => ({
    answer: await world.created.saveAnswerOffline(
      requireIdentity(world),
      world.executionId,
      question.id,
      payload,
    ),
  }),

  async saveObservation({ world }, text) {
    await world.created.saveFinalObservationOffline(requireIdentity(world), world.executionId, text);
    return true;
  },

  async keepFile(context, question, file) {
    await begin(context, question.id);
    await queuePickedFile(context, question, file, { awaitsExecution: true });
    return true;
  },

  async keepSignature(context, question, image) {
    await begin(context, question.id);
    return queueSignature(context, question, image, { awaitsExecution: true });
  },

  finish: (hands) =>
    finishOnPhone(hands, async (position) => {
      const { created, executionId } = hands.world;
      const identity = requireIdentity(hands.world);
      await created.finalizeExecutionOffline(identity, executionId, position);
      const entry = await created.resolveExecutionMapping(identity, executionId).catch(() => null);
      sendCreated(created, identity);
      return entry && isRefused(entry)
        ? 'Finalizada no aparelho. O servidor recusou o último envio; acompanhe na Fila de envio.'
        : 'Finalizada no aparelho. Será sincronizada automaticamente ao reconectar.';
    }),

  async cancelHere({ world, memory }, signal) {
    const { created, executionId, stage, returnTo } = world;
    const serverId = await created.cancelExecution(requireIdentity(world), executionId, signal);
    if (serverId) return serverId;
    forgetPage(executionId);
    memory.forget();
    stage.leaveTo(nativeRoutineReturnPath(returnTo));
    return null;
  },
};

/** The open forms whose execution a file has begun: the next ones ask nobody for the screen lock. */
const begun = new WeakSet<MediaContext['store']>();

/** Or the execution would go to the server as one that nobody has begun, and the file with it, away from this screen. */
async function begin({ store, world }: MediaContext, questionId: string): Promise<void> {
  if (store.read().answers[questionId]) return;
  try {
    // begun once more while the vault is open, it also goes out again after a refusal
    if (begun.has(store)) await world.openVault('local');
    await world.created.beginExecutionOffline(requireIdentity(world), world.executionId);
    begun.add(store);
  } catch {
    // the file is kept also while the vault is closed, and the next entry begins it
  }
}

/** Nobody waits for it, and what fails is sent with the next occasion. A run under way may have passed it by already. */
function sendCreated(created: RunnerWorld['created'], identity: OfflineIdentity): void {
  const send = () => created.syncPendingOfflineExecutions(identity);
  const isRunning = created.hasActiveSync();
  send()
    .then((result) => (isRunning ? send() : result))
    .catch(() => {});
}
