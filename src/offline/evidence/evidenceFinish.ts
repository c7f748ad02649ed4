/** Lets an execution be finished only when the server has all of its evidence, and none that was removed. */
import type { EvidenceContext } from '../../client/apiClient';
import { refusalOfWork } from '../refusals';
import type { evidenceChanges } from './evidenceChanges';
import { evidenceChanged } from './evidenceEvents';
import { withDirectUploadLock, withFinalizeLock } from './evidenceLocks';
import { askedAgain, type EvidenceQueueItem, sameEvidenceContext } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import { type EvidenceRemoval, isUnderWay, mayArriveSoon, removalRefusalText } from './removalRecords';
import type { EvidencePump } from './sending/evidencePump';
import { type EvidenceDeps, requestsFor } from './sending/evidenceRequests';
import { removeFromServer } from './sending/removeFromServer';

const LOOK_INTERVAL = 300;
const SESSION_CHANGED = 'Sessão alterada; finalização interrompida.';

/** For refused evidence whose question is no longer asked: the execution is finished without it. */
type IsLeftOut = (item: EvidenceQueueItem) => boolean;
const nothingLeftOut: IsLeftOut = () => false;

type Known = Pick<ReturnType<typeof evidenceChanges>, 'executionEvidence' | 'executionRemovals'>;

export function evidenceFinish(
  deps: EvidenceDeps,
  { executionEvidence, executionRemovals }: Known,
  pump: Pick<EvidencePump, 'hurry' | 'restNoLonger'>,
) {
  /** Waits until the server has all evidence. Fails at once if a user has to act first, or without a connection. */
  async function waitEvidence(
    executionId: string,
    signal?: AbortSignal,
    onProgress?: (done: number, total: number) => void,
    isLeftOut = nothingLeftOut,
  ): Promise<void> {
    const context = deps.context();
    let initial: number | undefined;
    await askRemovalsAgain(executionId);
    void pump.hurry();
    for (;;) {
      const items = (await executionEvidence(executionId)).filter((item) => !isLeftOut(item));
      const removals = await executionRemovals(executionId);
      const count = items.length + removals.length;
      if (signal?.aborted) throw new DOMException('Finalização interrompida', 'AbortError');
      if (!context || !sameEvidenceContext(context, deps.context())) throw new Error(SESSION_CHANGED);
      initial ??= count;
      onProgress?.(Math.max(0, initial - count), Math.max(initial, count));
      if (count === 0) return;
      if (items.some(({ refused }) => refused?.times)) {
        throw new Error('Há evidências com erro. Tente novamente antes de finalizar.');
      }
      const refused = removals.find((removal) => !isUnderWay(removal));
      if (refused) await tellRefusal(refused, refused.refused);
      if (!deps.isOnline()) throw new Error('Sem conexão. Evidências guardadas; finalização não enviada.');
      const isAwaited = removals.some((removal) => mayArriveSoon(removal, deps.now()));
      if (items.length === 0 && !isAwaited) return removeArrived(executionId, context);
      pump.restNoLonger();
      await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL));
    }
  }

  async function askRemovalsAgain(executionId: string): Promise<void> {
    for (const { key, refused } of await executionRemovals(executionId)) {
      if (refused) await EvidenceStore.update(key, { refused: askedAgain(refused) });
    }
  }

  /**
   * Reports the refusal only once: the file reappears in the form, where the user decides about it, and must not block
   * the finish for ever.
   */
  async function tellRefusal({ key }: EvidenceRemoval, word?: { sentence: string }): Promise<never> {
    await EvidenceStore.remove(key);
    evidenceChanged();
    throw new Error(removalRefusalText(word?.sentence));
  }

  /**
   * Removes files that have arrived on the server since the last check. After the finish, it accepts no more uploads.
   */
  async function removeArrived(executionId: string, context: EvidenceContext): Promise<void> {
    for (const removal of (await executionRemovals(executionId)).filter(isUnderWay)) {
      await removeFromServer(requestsFor(deps, context), removal, deps.now()).catch((failure) => {
        const word = refusalOfWork(failure);
        if (word) return tellRefusal(removal, word);
        throw failure;
      });
    }
  }

  /** No evidence can be added while `request` runs. */
  function finalizeWithEvidence<Result>(
    executionId: string,
    context: EvidenceContext,
    request: () => Promise<Result>,
    isLeftOut = nothingLeftOut,
  ): Promise<Result> {
    const finish = async () => {
      if (!sameEvidenceContext(context, deps.context())) throw new Error(SESSION_CHANGED);
      if (!(await executionEvidence(executionId)).every(isLeftOut)) {
        throw new Error('Novas evidências foram adicionadas. Aguarde os envios antes de finalizar.');
      }
      await removeArrived(executionId, context);
      return request();
    };
    return withFinalizeLock(context, executionId, () => withDirectUploadLock(finish));
  }

  return { waitEvidence, finalizeWithEvidence };
}
