/**
 * Evidence: a photo, file or signature of an execution whose answers go to the server one by one, from when it is
 * taken until the server has it.
 */
import type { EvidenceContext } from '../../client/apiClient';
import type { AnswerPayload, ExecutionRecord } from '../../form/records/executionRecords';
import type { FormQuestion } from '../../form/records/formRecords';
import type { MediaType } from '../../form/records/uploadRecords';
import { countText } from '../../text/numbers';

export type EvidenceQueueState = 'AGUARDANDO' | 'ENVIANDO' | 'RETRY' | 'BLOQUEADO' | 'PAUSADO';

export interface EvidenceDescriptor extends EvidenceContext {
  execution: string;
  question: string;
  /** The form version and question that it was taken for. */
  snapshot: string;
  /** By it the server recognises an upload that is sent again. */
  client_upload_id: string;
}

export interface EvidenceQueueItem extends EvidenceDescriptor {
  key: string;
  type: MediaType;
  /** `execution` is the phone's own id of an execution that it created: nothing can be sent until it is adopted. */
  awaitsExecution?: true;
  name: string;
  mime: string;
  size: number;
  /** The question's answer when the evidence was taken, for a server that has none yet. */
  answer: AnswerPayload;
  /** The server's answer that the evidence belongs to, once it is known. */
  resposta_id?: string;
  state: EvidenceQueueState;
  attempts: number;
  /** Milliseconds since the epoch, as `created`; 0 for at once. */
  nextAttempt: number;
  created: number;
  /** What people were told about the last failure. */
  error?: string;
}

type FormOfExecution = Partial<Pick<ExecutionRecord, 'formulario_versao_id'>> &
  Pick<ExecutionRecord, 'formulario_id'>;

/** Tells whether the server still means the same question by an id. */
export function evidenceSnapshot(
  { formulario_versao_id, formulario_id }: FormOfExecution,
  { snapshot_id, id }: Pick<FormQuestion, 'snapshot_id' | 'id'>,
): string {
  return JSON.stringify([formulario_versao_id || formulario_id, snapshot_id || id]);
}

/** Names one piece of evidence among those of all servers, Portals and people on this device. */
export function evidenceStoreKey(evidence: EvidenceDescriptor): string {
  const { environment, tenant, user, execution, question, snapshot, client_upload_id } = evidence;
  return JSON.stringify([environment, tenant, user, execution, question, snapshot, client_upload_id]);
}

export function sameEvidenceContext(
  evidence: EvidenceContext,
  context: EvidenceContext | null | undefined,
): boolean {
  return (
    evidence.environment === context?.environment &&
    evidence.tenant === context.tenant &&
    evidence.user === context.user
  );
}

/** One line for the person who fills the execution. */
export function describeEvidenceQueue(
  items: readonly Pick<EvidenceQueueItem, 'state'>[],
  isOnline: boolean,
): string {
  const count = (...states: EvidenceQueueState[]) =>
    items.filter(({ state }) => states.includes(state)).length;
  const stuck = count('BLOQUEADO', 'PAUSADO');
  const sending = count('ENVIANDO');
  if (items.length === 0) return 'Tudo salvo';
  if (!isOnline) {
    const kept = countText(items.length, 'evidência guardada', 'evidências guardadas');
    return `${kept} neste dispositivo, aguardando conexão`;
  }
  if (stuck > 0) return `${countText(stuck, 'evidência', 'evidências')} com erro`;
  if (sending > 0) return `1 evidência sendo enviada · ${items.length - sending} aguardando`;
  return `${countText(items.length, 'evidência', 'evidências')} aguardando envio`;
}
