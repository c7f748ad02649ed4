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
import { createdEvidence } from './createdEvidence';
import { evidenceChanges } from './evidenceChanges';
import { evidenceContext } from './evidenceContext';
import { letGoWithPage } from './evidenceDatabase';
import { EVIDENCE_EVENT, evidenceChanged, listenToOtherTabs } from './evidenceEvents';
import { evidenceFinish } from './evidenceFinish';
import { sameEvidenceContext } from './evidenceRecords';
import { EvidencePump } from './sending/evidencePump';
import type { EvidenceDeps } from './sending/evidenceRequests';
import { settledMediaOf } from './settledMedia';
import { waitingEvidenceOf } from './waitingEvidence';

export function createEvidenceQueue(deps: EvidenceDeps) {
  const pump = new EvidencePump(deps);
  const waiting = waitingEvidenceOf(deps, pump);
  const changes = evidenceChanges(deps, waiting, pump);
  const finish = evidenceFinish(deps, changes, pump);
  return {
    ...changes,
    ...finish,
    waiting,
    settledMedia: settledMediaOf(waiting),
    ofCreated: createdEvidence(deps, waiting, finish.finalizeWithEvidence, pump),
    /** Uploads what is due. Resolves when nothing more can be sent now, which may take long. */
    wakeEvidenceQueue: pump.wake,
    /** Also retries failed uploads that are in backoff. */
    hurryEvidenceQueue: pump.hurry,
    /** Call whenever the connection, the session or the queue may have changed. */
    cutOffHopeless: pump.cutOffHopeless,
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
  executionRemovals,
  enqueueEvidence,
  retryEvidence,
  removeEvidence,
  removeSentSignature,
  removeUnqueued,
  waitEvidence,
  finalizeWithEvidence,
  settledMedia,
  hurryEvidenceQueue,
} = queue;

export const evidenceOfCreated = queue.ofCreated;

export const waitingEvidence = queue.waiting;

const holdPage = (event: Event) => event.preventDefault();

/**
 * Warns before a browser tab is closed: the user may never return to it, and the execution be finished without these
 * files.
 */
async function holdPageWhileUnsent(): Promise<void> {
  const unsent = await waitingEvidence.unsent().catch(() => []);
  window[unsent.length > 0 ? 'addEventListener' : 'removeEventListener']('beforeunload', holdPage);
}

let isStarted = false;

/** Call when the app has started; further calls do nothing. */
export function startEvidenceQueue(): void {
  if (isStarted) return;
  isStarted = true;
  letGoWithPage();
  listenToOtherTabs();
  const wake = () => void queue.wakeEvidenceQueue();
  const onChange = () => {
    evidenceChanged();
    void hurryEvidenceQueue();
  };
  let owner = evidenceContext();
  const onSessionChange = () => {
    const previous = owner;
    owner = evidenceContext();
    if (!previous || !sameEvidenceContext(previous, owner)) return onChange();
    // keeps the backoff, as each renewal of the session would otherwise retry all refused files
    evidenceChanged();
    wake();
  };
  window.addEventListener(EVIDENCE_EVENT, queue.cutOffHopeless);
  if (!isInAndroidApp()) {
    window.addEventListener(EVIDENCE_EVENT, holdPageWhileUnsent);
    void holdPageWhileUnsent();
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
