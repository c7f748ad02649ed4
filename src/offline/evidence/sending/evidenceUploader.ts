/**
 * Uploads the evidence of the signed-in user, one file after the other. That of other users waits until they sign in
 * again. Every tab has an uploader, and a lock lets only one of them send at a time.
 */
import type { EvidenceContext } from '../../../client/apiClient';
import { errorText, isHttpClientError, isTimeoutError } from '../../../client/errors';
import { CodedError } from '../../../text/data/codedErrors';
import { isExecutionEndedCode } from '../../outbox/answerSending';
import {
  addRefusal,
  compareByLastRefusal,
  getLastingRefusal,
  type Refusal,
  RefusalBackoff,
  toRefusal,
} from '../../refusals';
import { EVIDENCE_STORAGE_ERROR_EVENT, evidenceChanged } from '../evidenceEvents';
import { withUploadQueueLockIfFree } from '../evidenceLocks';
import { ensurePreviewStored } from '../evidencePreview';
import { type EvidenceQueueItem, sameEvidenceContext } from '../evidenceRecords';
import { EvidenceStore } from '../evidenceStore';
import { type EvidenceRemoval, isRemovalPending, mayAbortedUploadStillArrive } from '../removalRecords';
import { createEvidenceRequests, type EvidenceDeps } from './evidenceRequests';
import { uploadEvidence } from './evidenceUpload';
import { nextRemovalCheckTime, removeEvidenceFromServer } from './removeEvidenceFromServer';
import { UploadSchedule } from './UploadSchedule';

/**
 * Milliseconds until the upload of removed evidence is aborted. A response before that tells whether the server has the
 * file.
 */
const ABORT_DELAY = 5000;

/**
 * `unheard`: no connection, or the server is busy. `late`: the request timed out. Neither says anything about the file,
 * and other files would probably fail, too.
 */
type Outcome = 'taken' | 'refused' | 'unheard' | 'late';

export class EvidenceUploader {
  private run: Promise<void> | null = null;
  /** Whether the queue has changed since this run last read it. */
  private hasChanged = false;
  private nextRun: ReturnType<typeof setTimeout> | undefined;
  private upload: { item: EvidenceQueueItem; cancellation: AbortController } | null = null;
  private readonly schedule: UploadSchedule;
  /** When the server was last searched for a removed file, by the key of the removal. */
  private readonly lastRemovalChecks = new Map<string, number>();

  constructor(private readonly deps: EvidenceDeps) {
    this.schedule = new UploadSchedule(deps.now);
  }

  /**
   * Call whenever the queue, the session or the connection has changed. Resolves when nothing more can be sent now. The
   * next run starts by itself after some seconds, or later while the server doesn't respond.
   */
  readonly sendWaitingEvidence = (): Promise<void> => {
    this.hasChanged = true;
    this.run ??= this.sendAllEvidence();
    return this.run;
  };

  /**
   * Like `sendWaitingEvidence`, but first ends the backoff of failed uploads, as a user waits or the connection has
   * changed. Evidence that the server refused keeps its backoff.
   */
  readonly sendWaitingEvidenceNow = (): Promise<void> => {
    this.schedule.resetAllBackoffs();
    return this.sendWaitingEvidence();
  };

  /** Call repeatedly while a user waits, so that files that the server didn't accept are retried sooner. */
  readonly resetUnacceptedFileBackoffs = (): void => this.schedule.resetUnacceptedFileBackoffs();

  /** Aborts the running upload if it can't succeed any more, or if its user has removed the evidence in any tab. */
  readonly abortObsoleteUpload = async (): Promise<void> => {
    const { upload } = this;
    if (!upload) return;
    const { item, cancellation } = upload;
    if (!this.deps.isOnline() || !this.belongsToCurrentUser(item)) return cancellation.abort();
    const isQueued = await EvidenceStore.get(item.key).then(Boolean, () => true);
    if (!isQueued) setTimeout(() => cancellation.abort(), ABORT_DELAY);
  };

  private readonly belongsToCurrentUser = (item: EvidenceContext) =>
    sameEvidenceContext(item, this.deps.context());

  private async sendAllEvidence(): Promise<void> {
    clearTimeout(this.nextRun);
    const backoff = new RefusalBackoff(this.deps.now);
    let goesOn: boolean | undefined;
    try {
      void this.storeMissingPreviews();
      do {
        this.hasChanged = false;
        goesOn = await withUploadQueueLockIfFree(() => this.sendNextEvidence(backoff));
      } while (goesOn ?? this.hasChanged);
    } catch (failure) {
      window.dispatchEvent(new CustomEvent(EVIDENCE_STORAGE_ERROR_EVENT, { detail: errorText(failure) }));
    } finally {
      this.run = null;
      this.nextRun = setTimeout(this.sendWaitingEvidence, this.schedule.endUploadRunAndGetPause());
    }
  }

  private async storeMissingPreviews(): Promise<void> {
    // if the queue can't be read, `sendAllEvidence` reports it
    const items = await EvidenceStore.list().catch(() => []);
    for (const item of items.filter(this.belongsToCurrentUser)) await ensurePreviewStored(item);
  }

  /** Returns whether another file may be tried at once; undefined if nothing is due. */
  private async sendNextEvidence(backoff: RefusalBackoff): Promise<boolean | undefined> {
    if (!this.deps.isOnline() || !this.deps.context()) return undefined;
    const next = this.schedule.chooseNextFile(await this.listDueEvidence(backoff));
    if (!next) return undefined;
    const outcome = await ('evidence' in next ? this.sendRemoval(next) : this.uploadEvidenceItem(next));
    if (outcome === 'unheard' || outcome === 'late')
      return this.schedule.recordMissingResponse(next, outcome === 'late');
    this.schedule.recordServerResponse(next);
    backoff.recordSendResult(outcome);
    return true;
  }

  private async listDueEvidence(backoff: RefusalBackoff): Promise<(EvidenceRemoval | EvidenceQueueItem)[]> {
    const now = this.deps.now();
    const { items, removals } = await EvidenceStore.listItemsAndRemovals();
    const own = removals.filter(({ evidence }) => this.belongsToCurrentUser(evidence));
    const isDue = (removal: EvidenceRemoval) => {
      const lastLook = this.lastRemovalChecks.get(removal.key);
      const isTime =
        lastLook === undefined || now < lastLook || now >= nextRemovalCheckTime(removal, lastLook);
      return isTime && backoff.canSendNow(removal.refused);
    };
    const keptPlaces = own
      .filter((removal) => this.mustNewEvidenceWaitFor(removal))
      .map(({ evidence }) => evidence);
    const mayGo = (item: EvidenceQueueItem) =>
      this.belongsToCurrentUser(item) &&
      !item.awaitsExecution &&
      backoff.canSendNow(item.refused) &&
      !keptPlaces.some(
        ({ execution, question }) => execution === item.execution && question === item.question,
      );
    return [
      ...own.filter(isDue),
      ...items
        .filter(mayGo)
        .sort(
          (one, other) => compareByLastRefusal(one.refused, other.refused) || one.created - other.created,
        ),
    ];
  }

  /**
   * Whether new evidence for the same question must wait for this removal. The server may have no room for both, and a
   * removed signature that arrives late would replace the new one.
   */
  private mustNewEvidenceWaitFor(removal: EvidenceRemoval): boolean {
    const isSought =
      this.lastRemovalChecks.has(removal.key) && !mayAbortedUploadStillArrive(removal, this.deps.now());
    return isRemovalPending(removal) && !isSought;
  }

  private async uploadEvidenceItem({ key }: EvidenceQueueItem): Promise<Outcome> {
    const item = await EvidenceStore.get(key);
    // the user has removed the evidence meanwhile
    if (!item) return 'taken';
    const cancellation = new AbortController();
    this.upload = { item, cancellation };
    EvidenceStore.setUploadingEvidence(key);
    evidenceChanged();
    try {
      await uploadEvidence(createEvidenceRequests(this.deps, item, cancellation.signal), item);
      this.schedule.recordAcceptedFile(item);
      return 'taken';
    } catch (failure) {
      const tried = await EvidenceStore.get(key);
      // the upload failed because the user has removed the evidence, not because of the connection
      if (!tried) return 'taken';
      if (tried.attempts > item.attempts && isServerUnableToStore(failure))
        this.schedule.recordUnacceptedFile(item);
      const refusal = this.belongsToCurrentUser(item) ? toUploadRefusal(failure) : null;
      if (!refusal) return isTimeoutError(failure) ? 'late' : 'unheard';
      await this.storeEvidenceRefusal(item, refusal);
      return 'refused';
    } finally {
      this.upload = null;
      EvidenceStore.setUploadingEvidence(undefined);
      evidenceChanged();
    }
  }

  private async sendRemoval(removal: EvidenceRemoval): Promise<Outcome> {
    const { key, evidence, refused } = removal;
    const now = this.deps.now();
    try {
      const isSettled = await removeEvidenceFromServer(
        createEvidenceRequests(this.deps, evidence),
        removal,
        now,
      );
      this.lastRemovalChecks.set(key, now);
      if (!isSettled) return 'taken';
      await EvidenceStore.remove(key);
      evidenceChanged();
      return 'taken';
    } catch (failure) {
      const refusal = this.belongsToCurrentUser(evidence) ? getLastingRefusal(failure) : null;
      if (!refusal) return isTimeoutError(failure) ? 'late' : 'unheard';
      const { status, code, sentence } = refusal;
      await EvidenceStore.update(key, {
        refused: { ...addRefusal(refused, now, status), code, sentence },
      });
      evidenceChanged();
      return 'refused';
    }
  }

  private async storeEvidenceRefusal(
    item: EvidenceQueueItem,
    { status, code, sentence }: Refusal,
  ): Promise<void> {
    // if the execution has ended, all its evidence counts as refused, as each attempt would download the whole form
    const isMeant = ({ key, execution }: EvidenceQueueItem) =>
      key === item.key || (execution === item.execution && isExecutionEndedCode(code));
    // only evidence of this user, as the execution may now belong to another worker on this phone
    const own = (await EvidenceStore.list()).filter(this.belongsToCurrentUser);
    for (const { key, refused } of own.filter(isMeant)) {
      const count = addRefusal(refused, this.deps.now(), status);
      await EvidenceStore.update(key, { refused: { ...count, code, sentence } });
    }
  }
}

/**
 * Whether the server is overloaded or broken, or a gateway responded instead. Refusals of a single file are stored with
 * that file.
 */
function isServerUnableToStore(failure: unknown): boolean {
  if (!isHttpClientError(failure)) return false;
  const { response, status = 0 } = failure;
  return response ? status === 429 || status >= 500 : status > 0;
}

/** Returns refusals by the server, and `CodedError`s thrown before the upload, for example for an ended execution. */
const toUploadRefusal = (failure: unknown) =>
  getLastingRefusal(failure) ?? (failure instanceof CodedError ? toRefusal(failure) : null);
