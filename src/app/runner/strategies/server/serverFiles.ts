/** Uploads photos and files through the queue in the browser's storage, and signatures directly if possible. */
import { normaliseError } from '../../../../client/errors';
import { isLocalAnswerId } from '../../../../form/filling/localAnswerIds';
import type { FormQuestion } from '../../../../form/records/formRecords';
import type { EvidenceQueueItem } from '../../../../offline/evidence/evidenceRecords';
import type { MediaContext } from '../../media/MediaSaving';
import { ExecutionOperationError } from '../../saving/operationErrors';
import { hasUnsavedInput } from '../../state/unsavedDrafts';
import { queuePickedFile, queueSignature } from '../queuedFiles';
import type { PickedFile } from '../saveStrategy';

export async function queueFileForServer(
  context: MediaContext,
  question: FormQuestion,
  file: PickedFile,
): Promise<true> {
  const { gate } = context;
  const awaitsStart = gate.needsLocationCheck;
  // stored before the start location is determined, as the app may be killed meanwhile
  const key = await queuePickedFile(context, question, file, { awaitsStart }).catch(async (failure) => {
    // if the device has no room for the file, it is uploaded at once, which starts the execution
    if (!awaitsStart || !(await gate.canSaveAnswersOnServer())) throw failure;
    return queuePickedFile(context, question, file);
  });
  if (awaitsStart) await sendQueuedFile(context, { key, awaitsStart });
  return true;
}

/** Uploads a queued file. If it waited for the start location, this also starts the execution. */
export async function sendQueuedFile(
  { gate, deps, store }: MediaContext,
  { key, awaitsStart }: Pick<EvidenceQueueItem, 'key' | 'awaitsStart'>,
): Promise<void> {
  if (awaitsStart) {
    if (!(await gate.canSaveAnswersOnServer())) return;
    store.dispatch({ type: 'workStored' });
  }
  await deps.evidence.retryEvidence(key);
}

export async function saveSignatureOnServer(
  context: MediaContext,
  question: FormQuestion,
  image: File,
): Promise<boolean> {
  const { store, deps, gate } = context;
  if (deps.isOffline()) return queueSignature(context, question, image);
  if (!(await gate.canSaveAnswersOnServer())) return false;
  try {
    return await uploadSignature(context, question, image);
  } catch (failure) {
    const api = failure instanceof ExecutionOperationError ? failure.api : normaliseError(failure);
    if (!api.isNetworkError) throw failure;
    // clears the error of the answer unless it has unsaved text, as the upload queue creates the answer for the
    // signature
    if (!hasUnsavedInput(store.getState(), question.id)) {
      store.dispatch({ type: 'saveStarted', key: question.id });
      store.dispatch({ type: 'saveHeldBack', key: question.id });
    }
    // the server may have the signature, as perhaps only the response was lost
    return queueSignature(context, question, image, { isSent: true });
  }
}

async function uploadSignature(context: MediaContext, question: FormQuestion, image: File): Promise<boolean> {
  const { store, deps, saving, signatureUploads } = context;
  const isWaiting = store
    .getState()
    .queued.some((item) => item.question === question.id && item.type === 'ASSINATURA');
  // a browser without storage has no pending removals
  const removals = await deps.evidence.executionRemovals(deps.executionId).catch(() => []);
  const isBeingRemoved = removals.some(({ evidence }) => evidence.question === question.id);
  // queued, as an unfinished earlier upload or removal would arrive later, and replace this signature
  if (isWaiting || isBeingRemoved) return queueSignature(context, question, image);
  const answer = await saving.saveAnswer(question.id);
  if (!answer) return false;
  // the answer is still in the outbox, so the server has none to which the signature could belong
  if (isLocalAnswerId(answer.id)) return queueSignature(context, question, image);
  signatureUploads.set(question.id, answer.id);
  await deps.evidence
    .withDirectUploadLock(() => deps.server.uploadSignature(deps.executionId, answer.id, image))
    .finally(() => signatureUploads.delete(question.id));
  await deps.cache.refreshServerMedia();
  return true;
}
