/**
 * Sends one piece of evidence. Any answer may be lost on the way, so each step first looks whether the server has it
 * already; and nothing leaves the phone's store before the server has named it as its own.
 */
import { apiPath } from '../../../client/apiPath';
import type {
  ExecutionAnswer,
  ExecutionStatus,
  ExecutionStructure,
  MediaItem,
} from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import { type ConfirmedEvidence, EVIDENCE_CONFIRMED_EVENT, evidenceChanged } from '../evidenceEvents';
import { withAnswerLock } from '../evidenceLocks';
import { prepareStoredPreview } from '../evidencePreview';
import { type EvidenceQueueItem, evidenceSnapshot } from '../evidenceRecords';
import { EvidenceStore } from '../evidenceStore';
import type { EvidenceRequests } from './evidenceRequests';

export async function uploadEvidence(server: EvidenceRequests, item: EvidenceQueueItem): Promise<void> {
  const held = await findOnServer(server, item);
  if (held) return confirmEvidence(item, held);

  const question = await findQuestion(server, item);
  const resposta_id = await withAnswerLock(item.execution, item.question, () =>
    findOrCreateAnswer(server, item, question),
  );
  await EvidenceStore.update(item.key, { resposta_id });

  const original = await EvidenceStore.original(item.key);
  if (!original) throw new Error('Arquivo local indisponível. Não foi confirmado no servidor.');
  await prepareStoredPreview(item);
  const form = new FormData();
  form.append('arquivo', original.blob, original.name);
  form.append('execucao_id', item.execution);
  form.append('resposta_id', resposta_id);
  form.append('tipo', item.type);
  form.append('client_upload_id', item.client_upload_id);
  await confirmEvidence({ ...item, resposta_id }, await server.post<MediaItem>('/midias/upload', form));
}

/** What an earlier attempt has brought there, though its answer was lost. */
export async function findOnServer(
  server: EvidenceRequests,
  item: EvidenceQueueItem,
): Promise<MediaItem | undefined> {
  const { resposta_id, client_upload_id } = item;
  // no attempt has come as far as to send the file
  if (!resposta_id) return undefined;
  const media = await server.get<MediaItem[]>(apiPath`/execucoes/${item.execution}/midias`);
  return media.find((held) => held.client_upload_id === client_upload_id && held.resposta_id === resposta_id);
}

const OPEN: ExecutionStatus[] = ['PENDENTE', 'EM_ANDAMENTO', 'CORRECAO_SOLICITADA'];

async function findQuestion(server: EvidenceRequests, item: EvidenceQueueItem): Promise<FormQuestion> {
  const { execution, sections } = await server.get<ExecutionStructure>(
    apiPath`/execucoes/${item.execution}/estrutura`,
  );
  if (!OPEN.includes(execution.status)) {
    throw new Error('Execução não aceita mais evidências. O arquivo foi preservado neste dispositivo.');
  }
  const question = sections.flatMap(({ questions }) => questions).find(({ id }) => id === item.question);
  if (!question || evidenceSnapshot(execution, question) !== item.snapshot) {
    throw new Error('Pergunta/snapshot não corresponde à evidência guardada.');
  }
  return question;
}

async function findOrCreateAnswer(
  server: EvidenceRequests,
  item: EvidenceQueueItem,
  { snapshot_id }: FormQuestion,
): Promise<string> {
  const path = apiPath`/execucoes/${item.execution}/respostas`;
  const answers = await server.get<ExecutionAnswer[]>(path);
  const answer = answers.find(
    ({ pergunta_id, snapshot_pergunta_id }) =>
      pergunta_id === item.question || (snapshot_id && snapshot_pergunta_id === snapshot_id),
  );
  return (answer ?? (await server.post<ExecutionAnswer>(path, item.answer))).id;
}

/** The server has the evidence: the phone may forget it. */
export async function confirmEvidence(item: EvidenceQueueItem, media: MediaItem): Promise<void> {
  const isOurs =
    media?.id &&
    media.empresa_id === item.tenant &&
    media.execucao_id === item.execution &&
    media.resposta_id === item.resposta_id &&
    media.client_upload_id === item.client_upload_id &&
    media.tipo === item.type;
  if (!isOurs) throw new Error('Servidor retornou confirmação incompatível com a evidência.');
  const detail: ConfirmedEvidence = { item, media, preview: await EvidenceStore.preview(item.key) };
  window.dispatchEvent(new CustomEvent(EVIDENCE_CONFIRMED_EVENT, { detail }));
  await EvidenceStore.remove(item.key);
  evidenceChanged();
}
