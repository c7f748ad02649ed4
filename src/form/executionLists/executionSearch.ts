import { formatExecutionNumber } from '../../text/executionNumbers';
import type { ListedExecution } from '../executionRecords';

/** Free-text search over what a row shows. The padded number holds the bare one too. */
export function matchesExecutionSearch(row: ListedExecution, text: string): boolean {
  const wanted = text.trim().toLocaleLowerCase('pt-BR');
  if (!wanted) return true;
  return [
    `#${formatExecutionNumber(row.numero_execucao)}`,
    row.numero_execucao,
    row.formulario_nome,
    row.alvo_nome,
    row.alvo_codigo_externo,
    row.designado_nome,
  ].some((shown) =>
    String(shown ?? '')
      .toLocaleLowerCase('pt-BR')
      .includes(wanted),
  );
}
