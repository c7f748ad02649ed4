/** Puts what was picked or drawn into the queue that carries it to the server, whenever that can be reached. */
import type { DraftFile } from '../../../form/filling/answerDraft';
import { buildAnswerPayload } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/formRecords';
import type { MediaType } from '../../../form/uploadRecords';
import { evidenceSnapshot } from '../../../offline/evidence/evidenceRecords';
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

export async function queueFile(
  store: RunnerStore,
  { evidence, executionId }: RunnerWorld,
  question: FormQuestion,
  { id, type, name, file }: QueuedFile,
) {
  const context = evidence.evidenceContext();
  if (!context) throw new Error('Sessão indisponível.');
  const state = store.read();
  const item = await evidence.enqueueEvidence(
    {
      ...context,
      execution: executionId,
      ...(roadOf(state.execution) === 'created' && { awaitsExecution: true }),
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
  store: RunnerStore,
  world: RunnerWorld,
  question: FormQuestion,
  { id, kind: type, file }: DraftFile & { file: File },
): Promise<void> {
  const name = type === 'FOTO' ? photoFileName(file.name, file.type) : file.name;
  const item = await queueFile(store, world, question, { id, type, name, file });
  store.tell({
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
