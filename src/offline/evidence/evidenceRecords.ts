/** Evidence: a photo or file of an execution that is filled online, from when it is taken until the server has it. */
import type { EvidenceContext } from '../../client/apiClient';
import type { AnswerPayload } from '../../form/executionRecords';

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
  type: 'FOTO' | 'ARQUIVO';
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
  if (!isOnline) return `${items.length} evidências guardadas neste dispositivo, aguardando conexão`;
  if (stuck > 0) return `${stuck} evidências com erro`;
  if (sending > 0) return `1 evidência sendo enviada · ${items.length - sending} aguardando`;
  return `${items.length} evidências aguardando envio`;
}
