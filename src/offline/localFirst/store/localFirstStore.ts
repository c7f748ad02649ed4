/**
 * The store of executions that are filled on this phone, with their media and the queue of finished ones. Each
 * operation is a function in another file of this folder. It runs in one vault transaction, whose changes are stored
 * completely or not at all. This file lists the operations and checks permissions.
 */
import type { UnlockRecord } from '../../../native/tovalinOffline';
import type { AuthorizedWork } from '../../vault/authorization/guard';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { assertGrantBinding, assertReadingGrant, bindingFromGrant } from '../binding';
import { recordStartGeolocation, save, saveFinalObservation } from './answers';
import { diagnose } from './diagnostics';
import {
  canDiscardConfirmedCancelled,
  checkpointDiscardCleanup,
  discardConfirmedCancelled,
  listDiscardCleanups,
  readDiscardCleanup,
} from './discards';
import { askAgain, block, followList, markDraftRefused, markFailure, markPackageConflict } from './failures';
import { finalize } from './finishing';
import {
  auxiliaryGridState,
  countPendingWork,
  countRefusedWork,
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
  orderAgain,
  prepare,
  prepareAll,
  resumeGivenBack,
} from './preparing/preparation';
import { goesOnHere, settleWithServer } from './preparing/serverCopy';
import { batchProgress } from './progress';
import {
  drafts,
  find,
  findPrepared,
  ownedAmong,
  owns,
  progress,
  queueIds,
  read,
  readMediaAttachments,
  readPendingMedia,
} from './reading';
import { confirmDbFirst, reserveDbFirst } from './sending/dbFirst';
import { confirmDraft, reserveDraft, unconfirmedDraft } from './sending/drafts';
import { StoreTransaction } from './transaction';
import { isBegun, removeDrafted, removeProcessed, removeUnlisted, retirePristine } from './withdrawal';

interface StoreDeps {
  identity: OfflineIdentity;
  transaction<Result>(work: AuthorizedWork<Result>): Promise<Result>;
}

type Operation = (tx: StoreTransaction, ...input: never[]) => Promise<unknown>;
type Operations = Record<string, Operation>;

/** The operations as callers see them: with the execution's id in place of the transaction. */
type Called<Own extends Operations> = {
  [Name in keyof Own]: Own[Name] extends (tx: StoreTransaction, ...input: infer Input) => infer Result
    ? (executionId: string, ...input: Input) => Result
    : never;
};

/** Placeholder id for operations that concern all executions of a user. */
export const ANY_EXECUTION = '00000000-0000-4000-8000-000000000001';

/** Operations for users who may fill executions. */
const changes = {
  prepare,
  prepareAll,
  resumeGivenBack,
  canReusePreparation,
  orderAgain,
  reserveDraft,
  unconfirmedDraft,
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
  askAgain,
  discardConfirmedCancelled,
  checkpointDiscardCleanup,
};

/** Operations that only read, also for users who may only view executions. */
const consultations = {
  find,
  owns,
  ownedAmong,
  findPrepared,
  isBegun,
  read,
  progress,
  batchProgress,
  readMediaAttachments,
  readPendingMedia,
  queueIds,
  drafts,
  finished,
  pendingFinished,
  auxiliaryGridState,
  listRetainedConflicts,
  countPendingWork,
  countRefusedWork,
  canDiscardConfirmedCancelled,
  listDiscardCleanups,
  readDiscardCleanup,
  diagnose,
};

/**
 * Operations by which a download updates the phone's copies. Also for users who may only view executions, as their
 * lists must be correct, too.
 */
const consequences = {
  retirePristine,
  removeProcessed,
  removeDrafted,
  removeUnlisted,
  goesOnHere,
  settleWithServer,
  markPackageConflict,
  followList,
};

export type LocalFirstStore = ReturnType<typeof createLocalFirstStore>;

export function createLocalFirstStore({ identity, transaction }: StoreDeps) {
  function offer<Own extends Operations>(
    operations: Own,
    assertAllowed: typeof assertGrantBinding,
  ): Called<Own> {
    const called = Object.entries(operations).map(([name, operation]) => [
      name,
      (executionId: string, ...input: never[]) =>
        transaction(async (vault, unlock: UnlockRecord) => {
          const place = bindingFromGrant(identity, unlock, executionId);
          assertAllowed({ ...identity, ...place }, unlock);
          return operation(await StoreTransaction.open(vault, unlock, place), ...input);
        }),
    ]);
    return Object.fromEntries(called);
  }

  return {
    ...offer(changes, assertGrantBinding),
    ...offer({ ...consultations, ...consequences }, assertReadingGrant),
  };
}
