/**
 * Evidence: a photo, file or signature of an execution whose answers go to the server one by one, from when it is
 * taken until the server has it.
 */
import { isSameServerScope } from '../../boot/selectedServer';
import type { EvidenceContext } from '../../client/apiClient';
import type { AnswerPayload, ExecutionRecord } from '../../form/records/executionRecords';
import type { FormQuestion } from '../../form/records/formRecords';
import type { MediaType } from '../../form/records/uploadRecords';
import { countText } from '../../text/numbers';
import type { RefusalHistory } from '../refusals';

export interface EvidenceDescriptor extends EvidenceContext {
  execution: string;
  question: string;
  /** The form version and question that it was taken for. */
  snapshot: string;
  /** By it the server recognises an upload that is sent again. */
  client_upload_id: string;
}

type ExecutionNames = Pick<ExecutionRecord, 'numero_execucao' | 'formulario_nome' | 'alvo_nome'>;

export interface EvidenceQueueItem extends EvidenceDescriptor {
  key: string;
  type: MediaType;
  /** `execution` is the phone's own id of an execution that it created: nothing is sent until `handOver` replaces it. */
  awaitsExecution?: true;
  /** It may not begin a planned execution: the position that this takes couldn't be had. */
  awaitsStart?: true;
  name: string;
  mime: string;
  size: number;
  /** As lists call the execution, which the server may not show any more; missing in records of former versions. */
  executionNames?: ExecutionNames;
  /** An empty one, for a server that has none yet to which the evidence could belong. Former versions sent what was typed. */
  answer: AnswerPayload;
  /** The server's answer that the evidence belongs to, once it is known. */
  resposta_id?: string;
  /** Milliseconds since the epoch. */
  created: number;
  /** How often the file was on its way: since the first time, the server may have it. */
  attempts: number;
  /** It doesn't: it has refused the file the last time that it was sent. */
  isKnownMissing?: true;
  /** The server's word, from when it refuses the evidence until it takes it; `times` is 0 once it is asked again. */
  refused?: RefusalHistory & { code: string; sentence: string };
  /** By this page, at this moment. It is never stored. */
  isSending?: boolean;
}

/** Its owner wants it sent at once, and goes on seeing the server's word until it has been taken. */
export const askedAgain = (refused: EvidenceQueueItem['refused']) =>
  refused && { ...refused, times: 0, last: 0 };

type FormOfExecution = Pick<ExecutionRecord, 'formulario_versao_id' | 'formulario_id'>;

export const namesOf = ({ numero_execucao, formulario_nome, alvo_nome }: ExecutionNames): ExecutionNames => ({
  numero_execucao,
  formulario_nome,
  alvo_nome,
});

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
    context != null &&
    isSameServerScope(evidence.environment, context.environment) &&
    evidence.tenant === context.tenant &&
    evidence.user === context.user
  );
}

/** One line for the person who fills the execution. */
export function describeEvidenceQueue(
  items: readonly Pick<EvidenceQueueItem, 'refused' | 'isSending' | 'awaitsExecution'>[],
  isOnline: boolean,
): string {
  const refused = items.filter((item) => item.refused).length;
  if (items.length === 0) return 'Tudo salvo';
  const kept = `${countText(items.length, 'evidência guardada', 'evidências guardadas')} neste dispositivo`;
  if (!isOnline) return `${kept}, aguardando conexão`;
  // it goes out once its execution is finished, or never: what has become of that is told beside it
  if (items.every(({ awaitsExecution }) => awaitsExecution)) return kept;
  if (refused > 0) return `${countText(refused, 'evidência', 'evidências')} com erro`;
  if (items.some(({ isSending }) => isSending)) {
    return `1 evidência sendo enviada · ${items.length - 1} aguardando`;
  }
  return `${countText(items.length, 'evidência', 'evidências')} aguardando envio`;
}
