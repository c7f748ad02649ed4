/** Intervals in milliseconds for polling an open result or review, as other users may change them. */
import type { ExecutionEvent } from '../../../client/records/executionEvents';
import type { ExecutionStatus } from '../../../form/records/executionRecords';
import { isTransientFailure } from '../../runner/saving/operationErrors';

export const POLLING_INTERVAL = 5_000;
const AUTOMATION_POLLING_INTERVAL = 2_000;

const FINAL_STATUSES: readonly (ExecutionStatus | undefined)[] = [
  'FINALIZADA',
  'REPROVADA',
  'CANCELADA',
  undefined,
];
const RUNNING_STATES: readonly unknown[] = ['PENDENTE', 'PROCESSANDO', 'AGUARDANDO_CONVERGENCIA'];

interface QueryData<Data> {
  data: Data | undefined;
  error: unknown;
}

/** Returns false, to end the polling, once the execution can't change any more. */
export function getPollingInterval(
  status: ExecutionStatus | undefined,
  history: QueryData<readonly ExecutionEvent[]>,
): number | false {
  if (!history.data) return getRetryInterval(history);
  if (history.data.some(isAutomationRunning)) return AUTOMATION_POLLING_INTERVAL;
  return FINAL_STATUSES.includes(status) ? getRetryInterval(history) : POLLING_INTERVAL;
}

const isAutomationRunning = ({ tipo, status, acoes }: ExecutionEvent) =>
  tipo === 'AUTOMACAO_APOS_FINALIZACAO' &&
  [status, ...acoes.map((action) => action.status)].some((state) => RUNNING_STATES.includes(state));

/** Retries after a transient error; otherwise, data would stay missing or stale. */
export const getRetryInterval = ({ error }: Pick<QueryData<unknown>, 'error'>): number | false =>
  isTransientFailure(error) ? POLLING_INTERVAL : false;
