/**
 * A photo, file or signature in the upload queue, until the server has it. Executions of the work package store theirs
 * in `localFirst/` instead.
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
  /** Version of the form and of the question that the evidence was taken for. */
  snapshot: string;
  /** Idempotency key: the server recognises a repeated upload by it. */
  client_upload_id: string;
}

type ExecutionNames = Pick<ExecutionRecord, 'numero_execucao' | 'formulario_nome' | 'alvo_nome'>;

export interface EvidenceQueueItem extends EvidenceDescriptor {
  key: string;
  type: MediaType;
  /**
   * `execution` is the local id of an execution created on this phone. Nothing is sent until `moveToServerExecution`
   * replaces it.
   */
  awaitsExecution?: true;
  /** The upload must not start a planned execution, as the location that this requires couldn't be captured. */
  awaitsStart?: true;
  name: string;
  mime: string;
  size: number;
  /** Names for lists, as the server may no longer show the execution. Missing in records of former app versions. */
  executionNames?: ExecutionNames;
  /**
   * Empty answer, created on the server if the question has none that the evidence can belong to. Former app versions
   * sent what was typed.
   */
  answer: AnswerPayload;
  /** Id of the server's answer that the evidence belongs to, once it is known. */
  resposta_id?: string;
  /** Milliseconds since the epoch. */
  created: number;
  /** Number of uploads that were started. After the first one, the server may have the file. */
  attempts: number;
  /** The server doesn't have the file, as it refused the last upload. */
  isKnownMissing?: true;
  /** The server's refusal, kept until it accepts the evidence. `times` is 0 once a retry was requested. */
  refused?: RefusalHistory & { code: string; sentence: string };
  /** Whether this page is uploading the file at the moment. Never stored. */
  isSending?: boolean;
}

/** Makes a retry due at once. The server's message stays visible until it accepts the evidence. */
export const withBackoffReset = (refused: EvidenceQueueItem['refused']) =>
  refused && { ...refused, times: 0, last: 0 };

type FormOfExecution = Pick<ExecutionRecord, 'formulario_versao_id' | 'formulario_id'>;

export const pickExecutionNames = ({
  numero_execucao,
  formulario_nome,
  alvo_nome,
}: ExecutionNames): ExecutionNames => ({
  numero_execucao,
  formulario_nome,
  alvo_nome,
});

/** Returns a key that changes with the question, even if the question's id stays the same. */
export function questionVersionKey(
  { formulario_versao_id, formulario_id }: FormOfExecution,
  { snapshot_id, id }: Pick<FormQuestion, 'snapshot_id' | 'id'>,
): string {
  return JSON.stringify([formulario_versao_id || formulario_id, snapshot_id || id]);
}

/** Returns a key that is unique among the evidence of all servers, Portals and users on this device. */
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

/** Describes the queue in one line, for the user who fills the execution. */
export function describeEvidenceQueue(
  items: readonly Pick<EvidenceQueueItem, 'refused' | 'isSending' | 'awaitsExecution'>[],
  isOnline: boolean,
): string {
  const refused = items.filter((item) => item.refused).length;
  if (items.length === 0) return 'Tudo salvo';
  const kept = `${countText(items.length, 'evidência guardada', 'evidências guardadas')} neste dispositivo`;
  if (!isOnline) return `${kept}, aguardando conexão`;
  // these files are sent only after their execution was finished, so none is being uploaded
  if (items.every(({ awaitsExecution }) => awaitsExecution)) return kept;
  if (refused > 0) return `${countText(refused, 'evidência', 'evidências')} com erro`;
  if (items.some(({ isSending }) => isSending)) {
    return `1 evidência sendo enviada · ${items.length - 1} aguardando`;
  }
  return `${countText(items.length, 'evidência', 'evidências')} aguardando envio`;
}
