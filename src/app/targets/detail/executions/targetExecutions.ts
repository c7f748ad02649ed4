import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { formatCellValue } from '../../../../text/cells';
import { compareExecutionNumbers } from '../../../../text/executionNumbers';

export type TargetExecution = Pick<
  ExecutionSummary,
  | 'id'
  | 'numero_execucao'
  | 'formulario_nome'
  | 'status'
  | 'usuario_nome'
  | 'finalizado_por_nome'
  | 'finalizado_em'
  | 'data_programada_data'
  | 'created_at'
>;

/** The newest first; what has no number yet is newer than all that have one. */
export function newestExecutionsFirst(executions: TargetExecution[]): TargetExecution[] {
  const time = (execution: TargetExecution) =>
    Date.parse(execution.finalizado_em ?? execution.created_at) || 0;
  return executions.toSorted(
    (a, b) => compareExecutionNumbers(b.numero_execucao, a.numero_execucao) || time(b) - time(a),
  );
}

/** When it was finished, else when it is due, else when it was created. */
export function executionDateText(execution: TargetExecution): string {
  const date = execution.finalizado_em || execution.data_programada_data || execution.created_at;
  return formatCellValue(date, /[T:]/.test(date ?? '') ? 'datetime' : 'date');
}
