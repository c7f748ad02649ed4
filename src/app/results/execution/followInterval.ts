/** Intervals in milliseconds for polling an open result or review, as other users may change it. */
import type { ExecutionEvent } from '../../../client/records/executionEvents';
import type { ExecutionStatus } from '../../../form/records/executionRecords';
import { isTransientFailure } from '../../runner/saving/operationErrors';

export const NEWS_LOOK = 5_000;
const AUTOMATION_LOOK = 2_000;

const SETTLED: readonly (ExecutionStatus | undefined)[] = ['FINALIZADA', 'REPROVADA', 'CANCELADA', undefined];
const RUNNING: readonly unknown[] = ['PENDENTE', 'PROCESSANDO', 'AGUARDANDO_CONVERGENCIA'];

interface Asked<Data> {
  data: Data | undefined;
  error: unknown;
}

/** Returns false once the execution can't change any more. */
export function followInterval(
  status: ExecutionStatus | undefined,
  history: Asked<readonly ExecutionEvent[]>,
): number | false {
  if (!history.data) return untilResponded(history);
  if (history.data.some(isRunningAutomation)) return AUTOMATION_LOOK;
  return SETTLED.includes(status) ? untilResponded(history) : NEWS_LOOK;
}

const isRunningAutomation = ({ tipo, status, acoes }: ExecutionEvent) =>
  tipo === 'AUTOMACAO_APOS_FINALIZACAO' &&
  [status, ...acoes.map((action) => action.status)].some((state) => RUNNING.includes(state));

/** Retries after a lost response: without it, the data would stay missing or stale. */
export const untilResponded = ({ error }: Pick<Asked<unknown>, 'error'>): number | false =>
  isTransientFailure(error) ? NEWS_LOOK : false;
