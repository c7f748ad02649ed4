/** Photos and files go to the server through the browser's storage; a signature goes there at once, if it can. */
import { normaliseError } from '../../../../client/errors';
import { isLocalAnswerId } from '../../../../form/filling/localAnswerIds';
import type { FormQuestion } from '../../../../form/records/formRecords';
import type { EvidenceQueueItem } from '../../../../offline/evidence/evidenceRecords';
import type { MediaContext } from '../../media/MediaKeeping';
import { ExecutionOperationError } from '../../saving/operationErrors';
import { isTypedUnsaved } from '../../state/unsavedDrafts';
import { queuePickedFile, queueSignature } from '../queuedFiles';
import type { PickedFile } from '../saveStrategy';

export async function keepFileForServer(
  context: MediaContext,
  question: FormQuestion,
  file: PickedFile,
): Promise<true> {
  const { gate } = context;
  const awaitsStart = gate.mustAskOnline;
  // first it is made sure of: the app may be killed, also while it waits for a position
  const key = await queuePickedFile(context, question, file, { awaitsStart }).catch(async (failure) => {
    // without room on this device only the server can take it, and with it the work begins
    if (!awaitsStart || !(await gate.allowsOnlineWork())) throw failure;
    return queuePickedFile(context, question, file);
  });
  if (awaitsStart) await sendQueued(context, { key, awaitsStart });
  return true;
}

/** Also begins the work, where it may. */
export async function sendQueued(
  { gate, deps, store }: MediaContext,
  { key, awaitsStart }: Pick<EvidenceQueueItem, 'key' | 'awaitsStart'>,
): Promise<void> {
  if (awaitsStart) {
    if (!(await gate.allowsOnlineWork())) return;
    store.dispatch({ type: 'workStored' });
  }
  await deps.evidence.retryEvidence(key);
}

export async function keepSignatureOnServer(
  context: MediaContext,
  question: FormQuestion,
  image: File,
): Promise<boolean> {
  const { store, deps, gate } = context;
  if (deps.isOffline()) return queueSignature(context, question, image);
  if (!(await gate.allowsOnlineWork())) return false;
  try {
    return await uploadSignature(context, question, image);
  } catch (failure) {
    const api = failure instanceof ExecutionOperationError ? failure.api : normaliseError(failure);
    if (!api.isNetworkError) throw failure;
    // the queue sees to an answer for it to belong to: without a remark, nobody need be kept here for that
    if (!isTypedUnsaved(store.read(), question.id)) {
      store.dispatch({ type: 'saveStarted', key: question.id });
      store.dispatch({ type: 'saveHeldBack', key: question.id });
    }
    // the server may have it, as only its response was lost
    return queueSignature(context, question, image, { isSent: true });
  }
}

async function uploadSignature(context: MediaContext, question: FormQuestion, image: File): Promise<boolean> {
  const { store, deps, saving, signatureUploads } = context;
  const isWaiting = store
    .read()
    .queued.some((item) => item.question === question.id && item.type === 'ASSINATURA');
  // a browser without storage keeps none
  const removals = await deps.evidence.executionRemovals(deps.executionId).catch(() => []);
  const isBeingRemoved = removals.some(({ evidence }) => evidence.question === question.id);
  // an earlier one would arrive after this one and take its place
  if (isWaiting || isBeingRemoved) return queueSignature(context, question, image);
  const answer = await saving.save(question.id);
  if (!answer) return false;
  // it is on its way itself, and the server has nothing yet to which the signature could belong
  if (isLocalAnswerId(answer.id)) return queueSignature(context, question, image);
  signatureUploads.set(question.id, answer.id);
  await deps.evidence
    .withDirectUploadLock(() => deps.server.uploadSignature(deps.executionId, answer.id, image))
    .finally(() => signatureUploads.delete(question.id));
  await deps.cache.refreshServerMedia();
  return true;
}
