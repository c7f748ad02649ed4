import { formatExecutionNumber } from '../../text/executionNumbers';
import { createTextSearch } from '../../text/textSearch';
import type { ListedExecution } from '../records/executionRecords';

/** Free-text search over the number, form, target and worker of a row. */
export const searchExecutionRows = createTextSearch((row: ListedExecution) => [
  `#${formatExecutionNumber(row.numero_execucao)}`,
  row.numero_execucao,
  row.formulario_nome,
  row.alvo_nome,
  row.alvo_codigo_externo,
  row.designado_nome,
]);
