/** Filters of the worker's lists. The planner's lists have filters of their own. */
import { parseExecutionIdQuery } from '../../text/executionNumberSearch';
import { positiveIntegerText } from '../../text/executionNumbers';
import { todayInSaoPaulo } from '../../text/time/dates';
import type { ListedExecution } from '../records/executionRecords';
import { isScheduledBefore, scheduledDay } from './schedule';

/** Filter options that aren't statuses: overdue executions, and executions that the phone still has to send. */
export const OVERDUE_STATUS = 'EM_ATRASO';
export const PENDING_SEND_STATUS = 'PENDENTE_ENVIO';

export const LIST_STATUSES = [
  'PENDENTE',
  'EM_ANDAMENTO',
  'CORRECAO_SOLICITADA',
  'EM_ANALISE',
  OVERDUE_STATUS,
  PENDING_SEND_STATUS,
] as const;

export type ListStatus = (typeof LIST_STATUSES)[number];

export interface ExecutionListFilters {
  /** Text as the user typed it. */
  executionNumber: string;
  /** YYYY-MM-DD or empty, like `scheduledTo`. */
  scheduledFrom: string;
  scheduledTo: string;
  targetIds: string[];
  formIds: string[];
  designatedIds: string[];
  statuses: ListStatus[];
}

export type ExecutionFacet = 'target' | 'form' | 'designated' | 'status';

export function countActiveExecutionFilters(filters: ExecutionListFilters): number {
  return [
    filters.executionNumber.trim(),
    filters.scheduledFrom || filters.scheduledTo,
    filters.designatedIds.length,
    filters.targetIds.length,
    filters.formIds.length,
    filters.statuses.length,
  ].filter(Boolean).length;
}

export function isExecutionNumberFilterValid(text: string): boolean {
  return !text.trim() || parseExecutionIdQuery(text).status === 'matched';
}

/**
 * Returns a function that tests whether a row matches the filters. `ignored` is a filter to skip, so that its own menu
 * offers all options that the other filters leave.
 */
export function executionFilterPredicate(
  filters: ExecutionListFilters,
  today = todayInSaoPaulo(),
): (row: ListedExecution, ignored?: ExecutionFacet) => boolean {
  const { scheduledFrom, scheduledTo } = filters;
  const number = filters.executionNumber.trim() ? parseExecutionIdQuery(filters.executionNumber) : null;
  const targetIds = new Set(filters.targetIds);
  const formIds = new Set(filters.formIds);
  const designatedIds = new Set(filters.designatedIds);
  const statuses = new Set<string>(filters.statuses);

  const hasNumber = (row: ListedExecution) =>
    number?.status === 'matched' && positiveIntegerText(row.numero_execucao) === number.canonical;
  const hasStatus = (row: ListedExecution) =>
    statuses.has(row.status) || (statuses.has(OVERDUE_STATUS) && isScheduledBefore(row, today));
  const isInRange = (row: ListedExecution) => {
    const day = scheduledDay(row);
    return day !== null && day >= scheduledFrom && (!scheduledTo || day <= scheduledTo);
  };

  return (row, ignored) =>
    (!number || hasNumber(row)) &&
    (ignored === 'target' || !targetIds.size || targetIds.has(row.alvo_id)) &&
    (ignored === 'form' || !formIds.size || formIds.has(row.formulario_id)) &&
    (ignored === 'designated' || !designatedIds.size || designatedIds.has(row.usuario_id)) &&
    (ignored === 'status' || !statuses.size || hasStatus(row)) &&
    (!(scheduledFrom || scheduledTo) || isInRange(row));
}

export function filterExecutions<Row extends ListedExecution>(
  rows: Row[],
  filters: ExecutionListFilters,
  ignored?: ExecutionFacet,
  today = todayInSaoPaulo(),
): Row[] {
  const passes = executionFilterPredicate(filters, today);
  return rows.filter((row) => passes(row, ignored));
}
