/** Lets an execution be finished only when the server has all of its evidence. */
import type { EvidenceContext } from '../../client/apiClient';
import { withDirectUploadLock, withFinalizeLock } from './evidenceLocks';
import { type EvidenceQueueItem, sameEvidenceContext } from './evidenceRecords';
import type { EvidenceWorld } from './sending/evidenceRequests';

const LOOK_INTERVAL = 300;
const SESSION_CHANGED = 'Sessão alterada; finalização interrompida.';

export function evidenceFinish(
  world: EvidenceWorld,
  executionEvidence: (executionId: string) => Promise<EvidenceQueueItem[]>,
  wake: () => unknown,
) {
  /** Fails as soon as something can't be sent without a person's help, or without a connection. */
  async function waitEvidence(
    executionId: string,
    signal?: AbortSignal,
    onProgress?: (done: number, total: number) => void,
  ): Promise<void> {
    const context = world.context();
    let initial: number | undefined;
    wake();
    for (;;) {
      const items = await executionEvidence(executionId);
      if (signal?.aborted) throw new DOMException('Finalização interrompida', 'AbortError');
      if (!context || !sameEvidenceContext(context, world.context())) throw new Error(SESSION_CHANGED);
      initial ??= items.length;
      onProgress?.(Math.max(0, initial - items.length), Math.max(initial, items.length));
      if (items.length === 0) return;
      if (items.some(({ refused }) => refused?.times)) {
        throw new Error('Há evidências com erro. Tente novamente antes de finalizar.');
      }
      if (!world.isOnline()) throw new Error('Sem conexão. Evidências guardadas; finalização não enviada.');
      await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL));
    }
  }

  /** No evidence can be added while `request` runs. */
  function finalizeWithEvidence<Result>(
    executionId: string,
    context: EvidenceContext,
    request: () => Promise<Result>,
  ): Promise<Result> {
    const finish = async () => {
      if (!sameEvidenceContext(context, world.context())) throw new Error(SESSION_CHANGED);
      if ((await executionEvidence(executionId)).length > 0) {
        throw new Error('Novas evidências foram adicionadas. Aguarde os envios antes de finalizar.');
      }
      return request();
    };
    return withFinalizeLock(context, executionId, () => withDirectUploadLock(finish));
  }

  return { waitEvidence, finalizeWithEvidence };
}
