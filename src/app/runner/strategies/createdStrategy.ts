import { isExecutionRefused } from '../../../offline/creation/createdRefusals';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import { finishExecutionOnPhone } from '../finishing/finishExecutionOnPhone';
import { forgetLastPage } from '../leaving/rememberedPage';
import { nativeRoutineReturnPath } from '../leaving/returnPaths';
import type { MediaContext } from '../media/MediaSaving';
import type { RunnerDeps } from '../opened/runnerDeps';
import { requireIdentity } from '../saving/requireIdentity';
import { queuePickedFile, queueSignature, uploadQueueMethods } from './queuedFiles';
import type { SaveStrategy } from './saveStrategy';

/**
 * For executions that were created on this phone, which keeps answers and files until the server knows the execution.
 */
export const createdStrategy: SaveStrategy = {
  ...uploadQueueMethods,
  needsServer: false,

  prepareAutomaticSave: ({ deps }) => deps.openVault('confirmed'),

  saveAnswer: async ({ deps }, { question, payload }) => ({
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

  async saveFile(context, question, file) {
    await startExecutionBeforeFirstFile(context, question.id);
    await queuePickedFile(context, question, file, { awaitsExecution: true });
    return true;
  },

  async saveSignature(context, question, image) {
    await startExecutionBeforeFirstFile(context, question.id);
    return queueSignature(context, question, image, { awaitsExecution: true });
  },

  finish: (services) =>
    finishExecutionOnPhone(services, async (position) => {
      const { created, executionId } = services.deps;
      const identity = requireIdentity(services.deps);
      await created.finalizeExecutionOffline(identity, executionId, position);
      const entry = await created.resolveExecutionMapping(identity, executionId).catch(() => null);
      sendCreatedExecutions(created, identity);
      return entry && isExecutionRefused(entry)
        ? 'Finalizada no aparelho. O servidor recusou o último envio; acompanhe na Fila de envio.'
        : 'Finalizada no aparelho. Será sincronizada automaticamente ao reconectar.';
    }),

  async cancelHere({ deps, recovery }, signal) {
    const { created, executionId, stage, returnTo } = deps;
    const serverId = await created.cancelExecution(requireIdentity(deps), executionId, signal);
    if (serverId) return serverId;
    forgetLastPage(executionId);
    recovery.discardRecoveryRecord();
    stage.leaveTo(nativeRoutineReturnPath(returnTo));
    return null;
  },
};

/** Open forms in which a file has already started the execution. Further files then don't ask for the screen lock. */
const begunForms = new WeakSet<MediaContext['store']>();

/**
 * Starts the execution before its first file is queued. An unstarted one would count as sent, and its files would be
 * uploaded while this form still shows them.
 */
async function startExecutionBeforeFirstFile(
  { store, deps }: MediaContext,
  questionId: string,
): Promise<void> {
  if (store.getState().answers[questionId]) return;
  try {
    // if the vault is open, the execution is started again, as this also retries it after a refusal
    if (begunForms.has(store)) await deps.openVault('local');
    await deps.created.beginExecutionOffline(requireIdentity(deps), deps.executionId);
    begunForms.add(store);
  } catch {
    // the file is stored even while the vault is closed, and the next entry starts the execution
  }
}

/**
 * Uploads in the background; the next upload retries what fails. A running upload may have missed this execution, so
 * another one follows.
 */
function sendCreatedExecutions(created: RunnerDeps['created'], identity: OfflineIdentity): void {
  const send = () => created.syncPendingOfflineExecutions(identity);
  const isRunning = created.hasActiveSync();
  send()
    .then((result) => (isRunning ? send() : result))
    .catch(() => {});
}
