/** Formats the fields of an execution for lists, filters and exports. */
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { EXECUTION_STATUSES, getStatusLabel } from '../../../../form/statuses';
import { codeAndNameOrDash, formatCellValue } from '../../../../text/cells';

export function formatStatus({ status }: Pick<ExecutionSummary, 'status'>): string {
  return getStatusLabel(EXECUTION_STATUSES, status);
}

export function formatTarget(row: ExecutionSummary): string {
  return codeAndNameOrDash(row.alvo_codigo_externo, row.alvo_nome);
}

/** Who was responsible for the target when the execution was created. */
export function formatTargetResponsible(row: ExecutionSummary): string {
  return codeAndNameOrDash(row.responsavel_alvo_codigo, row.responsavel_alvo_nome);
}

/** Says whether the device's location was recorded at the start and at the end of the execution. */
export function formatRecordedLocations(row: ExecutionSummary): string {
  const hasStart = row.latitude_inicio !== null && row.longitude_inicio !== null;
  const hasFinish = row.latitude_fim !== null && row.longitude_fim !== null;
  if (hasStart && hasFinish) return 'Início e conclusão';
  if (hasStart) return 'Somente início';
  return hasFinish ? 'Somente conclusão' : 'Não registrada';
}

export function formatScore({ tem_pontuacao, nota_final }: ExecutionSummary): string {
  return tem_pontuacao ? formatCellValue(nota_final, 'number') : 'Não pontuável';
}
