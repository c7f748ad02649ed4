/** Checks whether an execution still accepts an upload, or has ended or changed since the phone downloaded it. */
import type {
  DbFirstReceipt,
  DbFirstRequest,
  LocalPackage,
} from '../../../../src/form/records/uploadRecords';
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
  execution: Execution,
  { finish_requested, draft_sync, original_package }: DbFirstRequest,
): DiscardDisposition | null {
  const { id, status } = execution.record;
  if (finish_requested && !draft_sync) {
    if (portal.execucoes_excluidas.has(id)) return 'DISCARDED_DELETED';
    if (status === 'FINALIZADA' || status === 'CANCELADA') return 'DISCARDED_TERMINAL';
  }
  assertOpenAsPrepared(portal, execution, original_package);
  return null;
}

/** Throws if the execution has ended, or has another form, target or worker than on the phone. */
export function assertOpenAsPrepared(portal: Portal, execution: Execution, packet: LocalPackage): void {
  assertNotEnded(portal, execution);
  if (!isPhoneCopyCurrent(execution.record, packet)) refuseUpload('ALTERADA');
}

export function assertNotEnded(portal: Portal, { record }: Execution): void {
  if (portal.execucoes_excluidas.has(record.id)) refuseUpload('REMOVIDA');
  if (record.status !== 'PENDENTE' && record.status !== 'EM_ANDAMENTO') refuseUpload(record.status);
}

export function isPhoneCopyCurrent(record: Execution['record'], packet: LocalPackage): boolean {
  const { binding, preparation_context: prepared } = packet;
  return (
    record.usuario_id === binding.usuarioId &&
    formDigest(record.formulario_snapshot) === binding.snapshotDigest &&
    (!prepared || prepared.assignment_digest === assignmentDigest(record))
  );
}
