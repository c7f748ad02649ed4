/**
 * Queues photos, files and signatures for the save strategies that upload them one by one. Until the server can be
 * reached, they wait in the browser's storage, which needs no screen lock.
 */
import { errorText } from '../../../client/errors';
import { buildAnswerPayload, emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { MediaType } from '../../../form/records/uploadRecords';
import {
  type EvidenceQueueItem,
  pickExecutionNames,
  questionVersionKey,
} from '../../../offline/evidence/evidenceRecords';
import { discardSessionCameraCaptureIfOwned } from '../../../offline/vault/nativeMediaBridge';
import { randomUuid } from '../../../text/data/identifiers';
import { photoFileName } from '../media/draftFiles';
import type { MediaContext } from '../media/MediaSaving';
import type { RunnerDeps } from '../opened/runnerDeps';
import { listUnsavedFiles } from '../state/unsavedDrafts';
import type { PickedFile, SaveStrategy } from './saveStrategy';

interface QueuedFile {
  id: string;
  type: MediaType;
  name: string;
  file: File;
}

interface UploadOptions {
  /** The server doesn't know the execution yet. */
  awaitsExecution?: true;
  /** The start location has still to be determined. */
  awaitsStart?: boolean;
  /** The screen has tried to upload the file, and got no response. */
  isSent?: boolean;
}

async function queueFile(
  context: MediaContext,
  question: FormQuestion,
  { id, type, name, file }: QueuedFile,
  { isSent, awaitsStart, awaitsExecution }: UploadOptions,
): Promise<EvidenceQueueItem> {
  const { store, deps } = context;
  const { evidence, executionId } = deps;
  const owner = evidence.evidenceContext();
  if (!owner) throw new Error('Sessão indisponível.');
  const state = store.getState();
  const answerId = state.answers[question.id]?.id;
  const item = await evidence.enqueueEvidence(
    {
      ...owner,
      execution: executionId,
      executionNames: pickExecutionNames(state.execution),
      ...(awaitsExecution && { awaitsExecution }),
      ...(awaitsStart && { awaitsStart }),
      ...(isSent && answerId && { attempts: 1, resposta_id: answerId }),
      question: question.id,
      snapshot: questionVersionKey(state.execution, question),
      client_upload_id: id,
      type,
      name,
      mime: file.type,
      size: file.size,
      // empty, as the typed answer is saved separately: sent with the file, it could overwrite a newer one
      answer: buildAnswerPayload(question, emptyAnswerDraft()),
    },
    file,
  );
  if (!awaitsStart) store.dispatch({ type: 'workStored' });
  return item;
}

/** Returns the file's key in the upload queue. */
export async function queuePickedFile(
  context: MediaContext,
  question: FormQuestion,
  { id, kind: type, file }: PickedFile,
  options: UploadOptions = {},
): Promise<string> {
  const name = type === 'FOTO' ? photoFileName(file.name, file.type) : file.name;
  const item = await queueFile(context, question, { id, type, name, file }, options);
  context.store.dispatch({
    type: 'fileChanged',
    questionId: question.id,
    fileId: id,
    changes: {
      localKey: item.key,
      file: { name: item.name, size: item.size, type: item.mime },
      status: 'pending',
    },
  });
  await discardSessionCameraCaptureIfOwned(file.name);
  return item.key;
}

export async function queueSignature(
  context: MediaContext,
  question: FormQuestion,
  file: File,
  options: UploadOptions = {},
): Promise<true> {
  const signature = { id: randomUuid(), type: 'ASSINATURA', name: 'assinatura.png', file } as const;
  await queueFile(context, question, signature, options);
  // updates the screen at once, as the next stroke, a clear or the finish may follow before the queue's event
  const { store, deps } = context;
  store.dispatch({ type: 'queueRead', items: await deps.evidence.executionEvidence(deps.executionId) });
  return true;
}

/** Members that the `created` and `server` strategies share. */
export const uploadQueueMethods = {
  savesFilesInVault: false,

  fileFailureText: (failure) =>
    `Não foi possível guardar a evidência no dispositivo. O arquivo continua pendente nesta tela. ${errorText(failure)}`,

  discardFile: (_, { file }) => discardSessionCameraCaptureIfOwned(file.name),

  async removeMedia({ store, deps }, _, { id, client_upload_id: uploadId }) {
    // a queued file is removed from the queue, too, as it would otherwise be uploaded again
    const queued = store.getState().queued.find(({ client_upload_id }) => client_upload_id === uploadId);
    if (!queued && deps.isOffline()) {
      return 'Esta mídia já foi sincronizada com o servidor e só pode ser removida com conexão ativa.';
    }
    await (queued ? deps.evidence.removeEvidence(queued) : removeMediaFromServer(deps, id));
    return null;
  },

  areAllFilesSaved: async ({ store }, wish) => listUnsavedFiles(store.getState(), wish).length === 0,
} satisfies Partial<SaveStrategy>;

/** Succeeds if the file is gone, even after a failed request, as only the response may have been lost. */
async function removeMediaFromServer({ server, cache }: RunnerDeps, id: string): Promise<void> {
  const [outcome] = await Promise.allSettled([server.removeMedia(id)]);
  await cache.refreshServerMedia();
  const isGone = !cache.serverMedia().some((media) => media.id === id);
  if (outcome.status === 'rejected' && !isGone) throw outcome.reason;
  cache.executionChanged();
}
