import type { ExecutionRecord } from '../../../form/records/executionRecords';
import { codeAndNameOrDash } from '../../../text/cells';

/** Who carried an execution out, which may be somebody else than planned. */
export const executorText = (
  execution: Pick<ExecutionRecord, 'finalizado_por_codigo' | 'finalizado_por_nome'>,
) => codeAndNameOrDash(execution.finalizado_por_codigo, execution.finalizado_por_nome);
