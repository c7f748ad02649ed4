/** What users do with evidence in the upload queue: add, retry and remove it. */
import type { EvidenceContext } from '../../client/apiClient';
import { randomUuid } from '../../text/data/identifiers';
import { StorageFailure } from './evidenceDatabase';
import { evidenceChanged } from './evidenceEvents';
import { withFinalizeLock } from './evidenceLocks';
import { ensurePreviewStored } from './evidencePreview';
import {
  type EvidenceQueueItem,
  evidenceStoreKey,
  sameEvidenceContext,
  withBackoffReset,
} from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import { buildRemovalRecord, type EvidenceRemoval, removalKey } from './removalRecords';
import { createEvidenceRequests, type EvidenceDeps } from './sending/evidenceRequests';
import { uploadEvidence } from './sending/evidenceUpload';
import type { EvidenceUploader } from './sending/evidenceUploader';
import type { createUnsentEvidenceActions } from './waitingEvidence';

/**
 * Evidence as a screen adds it. The queue fills in the other fields. `attempts` is given only if the screen has already
 * tried to upload the file.
 */
export type NewEvidence = Omit<
  EvidenceQueueItem,
  'key' | 'created' | 'attempts' | 'isKnownMissing' | 'refused' | 'isSending'
> &
  Partial<Pick<EvidenceQueueItem, 'attempts'>>;

export function createEvidenceQueueActions(
  deps: EvidenceDeps,
  waiting: Pick<ReturnType<typeof createUnsentEvidenceActions>, 'removals'>,
  {
    sendWaitingEvidence,
    sendWaitingEvidenceNow,
  }: Pick<EvidenceUploader, 'sendWaitingEvidence' | 'sendWaitingEvidenceNow'>,
) {
  const belongsToCurrentUser = (item: EvidenceContext) => sameEvidenceContext(item, deps.context());
  let latest = 0;
  /**
   * Evidence uploaded without being queued, as the disk is full. By `client_upload_id`, until the server accepts it.
   */
  const unqueuedUploads = new Map<string, EvidenceQueueItem>();

  /** Oldest first. */
  async function executionEvidence(executionId: string): Promise<EvidenceQueueItem[]> {
    return (await EvidenceStore.list())
      .filter((item) => belongsToCurrentUser(item) && item.execution === executionId)
      .sort((one, other) => one.created - other.created);
  }

  /** Evidence that users have removed, but that the server may still have. */
  async function listExecutionRemovals(executionId: string): Promise<EvidenceRemoval[]> {
    return (await waiting.removals()).filter(({ evidence }) => evidence.execution === executionId);
  }

  /**
   * Resolves when the file is stored on this device or, if the device is full, on the server. A new signature replaces
   * an unsent one.
   */
  async function enqueueEvidence(evidence: NewEvidence, file: Blob): Promise<EvidenceQueueItem> {
    if (!belongsToCurrentUser(evidence)) throw new Error('Sessão alterada. Retorne ao Portal da evidência.');
    // distinct times keep photos that were picked together in their order, also on the server
    latest = Math.max(deps.now(), latest + 1);
    const item: EvidenceQueueItem = {
      attempts: 0,
      ...evidence,
      key: evidenceStoreKey(evidence),
      created: latest,
    };
    try {
      await withFinalizeLock(item, item.execution, async () => {
        if (!belongsToCurrentUser(item))
          throw new Error('Sessão alterada; foto não persistida nesta sessão.');
        await EvidenceStore.enqueue(item, file, await findReplacedSignatures(item));
      });
    } catch (failure) {
      const canBeSent = !item.awaitsExecution && deps.isOnline();
      if (!(failure instanceof StorageFailure) || !canBeSent || (await hasEarlierUnsentEvidence(item)))
        throw failure;
      unqueuedUploads.set(item.client_upload_id, item);
      await uploadEvidence(createEvidenceRequests(deps, item), item, file);
      unqueuedUploads.delete(item.client_upload_id);
      return item;
    }
    // asks the browser not to clear the store when the disk is full, which it may refuse
    navigator.storage?.persist?.().catch(() => {});
    void ensurePreviewStored(item);
    evidenceChanged();
    sendWaitingEvidence();
    return item;
  }

  /**
   * Whether earlier evidence for the question still waits for upload or removal. It would arrive later, and replace
   * this one.
   */
  async function hasEarlierUnsentEvidence(item: EvidenceQueueItem): Promise<boolean> {
    const removals = await listExecutionRemovals(item.execution);
    const isSamePlace = ({ evidence }: EvidenceRemoval) => evidence.question === item.question;
    return removals.some(isSamePlace) || (await findReplacedSignatures(item)).length > 0;
  }

  async function findReplacedSignatures({ type, execution, question }: EvidenceQueueItem): Promise<string[]> {
    if (type !== 'ASSINATURA') return [];
    const items = await executionEvidence(execution);
    return items.filter((old) => old.type === type && old.question === question).map(({ key }) => key);
  }

  /**
   * Retries refused evidence. If it waited for a start location, the upload may now start the execution without one.
   */
  async function retryEvidence(key: string): Promise<void> {
    const item = await EvidenceStore.get(key);
    if (!item || !belongsToCurrentUser(item)) return;
    await EvidenceStore.update(key, { refused: withBackoffReset(item.refused), awaitsStart: undefined });
    evidenceChanged();
    sendWaitingEvidenceNow();
  }

  /** Resolves when screens no longer show the evidence. If the server has it, it is removed there later. */
  async function removeEvidence(item: EvidenceQueueItem): Promise<void> {
    if (!belongsToCurrentUser(item)) return;
    // evidence that is no longer queued was just uploaded
    const isQueued = await EvidenceStore.discardEvidence(item.key, deps.now());
    if (!isQueued) await EvidenceStore.addRemoval(buildRemovalRecord(item));
    evidenceChanged();
    sendWaitingEvidence();
  }

  /** Removes a signature that the screen uploads itself, without a `client_upload_id`. */
  async function removeSentSignature(execution: string, question: string, answerId: string): Promise<void> {
    const context = deps.context();
    if (!context) return;
    const upload = { client_upload_id: randomUuid(), type: 'ASSINATURA', resposta_id: answerId } as const;
    const evidence = { ...context, execution, question, ...upload };
    await storeRemoval({ key: removalKey(upload.client_upload_id), evidence, since: deps.now() });
  }

  /** Removes evidence that couldn't be queued. The server may have it, even if the response was lost. */
  async function removeUnqueuedEvidence(clientUploadId: string): Promise<void> {
    const item = unqueuedUploads.get(clientUploadId);
    if (!item) return;
    await storeRemoval(buildRemovalRecord(item, deps.now()));
    unqueuedUploads.delete(clientUploadId);
  }

  async function storeRemoval(removal: EvidenceRemoval): Promise<void> {
    await EvidenceStore.addRemoval(removal);
    evidenceChanged();
    sendWaitingEvidence();
  }

  return {
    executionEvidence,
    listExecutionRemovals,
    enqueueEvidence,
    retryEvidence,
    removeEvidence,
    removeUnqueuedEvidence,
    removeSentSignature,
  };
}
