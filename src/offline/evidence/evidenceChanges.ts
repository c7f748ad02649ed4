/** What people do to the queue of evidence: put something in, try again, take something out. */
import type { EvidenceContext } from '../../client/apiClient';
import { evidenceChanged } from './evidenceEvents';
import { withFinalizeLock, withUploadLock } from './evidenceLocks';
import { prepareStoredPreview } from './evidencePreview';
import { type EvidenceQueueItem, evidenceStoreKey, sameEvidenceContext } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import { type EvidenceWorld, requestsFor } from './sending/evidenceRequests';
import { confirmEvidence, findOnServer } from './sending/evidenceUpload';

/** What is taken, for which question, and by whom. The queue adds the rest. */
export type NewEvidence = Omit<
  EvidenceQueueItem,
  'key' | 'state' | 'attempts' | 'nextAttempt' | 'created' | 'resposta_id' | 'error'
>;

const UNCERTAIN =
  'Envio anterior com resultado indeterminado. Reconecte para verificar com o servidor antes de desanexar.';

export function evidenceChanges(world: EvidenceWorld, wake: () => unknown) {
  const isOurs = (item: EvidenceContext) => sameEvidenceContext(item, world.context());
  let latest = 0;

  /** The oldest first. */
  async function executionEvidence(executionId: string): Promise<EvidenceQueueItem[]> {
    return (await EvidenceStore.list())
      .filter((item) => isOurs(item) && item.execution === executionId)
      .sort((one, other) => one.created - other.created);
  }

  /** Ends when the file is safe on this device. A signature takes the place of the one that still waits. */
  async function enqueueEvidence(evidence: NewEvidence, file: Blob): Promise<EvidenceQueueItem> {
    if (!isOurs(evidence)) throw new Error('Sessão alterada. Retorne ao Portal da evidência.');
    // photos that were picked together keep their order, also on the server
    latest = Math.max(world.now(), latest + 1);
    const item: EvidenceQueueItem = {
      ...evidence,
      key: evidenceStoreKey(evidence),
      state: 'AGUARDANDO',
      attempts: 0,
      nextAttempt: 0,
      created: latest,
    };
    await withFinalizeLock(item, item.execution, async () => {
      if (!isOurs(item)) throw new Error('Sessão alterada; foto não persistida nesta sessão.');
      await EvidenceStore.enqueue(item, file, await replacedBy(item));
    });
    // browsers may refuse, and clear the store only when the disk is full
    navigator.storage?.persist?.().catch(() => {});
    void prepareStoredPreview(item);
    evidenceChanged();
    wake();
    return item;
  }

  async function replacedBy({ type, execution, question }: EvidenceQueueItem): Promise<string[]> {
    if (type !== 'ASSINATURA') return [];
    const items = await executionEvidence(execution);
    return items.filter((old) => old.type === type && old.question === question).map(({ key }) => key);
  }

  async function retryEvidence(key: string): Promise<void> {
    const item = await EvidenceStore.get(key);
    if (!item || !isOurs(item)) return;
    await EvidenceStore.update(key, { state: 'AGUARDANDO', error: undefined, nextAttempt: 0 });
    evidenceChanged();
    wake();
  }

  /** Fails for what the server has, or may have: that has to be removed there. */
  function removeEvidence(key: string): Promise<void> {
    return withUploadLock(async () => {
      const item = await EvidenceStore.get(key);
      if (!item || !isOurs(item)) return;
      if (item.attempts > 0 && (await isOnServer(item))) {
        throw new Error('Foto já confirmada no servidor. Use a ação de remover foto salva.');
      }
      await EvidenceStore.remove(key);
      evidenceChanged();
    });
  }

  async function isOnServer(item: EvidenceQueueItem): Promise<boolean> {
    if (!world.isOnline()) throw new Error(UNCERTAIN);
    try {
      const media = await findOnServer(requestsFor(world, item), item);
      if (media) await confirmEvidence(item, media);
      return media !== undefined;
    } catch (cause) {
      throw new Error(UNCERTAIN, { cause });
    }
  }

  return { executionEvidence, enqueueEvidence, retryEvidence, removeEvidence };
}
