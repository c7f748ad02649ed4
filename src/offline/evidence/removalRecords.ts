/**
 * A file that its owner has removed when the server may have had it already, or been about to get it. For people it is
 * gone; the removal waits until the server has said what became of that upload, and then it is gone there, too.
 */
import type { MediaItem } from '../../form/records/executionRecords';
import type { EvidenceQueueItem } from './evidenceRecords';

type RemovedEvidence = Pick<
  EvidenceQueueItem,
  'environment' | 'tenant' | 'user' | 'execution' | 'question' | 'client_upload_id'
> &
  Partial<Pick<EvidenceQueueItem, 'type' | 'resposta_id'>>;

/** Lies among the queued evidence. Former versions, to which a phone may step back, find no owner in it and let it be. */
export interface EvidenceRemoval extends Pick<EvidenceQueueItem, 'refused'> {
  key: string;
  evidence: RemovedEvidence;
  /** Milliseconds since the epoch: the last request that carries the file has ended by then. */
  since: number;
}

export const removalKey = (evidenceKey: string) => `removal:${evidenceKey}`;

/** Null when the server surely lacks it. */
export function removalOf(item: EvidenceQueueItem, now: number): EvidenceRemoval | null {
  const { attempts, isKnownMissing, awaitsExecution } = item;
  return attempts === 0 || isKnownMissing || awaitsExecution ? null : removalOfSent(item, now);
}

/** For what is surely sent; `since` is 0 when the server has taken it long ago. */
export function removalOfSent(item: EvidenceQueueItem, since = 0): EvidenceRemoval {
  const { environment, tenant, user, execution, question, client_upload_id, type, resposta_id } = item;
  const owner = { environment, tenant, user };
  const evidence = { ...owner, execution, question, client_upload_id, type, resposta_id };
  return { key: removalKey(item.key), evidence, since };
}

/** Whether this is the file that was removed. */
export function isMeant({ evidence }: EvidenceRemoval, media: MediaItem): boolean {
  if (media.client_upload_id) return media.client_upload_id === evidence.client_upload_id;
  // with a connection the pad sends a signature under no id, and an answer has only one
  return (
    evidence.type === 'ASSINATURA' &&
    media.tipo === 'ASSINATURA' &&
    media.resposta_id === evidence.resposta_id
  );
}

/** Until the server has refused it. */
export const isUnderWay = ({ refused }: EvidenceRemoval) => !refused?.times;

/** Milliseconds within which an upload that was given up nearly always arrives, if it ever does. */
const LIKELY_ARRIVAL = 15_000;

export function mayArriveSoon({ since }: EvidenceRemoval, now: number): boolean {
  // when the device's clock has been put back, nobody knows how long ago it was
  return now >= since && now - since < LIKELY_ARRIVAL;
}

/** For whoever believes that it is gone; with the server's own sentence. */
export const removalRefusalText = (sentence = '') =>
  `O servidor não removeu uma evidência, que aparece de novo no formulário. ${sentence}`.trim();
