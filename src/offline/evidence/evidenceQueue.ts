/**
 * Photos, files and signatures on their way to the server. Screens store them here and go on; one tab sends them in
 * the background, and a finish waits until the server has confirmed all of its execution.
 *
 * What people remove is gone for them at once. If the server may have it by then, the removal waits in the same queue
 * (`removalRecords.ts`), and what was taken anew for the same question waits behind it.
 *
 * Screens that list the server's files beside this queue read them through `settledMedia`, so that none stands there
 * twice, or after its removal.
 *
 * An execution that was created on this phone has no id on the server at first. Its evidence is queued with
 * `awaitsExecution` under the phone's own id, and rests. Whoever sends the execution calls
 * `evidenceOfCreated.handOver(localId, executionId)` once the server has given it an id, and finishes it there inside
 * `closing`, when `waitingExecutions` names it no longer.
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
    /** Ends when nothing more can be sent now, which may take long. */
    wakeEvidenceQueue: pump.wake,
    /** As above, also what rests after a failure. */
    hurryEvidenceQueue: pump.hurry,
    /** To be told whenever the connection, the session or the queue may have changed. */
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

/** Whoever closes a browser's tab may never come back to it, and their visit be finished elsewhere without these. */
async function holdPageWhileUnsent(): Promise<void> {
  const unsent = await waitingEvidence.unsent().catch(() => []);
  window[unsent.length > 0 ? 'addEventListener' : 'removeEventListener']('beforeunload', holdPage);
}

let isStarted = false;

/** To be called once the program runs; further calls do nothing. */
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
    // what rests goes on resting: each renewal would send it anew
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
