import type { Caller } from '../access';
import type { Execution } from '../data/executions';
import { conflict, refusedValue } from '../http/failures';
import type { Service } from '../service';
import { completeWaitingActions } from './automation/convergence';
import { addTimelineEvent } from './timeline';

const MIN_REASON_LENGTH = 3;

export function parseCancelReason(value: unknown): string {
  const reason = typeof value === 'string' ? value.trim() : '';
  if (reason.length < MIN_REASON_LENGTH) {
    throw refusedValue('Informe o motivo com pelo menos 3 caracteres.', 'motivo_cancelamento');
  }
  return reason;
}

export function cancelExecution(
  service: Service,
  caller: Caller,
  execution: Execution,
  reason: string,
): void {
  const { record } = execution;
  if (record.status !== 'PENDENTE' && record.status !== 'EM_ANDAMENTO') {
    throw conflict('Esta execução não pode mais ser cancelada.');
  }
  record.status = 'CANCELADA';
  addTimelineEvent(service, execution, caller, 'EXECUCAO_CANCELADA', { motivo_cancelamento: reason });
  // automation of other executions may have waited only for this one to end
  completeWaitingActions(service, caller.portal, execution);
}

/** Hides the execution in all lists. A phone that still has it can ask what became of it. */
export function deleteExecution({ portal }: Caller, execution: Execution): void {
  const { record } = execution;
  if (record.status !== 'PENDENTE') throw conflict('Só é possível excluir execuções pendentes.');
  record.status = 'CANCELADA';
  portal.execucoes.delete(record.id);
  portal.execucoes_excluidas.set(record.id, execution);
}
