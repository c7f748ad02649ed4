/** Lets an execution be finished only when the server has all of its evidence, and none that was removed. */
import type { EvidenceContext } from '../../client/apiClient';
import { getLastingRefusal } from '../refusals';
import type { createEvidenceQueueActions } from './evidenceActions';
import { evidenceChanged } from './evidenceEvents';
import { withDirectUploadLock, withFinalizeLock } from './evidenceLocks';
import { type EvidenceQueueItem, sameEvidenceContext, withBackoffReset } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import {
  type EvidenceRemoval,
  isRemovalPending,
  mayAbortedUploadStillArrive,
  removalRefusalText,
} from './removalRecords';
import { createEvidenceRequests, type EvidenceDeps } from './sending/evidenceRequests';
import type { EvidenceUploader } from './sending/evidenceUploader';
import { removeEvidenceFromServer } from './sending/removeEvidenceFromServer';

const CHECK_INTERVAL = 300;
const SESSION_CHANGED = 'Sessão alterada; finalização interrompida.';

/** Whether the execution can be finished without this refused evidence, as its question is no longer asked. */
type CanFinishWithout = (item: EvidenceQueueItem) => boolean;
const requireAllEvidence: CanFinishWithout = () => false;

type EvidenceLists = Pick<
  ReturnType<typeof createEvidenceQueueActions>,
  'executionEvidence' | 'listExecutionRemovals'
>;

export function createExecutionFinishActions(
  deps: EvidenceDeps,
  { executionEvidence, listExecutionRemovals }: EvidenceLists,
  uploader: Pick<EvidenceUploader, 'sendWaitingEvidenceNow' | 'resetUnacceptedFileBackoffs'>,
) {
  /** Waits until the server has all evidence. Fails at once if a user has to act first, or without a connection. */
  async function waitEvidence(
    executionId: string,
    signal?: AbortSignal,
    onProgress?: (done: number, total: number) => void,
    canFinishWithout = requireAllEvidence,
  ): Promise<void> {
    const context = deps.context();
    let initial: number | undefined;
    await retryRemovals(executionId);
    void uploader.sendWaitingEvidenceNow();
    for (;;) {
      const items = (await executionEvidence(executionId)).filter((item) => !canFinishWithout(item));
      const removals = await listExecutionRemovals(executionId);
      const count = items.length + removals.length;
      if (signal?.aborted) throw new DOMException('Finalização interrompida', 'AbortError');
      if (!context || !sameEvidenceContext(context, deps.context())) throw new Error(SESSION_CHANGED);
      initial ??= count;
      onProgress?.(Math.max(0, initial - count), Math.max(initial, count));
      if (count === 0) return;
      if (items.some(({ refused }) => refused?.times)) {
        throw new Error('Há evidências com erro. Tente novamente antes de finalizar.');
      }
      const refused = removals.find((removal) => !isRemovalPending(removal));
      if (refused) await throwRemovalRefusal(refused, refused.refused);
      if (!deps.isOnline()) throw new Error('Sem conexão. Evidências guardadas; finalização não enviada.');
      const isAwaited = removals.some((removal) => mayAbortedUploadStillArrive(removal, deps.now()));
      if (items.length === 0 && !isAwaited) return removeLateArrivals(executionId, context);
      uploader.resetUnacceptedFileBackoffs();
      await new Promise((resolve) => setTimeout(resolve, CHECK_INTERVAL));
    }
  }

  async function retryRemovals(executionId: string): Promise<void> {
    for (const { key, refused } of await listExecutionRemovals(executionId)) {
      if (refused) await EvidenceStore.update(key, { refused: withBackoffReset(refused) });
    }
  }

  /**
   * Reports the refusal only once, so that it doesn't block the finish for ever. The file reappears in the form, where
   * the user decides about it.
   */
  async function throwRemovalRefusal(
    { key }: EvidenceRemoval,
    refusal?: { sentence: string },
  ): Promise<never> {
    await EvidenceStore.remove(key);
    evidenceChanged();
    throw new Error(removalRefusalText(refusal?.sentence));
  }

  /**
   * Deletes removed files that have reached the server since the last check, as it accepts no more changes after the
   * finish.
   */
  async function removeLateArrivals(executionId: string, context: EvidenceContext): Promise<void> {
    for (const removal of (await listExecutionRemovals(executionId)).filter(isRemovalPending)) {
      await removeEvidenceFromServer(createEvidenceRequests(deps, context), removal, deps.now()).catch(
        (failure) => {
          const refusal = getLastingRefusal(failure);
          if (refusal) return throwRemovalRefusal(removal, refusal);
          throw failure;
        },
      );
    }
  }

  /** Sends the finish, `request`, while no evidence can be added. Fails if some is still unsent. */
  function finalizeWithEvidence<Result>(
    executionId: string,
    context: EvidenceContext,
    request: () => Promise<Result>,
    isLeftOut = requireAllEvidence,
  ): Promise<Result> {
    const finish = async () => {
      if (!sameEvidenceContext(context, deps.context())) throw new Error(SESSION_CHANGED);
      if (!(await executionEvidence(executionId)).every(isLeftOut)) {
        throw new Error('Novas evidências foram adicionadas. Aguarde os envios antes de finalizar.');
      }
      await removeLateArrivals(executionId, context);
      return request();
    };
    return withFinalizeLock(context, executionId, () => withDirectUploadLock(finish));
  }

  return { waitEvidence, finalizeWithEvidence };
}
