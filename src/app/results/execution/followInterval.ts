/** How often an open result asks whether somebody has taken the next step. */
import type { ExecutionEvent } from '../../../client/records/executionEvents';
import type { ExecutionStatus } from '../../../form/records/executionRecords';

const SETTLED: readonly (ExecutionStatus | undefined)[] = ['FINALIZADA', 'REPROVADA', 'CANCELADA', undefined];
const RUNNING: readonly unknown[] = ['PENDENTE', 'PROCESSANDO', 'AGUARDANDO_CONVERGENCIA'];

/**
 * In milliseconds. False where nothing more is to come, and for a history that could not be loaded: with each new try
 * the failure and its buttons would go and come back.
 */
export function followInterval(
  status: ExecutionStatus | undefined,
  events: readonly ExecutionEvent[] | undefined,
): number | false {
  if (!events) return false;
  if (events.some(isRunningAutomation)) return 2_000;
  return SETTLED.includes(status) ? false : 5_000;
}

const isRunningAutomation = ({ tipo, status, acoes }: ExecutionEvent) =>
  tipo === 'AUTOMACAO_APOS_FINALIZACAO' &&
  [status, ...acoes.map((action) => action.status)].some((state) => RUNNING.includes(state));
