/** Events that tell screens, in this tab and in others, that the evidence queue has changed. */
import type { MediaItem } from '../../form/records/executionRecords';
import type { EvidenceQueueItem } from './evidenceRecords';

/** Fired on the window after every change of the queue, in any tab. */
export const EVIDENCE_EVENT = 'tovalin-evidence-changed';

/** Fired on the window of the tab that has uploaded the evidence, with `ConfirmedEvidence` as detail. */
export const EVIDENCE_CONFIRMED_EVENT = 'tovalin-evidence-confirmed';

/** Fired on the window when the queue can't be read or written, with an error text as detail. */
export const EVIDENCE_STORAGE_ERROR_EVENT = 'tovalin-evidence-storage-error';

export interface ConfirmedEvidence {
  item: EvidenceQueueItem;
  /** The server's record of the uploaded file. */
  media: MediaItem;
  preview: Blob | undefined;
}

let otherTabs: BroadcastChannel | null = null;

export function listenToEvidenceChangesInOtherTabs(): void {
  if (otherTabs || typeof BroadcastChannel === 'undefined') return;
  otherTabs = new BroadcastChannel('tovalin-evidence');
  otherTabs.onmessage = () => window.dispatchEvent(new Event(EVIDENCE_EVENT));
}

export function evidenceChanged(): void {
  window.dispatchEvent(new Event(EVIDENCE_EVENT));
  otherTabs?.postMessage('changed');
}
