import { formatCellValue } from '../../../../text/cells';
import { type Infer, id, record, text } from '../../../../text/data/schema';
import { compareExecutionNumbers, executionNumber } from '../../../../text/executionNumbers';

export const targetExecution = record({
  id,
  numero_execucao: executionNumber,
  formulario_nome: text(),
  status: text(),
  usuario_nome: text(),
  finalizado_por_nome: text(),
  finalizado_em: text(),
  data_programada_data: text(),
  created_at: text(),
});
export type TargetExecution = Infer<typeof targetExecution>;

/** Sorts by number, the highest first. Executions without a number yet come before them. */
export function sortExecutionsNewestFirst(executions: TargetExecution[]): TargetExecution[] {
  const time = (execution: TargetExecution) =>
    Date.parse(execution.finalizado_em || execution.created_at) || 0;
  return executions.toSorted(
    (a, b) => compareExecutionNumbers(b.numero_execucao, a.numero_execucao) || time(b) - time(a),
  );
}

/** Returns the date of completion, else the planned date, else that of creation. */
export function executionDateText(execution: TargetExecution): string {
  const date = execution.finalizado_em || execution.data_programada_data || execution.created_at;
  return formatCellValue(date, /[T:]/.test(date) ? 'datetime' : 'date');
}
