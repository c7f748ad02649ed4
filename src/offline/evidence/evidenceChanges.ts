/** What people do to the queue of evidence: put something in, try again, take something out. */
import type { EvidenceContext } from '../../client/apiClient';
import { endsExecution } from '../outbox/answerSending';
import { serversWord } from '../refusals';
import { StorageFailure } from './evidenceDatabase';
import { evidenceChanged } from './evidenceEvents';
import { withFinalizeLock } from './evidenceLocks';
import { prepareStoredPreview } from './evidencePreview';
import { askedAgain, type EvidenceQueueItem, evidenceStoreKey, sameEvidenceContext } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import type { EvidencePump } from './sending/evidencePump';
import { type EvidenceWorld, requestsFor } from './sending/evidenceRequests';
import { confirmEvidence, findOnServer, uploadEvidence } from './sending/evidenceUpload';

/** What is taken, for which question, and by whom. The queue adds the rest. */
export type NewEvidence = Omit<
  EvidenceQueueItem,
  'key' | 'created' | 'resposta_id' | 'attempts' | 'timeouts' | 'refused' | 'isSending'
>;

const UNCERTAIN =
  'Envio anterior com resultado indeterminado. Reconecte para verificar com o servidor antes de desanexar.';

export function evidenceChanges(
  world: EvidenceWorld,
  { wake, whileNotSent }: Pick<EvidencePump, 'wake' | 'whileNotSent'>,
) {
  const isOurs = (item: EvidenceContext) => sameEvidenceContext(item, world.context());
  let latest = 0;

  /** The oldest first. */
  async function executionEvidence(executionId: string): Promise<EvidenceQueueItem[]> {
    return (await EvidenceStore.list())
      .filter((item) => isOurs(item) && item.execution === executionId)
      .sort((one, other) => one.created - other.created);
  }

  /**
   * Ends when the file is safe: on this device, or on the server where this device has no room for it. A signature takes
   * the place of the one that still waits.
   */
  async function enqueueEvidence(evidence: NewEvidence, file: Blob): Promise<EvidenceQueueItem> {
    if (!isOurs(evidence)) throw new Error('Sessão alterada. Retorne ao Portal da evidência.');
    // photos that were picked together keep their order, also on the server
    latest = Math.max(world.now(), latest + 1);
    const item: EvidenceQueueItem = {
      ...evidence,
      key: evidenceStoreKey(evidence),
      created: latest,
      attempts: 0,
    };
    try {
      await withFinalizeLock(item, item.execution, async () => {
        if (!isOurs(item)) throw new Error('Sessão alterada; foto não persistida nesta sessão.');
        await EvidenceStore.enqueue(item, file, await replacedBy(item));
      });
    } catch (failure) {
      const canBeSent = !item.awaitsExecution && world.isOnline();
      // an earlier signature that still waits would arrive after this one, and take its place
      if (!(failure instanceof StorageFailure) || !canBeSent || (await replacedBy(item)).length > 0) {
        throw failure;
      }
      await uploadEvidence(requestsFor(world, item), item, file);
      return item;
    }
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

  /** From now on it may also begin its execution. */
  async function retryEvidence(key: string): Promise<void> {
    const item = await EvidenceStore.get(key);
    if (!item || !isOurs(item)) return;
    await EvidenceStore.update(key, { refused: askedAgain(item.refused), awaitsStart: undefined });
    evidenceChanged();
    wake();
  }

  /** Fails for what the server has, or may have: that has to be removed there. */
  function removeEvidence(key: string): Promise<void> {
    return whileNotSent(key, async () => {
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
    } catch (failure) {
      const word = serversWord(failure);
      if (!word) throw new Error(UNCERTAIN, { cause: failure });
      // nobody sees there any more what has arrived
      if (endsExecution(word.code)) return false;
      throw failure;
    }
  }

  return { executionEvidence, enqueueEvidence, retryEvidence, removeEvidence };
}
