/**
 * Record of a file that its user has removed, but that the server may have or may still get. Screens no longer show the
 * file. The record stays in the queue until the file is surely gone from the server.
 */
import type { MediaItem } from '../../form/records/executionRecords';
import type { EvidenceQueueItem } from './evidenceRecords';

type RemovedEvidence = Pick<
  EvidenceQueueItem,
  'environment' | 'tenant' | 'user' | 'execution' | 'question' | 'client_upload_id'
> &
  Partial<Pick<EvidenceQueueItem, 'type' | 'resposta_id'>>;

/**
 * Stored among the queued evidence. Former app versions, to which a phone may be downgraded, ignore it, as they find no
 * `user` in it.
 */
export interface EvidenceRemoval extends Pick<EvidenceQueueItem, 'refused'> {
  key: string;
  evidence: RemovedEvidence;
  /**
   * Time of the removal in milliseconds since the epoch, or 0 if the server has already confirmed the file. An aborted
   * upload may stay in flight for up to 5 seconds more.
   */
  since: number;
}

export const removalKey = (evidenceKey: string) => `removal:${evidenceKey}`;

/** Returns null if the server surely doesn't have the file. */
export function buildRemovalRecordIfSent(item: EvidenceQueueItem, now: number): EvidenceRemoval | null {
  const { attempts, isKnownMissing, awaitsExecution } = item;
  return attempts === 0 || isKnownMissing || awaitsExecution ? null : buildRemovalRecord(item, now);
}

/** For evidence that was sent. `since` is 0 if the server has already confirmed the file. */
export function buildRemovalRecord(item: EvidenceQueueItem, since = 0): EvidenceRemoval {
  const { environment, tenant, user, execution, question, client_upload_id, type, resposta_id } = item;
  const owner = { environment, tenant, user };
  const evidence = { ...owner, execution, question, client_upload_id, type, resposta_id };
  return { key: removalKey(item.key), evidence, since };
}

export function isRemovedMedia({ evidence }: EvidenceRemoval, media: MediaItem): boolean {
  if (media.client_upload_id) return media.client_upload_id === evidence.client_upload_id;
  // signatures that were uploaded directly have no `client_upload_id`, but an answer has only one signature
  return (
    evidence.type === 'ASSINATURA' &&
    media.tipo === 'ASSINATURA' &&
    media.resposta_id === evidence.resposta_id
  );
}

/** Whether the server hasn't refused the removal. */
export const isRemovalPending = ({ refused }: EvidenceRemoval) => !refused?.times;

/** Milliseconds within which an aborted upload nearly always arrives, if it does at all. */
const LIKELY_ARRIVAL = 15_000;

export function mayAbortedUploadStillArrive({ since }: EvidenceRemoval, now: number): boolean {
  // if the device's clock was set back, the age is unknown
  return now >= since && now - since < LIKELY_ARRIVAL;
}

/** Tells the user that the file still exists, with the server's explanation. */
export const removalRefusalText = (sentence = '') =>
  `O servidor não removeu uma evidência, que aparece de novo no formulário. ${sentence}`.trim();
