/**
 * Uploads one piece of evidence. As any response may get lost, each step first checks whether the server already has
 * its result. The phone's copy is deleted only after the server has confirmed the evidence.
 */
import { apiPath } from '../../../client/apiPath';
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import {
  executionAnswer,
  executionStructure,
  type MediaItem,
  mediaItem,
} from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import { CodedError } from '../../../text/data/codedErrors';
import { id, list, record } from '../../../text/data/schema';
import { EXECUTION_CLOSED } from '../../outbox/answerSending';
import { getLastingRefusal } from '../../refusals';
import { type ConfirmedEvidence, EVIDENCE_CONFIRMED_EVENT, evidenceChanged } from '../evidenceEvents';
import { withAnswerLock } from '../evidenceLocks';
import { ensurePreviewStored } from '../evidencePreview';
import { type EvidenceQueueItem, pickExecutionNames, questionVersionKey } from '../evidenceRecords';
import { EvidenceStore } from '../evidenceStore';
import { removalKey } from '../removalRecords';
import type { EvidenceRequests } from './evidenceRequests';

/** The question was changed or deleted since the evidence was taken. */
export const QUESTION_GONE = 'EVIDENCE_QUESTION_GONE';

/** `file` is given if this device has no room to store it. */
export async function uploadEvidence(
  server: EvidenceRequests,
  item: EvidenceQueueItem,
  file?: Blob,
): Promise<void> {
  // the user may remove the evidence at any moment, even in another tab
  const isWanted = async () => file !== undefined || (await EvidenceStore.get(item.key)) !== undefined;
  const confirm = async (media: MediaItem, resposta_id = item.resposta_id) => {
    if (await isWanted()) await finishEvidenceUpload({ ...item, resposta_id }, media);
  };
  const held = await findFileOnServer(server, item);
  if (held) return confirm(held);

  const question = await findEvidenceQuestion(server, item);
  const resposta_id = await withAnswerLock(item.execution, item.question, () =>
    findOrCreateAnswer(server, item, question),
  );
  const blob = file ?? (await EvidenceStore.original(item.key));
  if (!blob) {
    throw new CodedError(
      'EVIDENCE_FILE_MISSING',
      'Arquivo local indisponível. Não foi confirmado no servidor.',
    );
  }
  await ensurePreviewStored(item);
  const attempts = item.attempts + 1;
  await EvidenceStore.update(item.key, { resposta_id, attempts, isKnownMissing: undefined });
  if (!(await isWanted())) return;
  const form = new FormData();
  form.append('arquivo', blob, item.name);
  form.append('execucao_id', item.execution);
  form.append('resposta_id', resposta_id);
  form.append('tipo', item.type);
  form.append('client_upload_id', item.client_upload_id);
  await confirm(await sendFile(server, item, form), resposta_id);
}

async function sendFile(server: EvidenceRequests, { key }: EvidenceQueueItem, form: FormData) {
  try {
    return await server.post('/midias/upload', form, mediaItem);
  } catch (failure) {
    const refusal = getLastingRefusal(failure);
    // with a status of 500 or more, the server may have stored the file before it failed
    if (refusal && refusal.status < 500) {
      await EvidenceStore.update(key, { isKnownMissing: true });
      // if the user has removed the file meanwhile, nothing has to be removed from the server
      await EvidenceStore.remove(removalKey(key));
    }
    throw failure;
  }
}

/** Finds the file if an earlier upload has reached the server, but its response was lost. */
async function findFileOnServer(
  server: EvidenceRequests,
  item: EvidenceQueueItem,
): Promise<MediaItem | undefined> {
  const { resposta_id, client_upload_id } = item;
  // without an answer's id, no upload was started yet
  if (!resposta_id) return undefined;
  const media = await server.get(apiPath`/execucoes/${item.execution}/midias`, list(mediaItem));
  return media.find((held) => held.client_upload_id === client_upload_id && held.resposta_id === resposta_id);
}

async function findEvidenceQuestion(
  server: EvidenceRequests,
  item: EvidenceQueueItem,
): Promise<FormQuestion> {
  const path = apiPath`/execucoes/${item.execution}/estrutura`;
  const { execution, sections } = await server.get(path, executionStructure);
  // missing in records of former app versions; lists of refused evidence show these names
  if (!item.executionNames)
    await EvidenceStore.update(item.key, { executionNames: pickExecutionNames(execution) });
  if (!isOpenExecutionStatus(execution.status)) {
    throw new CodedError(
      EXECUTION_CLOSED,
      'Execução não aceita mais evidências. O arquivo foi preservado neste dispositivo.',
    );
  }
  // read again, as the worker may have switched on the location since the upload began
  const { awaitsStart } = (await EvidenceStore.get(item.key)) ?? item;
  if (awaitsStart && execution.status === 'PENDENTE') {
    throw new CodedError('EVIDENCE_AWAITS_START', 'Ative a localização e tente novamente pelo formulário.');
  }
  const question = sections.flatMap(({ questions }) => questions).find(({ id }) => id === item.question);
  if (!question) {
    throw new CodedError(QUESTION_GONE, 'O formulário mudou e não tem mais a pergunta deste arquivo.');
  }
  if (questionVersionKey(execution, question) !== item.snapshot) {
    throw new CodedError(
      QUESTION_GONE,
      'O formulário mudou depois que este arquivo foi anexado. Anexe-o novamente à pergunta.',
    );
  }
  return question;
}

async function findOrCreateAnswer(
  server: EvidenceRequests,
  item: EvidenceQueueItem,
  { snapshot_id }: FormQuestion,
): Promise<string> {
  const path = apiPath`/execucoes/${item.execution}/respostas`;
  const answers = await server.get(path, list(executionAnswer));
  const answer = answers.find(
    ({ pergunta_id, snapshot_pergunta_id }) =>
      pergunta_id === item.question || (snapshot_id && snapshot_pergunta_id === snapshot_id),
  );
  return (answer ?? (await server.post(path, item.answer, record({ id })))).id;
}

/** Deletes the phone's copy, as the server has the evidence. */
async function finishEvidenceUpload(item: EvidenceQueueItem, media: MediaItem): Promise<void> {
  const isOurs =
    media.empresa_id === item.tenant &&
    media.execucao_id === item.execution &&
    media.resposta_id === item.resposta_id &&
    media.client_upload_id === item.client_upload_id &&
    media.tipo === item.type;
  if (!isOurs) {
    throw new CodedError(
      'EVIDENCE_NOT_CONFIRMED',
      'Servidor retornou confirmação incompatível com a evidência.',
    );
  }
  const detail: ConfirmedEvidence = { item, media, preview: await EvidenceStore.preview(item.key) };
  await EvidenceStore.remove(item.key);
  window.dispatchEvent(new CustomEvent(EVIDENCE_CONFIRMED_EVENT, { detail }));
  evidenceChanged();
}
