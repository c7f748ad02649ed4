import type { ExecutionRecord } from '../../../form/records/executionRecords';
import { codeAndNameOrDash } from '../../../text/cells';

/** Code and name of the worker who finished the execution, who may not be the planned one. */
export const formatFinishingWorker = (
  execution: Pick<ExecutionRecord, 'finalizado_por_codigo' | 'finalizado_por_nome'>,
) => codeAndNameOrDash(execution.finalizado_por_codigo, execution.finalizado_por_nome);
