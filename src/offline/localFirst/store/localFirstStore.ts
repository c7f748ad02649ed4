/**
 * The store of executions that are filled on this phone, with their media and the queue of finished ones. Each
 * operation is a function in another file of this folder, and runs in one vault transaction, whose changes are stored
 * completely or not at all. This file lists the operations and checks permissions.
 */
import type { UnlockRecord } from '../../../native/tovalinOffline';
import type { TransactionBody } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { assertGrantBinding, assertMayReadExecutions, bindingFromGrant } from '../binding';
import { recordStartGeolocation, save, saveFinalObservation } from './answers';
import {
  hasWorkerInput,
  removeExecutionCopyIfUnused,
  removeFullySentExecutionCopy,
  removeProcessedExecutionCopy,
  retirePristine,
} from './copyRemoval';
import { diagnose } from './diagnostics';
import {
  canDiscardConfirmedCancelled,
  checkpointDiscardCleanup,
  discardConfirmedCancelled,
  listDiscardCleanups,
  readDiscardCleanup,
} from './discards';
import {
  block,
  markDraftRefused,
  markFailure,
  markPackageConflict,
  resetBackoff,
  resetBackoffOfListedExecutions,
} from './failures';
import { finalize } from './finishing';
import {
  auxiliaryGridState,
  countPendingWork,
  countRefusedExecutions,
  finished,
  listRetainedConflicts,
  pendingFinished,
} from './listings';
import {
  consumeConfirmedMediaPurgeIds,
  registerPendingMedia,
  removeMediaAttachment,
  removePendingMedia,
  saveMediaAttachment,
  updateMediaUploadState,
} from './media';
import {
  canReusePreparation,
  prepare,
  prepareExecutions,
  requestExecutionRedownload,
  resumeExecutionRestoredByPlanner,
} from './preparing/preparation';
import { canContinueFilling, updateExecutionCopyAfterServerChange } from './preparing/serverChanges';
import { batchProgress } from './progress';
import {
  filterExecutionsOnPhone,
  find,
  findPreparedExecution,
  listBegunExecutions,
  owns,
  progress,
  queueIds,
  read,
  readMediaAttachments,
  readPendingMedia,
} from './reading';
import { confirmDbFirst, reserveDbFirst } from './sending/dbFirst';
import { confirmDraft, readUnconfirmedDraft, reserveDraft } from './sending/drafts';
import { StoreTransaction } from './transaction';

interface StoreDeps {
  identity: OfflineIdentity;
  transaction<Result>(work: TransactionBody<Result>): Promise<Result>;
}

type Operation = (tx: StoreTransaction, ...input: never[]) => Promise<unknown>;
type Operations = Record<string, Operation>;

/** The operations as callers see them: with the execution's id in place of the transaction. */
type StoreOperations<Own extends Operations> = {
  [Name in keyof Own]: Own[Name] extends (tx: StoreTransaction, ...input: infer Input) => infer Result
    ? (executionId: string, ...input: Input) => Result
    : never;
};

/** Placeholder id for operations that concern all executions of a user. */
export const ANY_EXECUTION = '00000000-0000-4000-8000-000000000001';

/** Operations for users who may fill executions. */
const writeOperations = {
  prepare,
  prepareExecutions,
  resumeExecutionRestoredByPlanner,
  canReusePreparation,
  requestExecutionRedownload,
  reserveDraft,
  readUnconfirmedDraft,
  confirmDraft,
  reserveDbFirst,
  confirmDbFirst,
  save,
  saveFinalObservation,
  recordStartGeolocation,
  registerPendingMedia,
  removePendingMedia,
  saveMediaAttachment,
  removeMediaAttachment,
  updateMediaUploadState,
  consumeConfirmedMediaPurgeIds,
  finalize,
  block,
  markFailure,
  markDraftRefused,
  resetBackoff,
  discardConfirmedCancelled,
  checkpointDiscardCleanup,
};

/** Operations that only read, also for users who may only view executions. */
const readOperations = {
  find,
  owns,
  filterExecutionsOnPhone,
  findPreparedExecution,
  hasWorkerInput,
  read,
  progress,
  batchProgress,
  readMediaAttachments,
  readPendingMedia,
  queueIds,
  listBegunExecutions,
  finished,
  pendingFinished,
  auxiliaryGridState,
  listRetainedConflicts,
  countPendingWork,
  countRefusedExecutions,
  canDiscardConfirmedCancelled,
  listDiscardCleanups,
  readDiscardCleanup,
  diagnose,
};

/**
 * Operations by which a download updates the phone's copies. Also for users who may only view executions, as their
 * lists must be correct, too.
 */
const downloadOperations = {
  retirePristine,
  removeProcessedExecutionCopy,
  removeFullySentExecutionCopy,
  removeExecutionCopyIfUnused,
  canContinueFilling,
  updateExecutionCopyAfterServerChange,
  markPackageConflict,
  resetBackoffOfListedExecutions,
};

export type LocalFirstStore = ReturnType<typeof createLocalFirstStore>;

export function createLocalFirstStore({ identity, transaction }: StoreDeps) {
  function offer<Own extends Operations>(
    operations: Own,
    assertAllowed: typeof assertGrantBinding,
  ): StoreOperations<Own> {
    const called = Object.entries(operations).map(([name, operation]) => [
      name,
      (executionId: string, ...input: never[]) =>
        transaction(async (vault, unlock: UnlockRecord) => {
          const place = bindingFromGrant(identity, unlock, executionId);
          assertAllowed({ ...identity, ...place }, unlock);
          return operation(await StoreTransaction.createForBinding(vault, unlock, place), ...input);
        }),
    ]);
    return Object.fromEntries(called);
  }

  return {
    ...offer(writeOperations, assertGrantBinding),
    ...offer({ ...readOperations, ...downloadOperations }, assertMayReadExecutions),
  };
}
