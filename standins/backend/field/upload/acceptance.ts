/** Checks whether an execution still accepts an upload, or has ended or changed since the phone downloaded it. */
import type { DbFirstReceipt, DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import { conflict } from '../../http/failures';
import { formDigest } from '../frozenFormFacts';
import { assignmentDigest } from '../preparationContext';

export type DiscardDisposition = Extract<
  DbFirstReceipt['disposition'],
  'DISCARDED_TERMINAL' | 'DISCARDED_DELETED'
>;

const CONFLICTS = {
  AGUARDANDO_REVISAO: ['LOCALFIRST_EXECUTION_AWAITING_REVIEW', 'Esta execução já está em revisão.'],
  CORRECAO_SOLICITADA: ['LOCALFIRST_EXECUTION_AWAITING_REVIEW', 'Esta execução voltou para correção.'],
  REPROVADA: ['LOCALFIRST_EXECUTION_REJECTED', 'Esta execução foi reprovada.'],
  FINALIZADA: ['LOCALFIRST_EXECUTION_FINALIZED', 'Esta execução já foi finalizada.'],
  CANCELADA: ['LOCALFIRST_EXECUTION_CANCELLED', 'Esta execução foi cancelada.'],
  REMOVIDA: ['LOCALFIRST_EXECUTION_REMOVED', 'Esta execução foi excluída.'],
  ALTERADA: ['LOCALFIRST_PREPARATION_INVALIDATED', 'Esta execução mudou depois de preparada no aparelho.'],
} as const;

export function refuseUpload(reason: keyof typeof CONFLICTS): never {
  const [code, message] = CONFLICTS[reason];
  throw conflict(message, code);
}

/**
 * Null if the execution accepts the upload. If it has ended, a finish without earlier drafts is discarded with a
 * receipt; all other uploads are refused.
 */
export function findDiscardDisposition(
  portal: Portal,
  { record }: Execution,
  request: DbFirstRequest,
): DiscardDisposition | null {
  const isRemoved = portal.execucoes_excluidas.has(record.id);
  if (!isRemoved && (record.status === 'PENDENTE' || record.status === 'EM_ANDAMENTO')) {
    if (!isPhoneCopyCurrent(record, request)) refuseUpload('ALTERADA');
    return null;
  }
  const isEnded = isRemoved || record.status === 'FINALIZADA' || record.status === 'CANCELADA';
  const isSingleFinish = request.finish_requested && !request.draft_sync;
  if (!isEnded || !isSingleFinish)
    refuseUpload(isRemoved ? 'REMOVIDA' : (record.status as keyof typeof CONFLICTS));
  return isRemoved ? 'DISCARDED_DELETED' : 'DISCARDED_TERMINAL';
}

function isPhoneCopyCurrent(record: Execution['record'], { original_package }: DbFirstRequest): boolean {
  const { binding, preparation_context: prepared } = original_package;
  return (
    record.usuario_id === binding.usuarioId &&
    formDigest(record.formulario_snapshot) === binding.snapshotDigest &&
    (!prepared || prepared.assignment_digest === assignmentDigest(record))
  );
}
