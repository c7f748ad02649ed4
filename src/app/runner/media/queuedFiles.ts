/** Puts what was picked or drawn into the queue that carries it to the server, whenever that can be reached. */
import type { DraftFile } from '../../../form/filling/answerDraft';
import { buildAnswerPayload } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/formRecords';
import type { MediaType } from '../../../form/uploadRecords';
import { evidenceSnapshot } from '../../../offline/evidence/evidenceRecords';
import type { AnswerSaving } from '../saving/answerSaving';
import { roadOf } from '../session/openedExecution';
import type { RunnerStore } from '../session/RunnerStore';
import type { RunnerWorld } from '../session/runnerWorld';
import { draftOf } from '../session/unsavedDrafts';
import { photoFileName } from './draftFiles';

interface QueuedFile {
  id: string;
  type: MediaType;
  name: string;
  file: File;
}

interface QueueContext {
  store: RunnerStore;
  world: RunnerWorld;
  saving: AnswerSaving;
}

export async function queueFile(
  { store, world, saving }: QueueContext,
  question: FormQuestion,
  { id, type, name, file }: QueuedFile,
) {
  const { evidence, executionId } = world;
  const context = evidence.evidenceContext();
  if (!context) throw new Error('Sessão indisponível.');
  const isCreated = roadOf(store.read().execution) === 'created';
  // or it would go to the server as one that nobody has begun, and the photo with it, away from this screen
  if (isCreated && !store.read().answers[question.id]) await saving.save(question.id).catch(() => {});
  const state = store.read();
  const item = await evidence.enqueueEvidence(
    {
      ...context,
      execution: executionId,
      ...(isCreated && { awaitsExecution: true }),
      question: question.id,
      snapshot: evidenceSnapshot(state.execution, question),
      client_upload_id: id,
      type,
      name,
      mime: file.type,
      size: file.size,
      answer: buildAnswerPayload(question, draftOf(state, question)),
    },
    file,
  );
  store.tell({ type: 'workStored' });
  return item;
}

export async function queueDraftFile(
  context: QueueContext,
  question: FormQuestion,
  { id, kind: type, file }: DraftFile & { file: File },
): Promise<void> {
  const name = type === 'FOTO' ? photoFileName(file.name, file.type) : file.name;
  const item = await queueFile(context, question, { id, type, name, file });
  context.store.tell({
    type: 'fileChanged',
    questionId: question.id,
    fileId: id,
    changes: {
      localKey: item.key,
      file: { name: item.name, size: item.size, type: item.mime },
      status: 'pending',
    },
  });
}
