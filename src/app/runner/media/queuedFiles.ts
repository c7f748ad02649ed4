/** Puts what was picked or drawn into the queue that carries it to the server, whenever that can be reached. */
import type { DraftFile } from '../../../form/filling/answerDraft';
import { buildAnswerPayload, emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { MediaType } from '../../../form/records/uploadRecords';
import { evidenceSnapshot, namesOf } from '../../../offline/evidence/evidenceRecords';
import { roadOf } from '../opened/openedExecution';
import { outboxFor } from '../roads/throughOutbox';
import type { AnswerSaving, SavingContext } from '../saving/answerSaving';
import { draftOf } from '../state/unsavedDrafts';
import { photoFileName } from './draftFiles';

interface QueuedFile {
  id: string;
  type: MediaType;
  name: string;
  file: File;
  awaitsStart?: boolean;
  /** The screen itself has sent it before, and nobody has answered. */
  isSent?: boolean;
}

interface QueueContext extends SavingContext {
  saving: AnswerSaving;
}

export async function queueFile(
  context: QueueContext,
  question: FormQuestion,
  { id, type, name, file, awaitsStart, isSent }: QueuedFile,
) {
  const { store, world, saving } = context;
  const { evidence, executionId } = world;
  const owner = evidence.evidenceContext();
  if (!owner) throw new Error('Sessão indisponível.');
  const isCreated = roadOf(store.read().execution) === 'created';
  // or it would go to the server as one that nobody has begun, and the photo with it, away from this screen
  if (isCreated && !store.read().answers[question.id]) await saving.save(question.id).catch(() => {});
  const state = store.read();
  // an answer from the phone's own queue would take one that the file brings for somebody else's, and be refused
  const draft = outboxFor(context) ? emptyAnswerDraft() : draftOf(state, question);
  const answerId = state.answers[question.id]?.id;
  const item = await evidence.enqueueEvidence(
    {
      ...owner,
      execution: executionId,
      executionNames: namesOf(state.execution),
      ...(isCreated && { awaitsExecution: true }),
      ...(awaitsStart && { awaitsStart }),
      ...(isSent && answerId && { attempts: 1, resposta_id: answerId }),
      question: question.id,
      snapshot: evidenceSnapshot(state.execution, question),
      client_upload_id: id,
      type,
      name,
      mime: file.type,
      size: file.size,
      answer: buildAnswerPayload(question, draft),
    },
    file,
  );
  if (!awaitsStart) store.tell({ type: 'workStored' });
  return item;
}

/** Answers its key in the queue. */
export async function queueDraftFile(
  context: QueueContext,
  question: FormQuestion,
  { id, kind: type, file }: DraftFile & { file: File },
  awaitsStart: boolean,
): Promise<string> {
  const name = type === 'FOTO' ? photoFileName(file.name, file.type) : file.name;
  const item = await queueFile(context, question, { id, type, name, file, awaitsStart });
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
  return item.key;
}
