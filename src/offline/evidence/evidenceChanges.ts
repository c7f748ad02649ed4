/** What people do to the queue of evidence: put something in, try again, take something out. */
import type { EvidenceContext } from '../../client/apiClient';
import { randomUuid } from '../../text/data/identifiers';
import { StorageFailure } from './evidenceDatabase';
import { evidenceChanged } from './evidenceEvents';
import { withFinalizeLock } from './evidenceLocks';
import { prepareStoredPreview } from './evidencePreview';
import { askedAgain, type EvidenceQueueItem, evidenceStoreKey, sameEvidenceContext } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import { type EvidenceRemoval, removalKey, removalOfSent } from './removalRecords';
import type { EvidencePump } from './sending/evidencePump';
import { type EvidenceDeps, requestsFor } from './sending/evidenceRequests';
import { uploadEvidence } from './sending/evidenceUpload';
import type { waitingEvidenceOf } from './waitingEvidence';

/**
 * What is taken, for which question, and by whom. The queue adds the rest, and `attempts` only where the screen has
 * tried to send it itself.
 */
export type NewEvidence = Omit<
  EvidenceQueueItem,
  'key' | 'created' | 'attempts' | 'isKnownMissing' | 'refused' | 'isSending'
> &
  Partial<Pick<EvidenceQueueItem, 'attempts'>>;

export function evidenceChanges(
  deps: EvidenceDeps,
  waiting: Pick<ReturnType<typeof waitingEvidenceOf>, 'removals'>,
  { wake, hurry }: Pick<EvidencePump, 'wake' | 'hurry'>,
) {
  const isOurs = (item: EvidenceContext) => sameEvidenceContext(item, deps.context());
  let latest = 0;
  /** What was sent without being queued, by `client_upload_id`, until the server has taken it. */
  const sentPastQueue = new Map<string, EvidenceQueueItem>();

  /** The oldest first. */
  async function executionEvidence(executionId: string): Promise<EvidenceQueueItem[]> {
    return (await EvidenceStore.list())
      .filter((item) => isOurs(item) && item.execution === executionId)
      .sort((one, other) => one.created - other.created);
  }

  /** What people have removed of it, until it is gone at the server, too. */
  async function executionRemovals(executionId: string): Promise<EvidenceRemoval[]> {
    return (await waiting.removals()).filter(({ evidence }) => evidence.execution === executionId);
  }

  /**
   * Ends when the file is safe: on this device, or on the server where this device has no room for it. A signature takes
   * the place of the one that still waits.
   */
  async function enqueueEvidence(evidence: NewEvidence, file: Blob): Promise<EvidenceQueueItem> {
    if (!isOurs(evidence)) throw new Error('Sessão alterada. Retorne ao Portal da evidência.');
    // photos that were picked together keep their order, also on the server
    latest = Math.max(deps.now(), latest + 1);
    const item: EvidenceQueueItem = {
      attempts: 0,
      ...evidence,
      key: evidenceStoreKey(evidence),
      created: latest,
    };
    try {
      await withFinalizeLock(item, item.execution, async () => {
        if (!isOurs(item)) throw new Error('Sessão alterada; foto não persistida nesta sessão.');
        await EvidenceStore.enqueue(item, file, await replacedBy(item));
      });
    } catch (failure) {
      const canBeSent = !item.awaitsExecution && deps.isOnline();
      if (!(failure instanceof StorageFailure) || !canBeSent || (await isBehindOther(item))) throw failure;
      sentPastQueue.set(item.client_upload_id, item);
      await uploadEvidence(requestsFor(deps, item), item, file);
      sentPastQueue.delete(item.client_upload_id);
      return item;
    }
    // browsers may refuse, and clear the store only when the disk is full
    navigator.storage?.persist?.().catch(() => {});
    void prepareStoredPreview(item);
    evidenceChanged();
    wake();
    return item;
  }

  /** An earlier one that still waits, or has yet to be removed, would arrive after this one and take its place. */
  async function isBehindOther(item: EvidenceQueueItem): Promise<boolean> {
    const removals = await executionRemovals(item.execution);
    const isSamePlace = ({ evidence }: EvidenceRemoval) => evidence.question === item.question;
    return removals.some(isSamePlace) || (await replacedBy(item)).length > 0;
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
    hurry();
  }

  /** Ends when it is gone for people; what the server may have of it is removed there as soon as that can be reached. */
  async function removeEvidence(item: EvidenceQueueItem): Promise<void> {
    if (!isOurs(item)) return;
    // what is queued no longer has just been sent
    const isQueued = await EvidenceStore.giveUp(item.key, deps.now());
    if (!isQueued) await EvidenceStore.addRemoval(removalOfSent(item));
    evidenceChanged();
    wake();
  }

  /** One that the screen itself is sending, under no id. */
  async function removeSentSignature(execution: string, question: string, answerId: string): Promise<void> {
    const context = deps.context();
    if (!context) return;
    const upload = { client_upload_id: randomUuid(), type: 'ASSINATURA', resposta_id: answerId } as const;
    const evidence = { ...context, execution, question, ...upload };
    await remember({ key: removalKey(upload.client_upload_id), evidence, since: deps.now() });
  }

  /** What could not be queued is given up. The response may have been lost on the way from a server that has it. */
  async function removeUnqueued(clientUploadId: string): Promise<void> {
    const item = sentPastQueue.get(clientUploadId);
    if (!item) return;
    await remember(removalOfSent(item, deps.now()));
    sentPastQueue.delete(clientUploadId);
  }

  async function remember(removal: EvidenceRemoval): Promise<void> {
    await EvidenceStore.addRemoval(removal);
    evidenceChanged();
    wake();
  }

  return {
    executionEvidence,
    executionRemovals,
    enqueueEvidence,
    retryEvidence,
    removeEvidence,
    removeUnqueued,
    removeSentSignature,
  };
}
