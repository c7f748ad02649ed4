/** How often an open result or review asks whether somebody has taken the next step. In milliseconds. */
import type { ExecutionEvent } from '../../../client/records/executionEvents';
import type { ExecutionStatus } from '../../../form/records/executionRecords';
import { isTransientFailure } from '../../runner/saving/operationErrors';

/** Others take their steps while the page is open. */
export const NEWS_LOOK = 5_000;
const AUTOMATION_LOOK = 2_000;

const SETTLED: readonly (ExecutionStatus | undefined)[] = ['FINALIZADA', 'REPROVADA', 'CANCELADA', undefined];
const RUNNING: readonly unknown[] = ['PENDENTE', 'PROCESSANDO', 'AGUARDANDO_CONVERGENCIA'];

/** What a query holds, and why it failed last. */
interface Asked<Data> {
  data: Data | undefined;
  error: unknown;
}

/** False where nothing more is to come. */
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

/** For what would else be missing, or stay older than what stands beside it, because a response was lost once. */
export const untilResponded = ({ error }: Pick<Asked<unknown>, 'error'>): number | false =>
  isTransientFailure(error) ? NEWS_LOOK : false;
