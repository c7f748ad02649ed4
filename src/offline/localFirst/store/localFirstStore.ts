/**
 * The store of executions that are filled on this phone: their forms, answers, photos and files, and the queue of
 * finished ones that wait for the server. Each operation is one transaction of the
 * vault, so what it writes is stored as a whole or not at all; it is a plain function of that transaction, written
 * down in the file of its subject. This one only lists them and says who may call them.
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

/** An operation as its callers see it: they name the execution in place of the transaction. */
type Called<Own extends Operations> = {
  [Name in keyof Own]: Own[Name] extends (tx: StoreTransaction, ...input: infer Input) => infer Result
    ? (executionId: string, ...input: Input) => Result
    : never;
};

/** Stands for all executions of a person where an operation is about no single one. */
export const ANY_EXECUTION = '00000000-0000-4000-8000-000000000001';

/** For whoever may fill executions. */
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

/** Also for those who may only see them: all that looks at them. */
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
 * The same, for the day's download: it brings the phone's copies in step with the server's list. Whoever may no longer
 * fill executions still needs a true list.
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
