import { isRefused } from '../../../offline/creation/createdRefusals';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { finishOnPhone } from '../finishing/finishOnPhone';
import { forgetPage } from '../leaving/rememberedPage';
import { nativeRoutineReturnPath } from '../leaving/returnPaths';
import type { MediaContext } from '../media/MediaKeeping';
import type { RunnerDeps } from '../opened/runnerDeps';
import { requireIdentity } from '../saving/requireIdentity';
import { queuePickedFile, queueSignature, withQueue } from './queuedFiles';
import type { SaveStrategy } from './saveStrategy';

/** An execution that was created on this phone: its answers and files wait there until the server knows it. */
export const createdStrategy: SaveStrategy = {
  ...withQueue,
  needsServer: false,

  reach: ({ deps }) => deps.openVault('confirmed'),

  save: async ({ deps }, { question, payload }) => ({
    answer: await deps.created.saveAnswerOffline(
      requireIdentity(deps),
      deps.executionId,
      question.id,
      payload,
    ),
  }),

  async saveObservation({ deps }, text) {
    await deps.created.saveFinalObservationOffline(requireIdentity(deps), deps.executionId, text);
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

  finish: (services) =>
    finishOnPhone(services, async (position) => {
      const { created, executionId } = services.deps;
      const identity = requireIdentity(services.deps);
      await created.finalizeExecutionOffline(identity, executionId, position);
      const entry = await created.resolveExecutionMapping(identity, executionId).catch(() => null);
      sendCreated(created, identity);
      return entry && isRefused(entry)
        ? 'Finalizada no aparelho. O servidor recusou o último envio; acompanhe na Fila de envio.'
        : 'Finalizada no aparelho. Será sincronizada automaticamente ao reconectar.';
    }),

  async cancelHere({ deps, recovery }, signal) {
    const { created, executionId, stage, returnTo } = deps;
    const serverId = await created.cancelExecution(requireIdentity(deps), executionId, signal);
    if (serverId) return serverId;
    forgetPage(executionId);
    recovery.forget();
    stage.leaveTo(nativeRoutineReturnPath(returnTo));
    return null;
  },
};

/** The open forms whose execution a file has begun: the next ones ask nobody for the screen lock. */
const begun = new WeakSet<MediaContext['store']>();

/** Or the execution would go to the server as one that nobody has begun, and the file with it, away from this screen. */
async function begin({ store, deps }: MediaContext, questionId: string): Promise<void> {
  if (store.read().answers[questionId]) return;
  try {
    // begun once more while the vault is open, it also goes out again after a refusal
    if (begun.has(store)) await deps.openVault('local');
    await deps.created.beginExecutionOffline(requireIdentity(deps), deps.executionId);
    begun.add(store);
  } catch {
    // the file is kept also while the vault is closed, and the next entry begins it
  }
}

/** Nobody waits for it, and what fails is sent with the next occasion. A run under way may have passed it by already. */
function sendCreated(created: RunnerDeps['created'], identity: OfflineIdentity): void {
  const send = () => created.syncPendingOfflineExecutions(identity);
  const isRunning = created.hasActiveSync();
  send()
    .then((result) => (isRunning ? send() : result))
    .catch(() => {});
}
