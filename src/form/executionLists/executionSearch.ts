import { formatExecutionNumber } from '../../text/executionNumbers';
import { searchIn } from '../../text/textSearch';
import type { ListedExecution } from '../records/executionRecords';

/** Free-text search over what a row shows. The padded number holds the bare one too. */
export const findExecution = searchIn((row: ListedExecution) => [
  `#${formatExecutionNumber(row.numero_execucao)}`,
  row.numero_execucao,
  row.formulario_nome,
  row.alvo_nome,
  row.alvo_codigo_externo,
  row.designado_nome,
]);
