/**
 * Upload queue for photos, files and signatures. Screens add them and go on; one tab uploads them in the background. An
 * execution is finished only after the server has confirmed all of its evidence.
 *
 * Removed evidence disappears from screens at once. If the server may have it, a removal waits in the same queue
 * (`removalRecords.ts`), and new evidence for the same question waits for that.
 *
 * Screens that show the server's files beside this queue read them through `readMediaNotInQueue`, so that no file
 * appears twice, or after its removal.
 *
 * An execution that was created on this phone has no server id at first. Its evidence waits under the local id, marked
 * with `awaitsExecution`. After the server has created the execution, the upload calls
 * `createdExecutionEvidence.moveToServerExecution(localId, executionId)`. When `listWaitingExecutions` no longer
 * contains the execution, it is finished inside `withEvidenceLocked`.
 */
import { isInAndroidApp } from '../../boot/selectedServer';
import { ApiClient } from '../../client/apiClient';
import { SESSION_EVENT, SessionStore } from '../../client/session/sessionStore';
import { createEvidenceActionsForOfflineExecutions } from './createdExecutionEvidence';
import { createEvidenceQueueActions } from './evidenceActions';
import { evidenceContext } from './evidenceContext';
import { abortTransactionsOnPageHide } from './evidenceDatabase';
import { EVIDENCE_EVENT, evidenceChanged, listenToEvidenceChangesInOtherTabs } from './evidenceEvents';
import { sameEvidenceContext } from './evidenceRecords';
import { createExecutionFinishActions } from './executionFinishActions';
import { createServerMediaReader } from './mediaReader';
import type { EvidenceDeps } from './sending/evidenceRequests';
import { EvidenceUploader } from './sending/evidenceUploader';
import { createUnsentEvidenceActions } from './waitingEvidence';

export function createEvidenceQueue(deps: EvidenceDeps) {
  const uploader = new EvidenceUploader(deps);
  const waiting = createUnsentEvidenceActions(deps, uploader);
  const changes = createEvidenceQueueActions(deps, waiting, uploader);
  const finish = createExecutionFinishActions(deps, changes, uploader);
  return {
    ...changes,
    ...finish,
    waiting,
    readMediaNotInQueue: createServerMediaReader(waiting),
    createdExecutionEvidence: createEvidenceActionsForOfflineExecutions(
      deps,
      waiting,
      finish.finalizeWithEvidence,
      uploader,
    ),
    /** Uploads what is due. Resolves when nothing more can be sent now, which may take long. */
    wakeEvidenceQueue: uploader.sendWaitingEvidence,
    /** Uploads evidence now, even after failed uploads. Evidence that the server refused keeps its backoff. */
    sendEvidenceNow: uploader.sendWaitingEvidenceNow,
    /** Call whenever the connection, the session or the queue may have changed. */
    abortObsoleteUpload: uploader.abortObsoleteUpload,
  };
}

const queue = createEvidenceQueue({
  http: ApiClient,
  context: evidenceContext,
  isOnline: () => navigator.onLine,
  now: Date.now,
});

export const {
  executionEvidence,
  listExecutionRemovals,
  enqueueEvidence,
  retryEvidence,
  removeEvidence,
  removeSentSignature,
  removeUnqueuedEvidence,
  waitEvidence,
  finalizeWithEvidence,
  readMediaNotInQueue,
  sendEvidenceNow,
} = queue;

export const createdExecutionEvidence = queue.createdExecutionEvidence;

export const waitingEvidence = queue.waiting;

const preventPageUnload = (event: Event) => event.preventDefault();

/** Warns before a browser tab with unsent files is closed, as the user may never return to it. */
async function warnBeforeClosingWithUnsentEvidence(): Promise<void> {
  const unsent = await waitingEvidence.unsent().catch(() => []);
  window[unsent.length > 0 ? 'addEventListener' : 'removeEventListener']('beforeunload', preventPageUnload);
}

let isStarted = false;

/** Call when the app has started; further calls do nothing. */
export function startEvidenceQueue(): void {
  if (isStarted) return;
  isStarted = true;
  abortTransactionsOnPageHide();
  listenToEvidenceChangesInOtherTabs();
  const wake = () => void queue.wakeEvidenceQueue();
  const onChange = () => {
    evidenceChanged();
    void sendEvidenceNow();
  };
  let owner = evidenceContext();
  const onSessionChange = () => {
    const previous = owner;
    owner = evidenceContext();
    if (!previous || !sameEvidenceContext(previous, owner)) return onChange();
    // keeps the backoff, as each renewal of the session would otherwise retry all failed uploads
    evidenceChanged();
    wake();
  };
  window.addEventListener(EVIDENCE_EVENT, queue.abortObsoleteUpload);
  if (!isInAndroidApp()) {
    window.addEventListener(EVIDENCE_EVENT, warnBeforeClosingWithUnsentEvidence);
    void warnBeforeClosingWithUnsentEvidence();
  }
  for (const event of ['online', 'offline', 'pageshow']) window.addEventListener(event, onChange);
  window.addEventListener(SESSION_EVENT, onSessionChange);
  window.addEventListener('storage', ({ key }) => {
    if (SessionStore.handlesStorageKey(key)) onSessionChange();
  });
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) wake();
  });
  wake();
}
