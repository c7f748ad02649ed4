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

/**
 * For executions that were created on this phone, which keeps answers and files until the server knows the execution.
 */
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

/** Forms whose execution was begun by a file: further files don't ask for the screen lock again. */
const begun = new WeakSet<MediaContext['store']>();

/**
 * Begins the execution before its first file is queued. Otherwise it would be sent as not begun, and the file with it,
 * while this form is open.
 */
async function begin({ store, deps }: MediaContext, questionId: string): Promise<void> {
  if (store.read().answers[questionId]) return;
  try {
    // with an open vault, beginning again also resends an execution that the server had refused
    if (begun.has(store)) await deps.openVault('local');
    await deps.created.beginExecutionOffline(requireIdentity(deps), deps.executionId);
    begun.add(store);
  } catch {
    // the file is stored even while the vault is closed, and the next entry begins the execution
  }
}

/**
 * Sends in the background; what fails is sent at the next occasion. A running sync may have missed this execution, so
 * another follows it.
 */
function sendCreated(created: RunnerDeps['created'], identity: OfflineIdentity): void {
  const send = () => created.syncPendingOfflineExecutions(identity);
  const isRunning = created.hasActiveSync();
  send()
    .then((result) => (isRunning ? send() : result))
    .catch(() => {});
}
