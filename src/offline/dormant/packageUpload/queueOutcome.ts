import { isDamagedRecordsErrorCode } from '../../localFirst/records/errorCodes';
import type { SyncTotals } from '../../localFirst/runner/queueSync';

/**
 * Outcome of sending a finished execution. The queue stops at the first one that waits or is in conflict, and skips one
 * with damaged records, which could never be sent.
 */
export type QueueOutcome = 'confirmed' | { reason: string; isConflict: boolean };

export const createUploadWaitingOutcome = (reason: string): QueueOutcome => ({ reason, isConflict: false });
export const createUploadConflictOutcome = (reason: string): QueueOutcome => ({ reason, isConflict: true });

export function addOutcomeToTotals(totals: SyncTotals, outcome: QueueOutcome): void {
  totals.total += 1;
  if (outcome === 'confirmed') {
    totals.confirmed += 1;
    return;
  }
  if (outcome.isConflict) totals.conflicts += 1;
  else totals.pending += 1;
  if (isDamagedRecordsErrorCode(outcome.reason)) return;
  totals.suspended = true;
  totals.suspendedReason = outcome.reason;
}
