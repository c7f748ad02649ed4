/** Updates an open execution when its data changes elsewhere on this phone or on the server. */
import type { ConfirmedEvidence } from '../../../offline/evidence/evidenceEvents';
import { EVIDENCE_CONFIRMED_EVENT } from '../../../offline/evidence/evidenceEvents';
import { sameEvidenceContext } from '../../../offline/evidence/evidenceRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import { OFFLINE_LOCAL_PROGRESS_EVENT } from '../../../offline/routine/localProgress';
import { watchRunnerOfflineReadiness } from '../../../offline/runnerReadiness/readinessWatcher';
import { VAULT_UNLOCKED_EVENT } from '../../../offline/vault/authorizedVault';
import { isAnswerAlreadyOnServer } from '../state/operationsOverlay';
import type { Runner } from './openExecutionRunner';

/** Returns the function that unsubscribes. */
export function subscribeToPhoneEvents(runner: Runner): () => void {
  const unsubscribers = [
    subscribeToOutbox(runner),
    subscribeToPhoneMedia(runner),
    subscribeToUploadedEvidence(runner),
  ];
  return () => {
    for (const end of unsubscribers) end();
  };
}

/**
 * Updates the form when answers in the outbox change, and when the execution can or can no longer be filled offline.
 */
function subscribeToOutbox({ store, deps, strategy }: Runner): () => void {
  const { identity, executionId, outbox } = deps;
  if (!identity) return () => {};
  const screen = new AbortController();
  const { signal } = screen;

  let isRead = false;
  async function read(owner: NonNullable<typeof identity>) {
    if (isRead) return;
    const { savedDrafts } = store.getState();
    // a closed vault can't be read, so `VAULT_UNLOCKED_EVENT` triggers another read
    const operations = await outbox.getOperationsForExecution(owner, executionId).catch(() => null);
    if (!operations || signal.aborted) return;
    // reads again, as the result may lack an answer that was saved meanwhile
    if (store.getState().savedDrafts !== savedDrafts) return read(owner);
    isRead = true;
    const alreadyOnServer = operations.filter((operation) =>
      isAnswerAlreadyOnServer(store.getState(), operation),
    );
    store.dispatch({
      type: 'operationsRead',
      operations: operations.filter((each) => !alreadyOnServer.includes(each)),
    });
    for (const { question_id } of alreadyOnServer) {
      // if the removal fails, it is repeated when the form is opened again
      const dropped = outbox.dropReplacedAnswers(owner, executionId, question_id);
      dropped.then(deps.announceLocalProgress).catch(() => {});
    }
  }
  if (strategy().needsServer) {
    void read(identity);
    window.addEventListener(VAULT_UNLOCKED_EVENT, () => read(identity), { signal });
  }

  const stopWatch = watchRunnerOfflineReadiness<OfflineAnswerOperation>({
    target: window,
    identity,
    read: () => outbox.readRunnerPresentation(identity, executionId),
    operations: (operations) => store.dispatch({ type: 'operationsSettled', operations }),
    availability: (availability) => store.dispatch({ type: 'availabilityChanged', availability }),
  });
  return () => {
    screen.abort();
    stopWatch();
  };
}

/** Updates the photos that the phone has stored, and the camera photos that it hasn't stored yet. */
function subscribeToPhoneMedia({ phoneMedia }: Runner): () => void {
  const screen = new AbortController();
  const { signal } = screen;
  const recover = () => {
    if (!document.hidden) void phoneMedia.refreshMedia({ recover: true });
  };
  recover();
  window.addEventListener(OFFLINE_LOCAL_PROGRESS_EVENT, () => phoneMedia.refreshMedia(), { signal });
  window.addEventListener(VAULT_UNLOCKED_EVENT, recover, { signal });
  const onReturn = () => phoneMedia.mayHavePendingCameraPhotos && recover();
  document.addEventListener('visibilitychange', onReturn, { signal });
  return () => screen.abort();
}

/** Shows photos and files as saved once the server has confirmed them. */
function subscribeToUploadedEvidence({ store, deps }: Runner): () => void {
  const onConfirmed = (event: Event) => {
    const { item, media, preview } = (event as CustomEvent<ConfirmedEvidence>).detail;
    const isOurs =
      item.execution === deps.executionId && sameEvidenceContext(item, deps.evidence.evidenceContext());
    if (!isOurs || !media.resposta_id) return;
    deps.cache.confirmed(media, preview);
    const { question: questionId, client_upload_id: uploadId } = item;
    store.dispatch({ type: 'evidenceConfirmed', questionId, answerId: media.resposta_id, uploadId });
  };
  window.addEventListener(EVIDENCE_CONFIRMED_EVENT, onConfirmed);
  return () => window.removeEventListener(EVIDENCE_CONFIRMED_EVENT, onConfirmed);
}
