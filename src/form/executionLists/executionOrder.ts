/** Sort orders of the worker's lists. */
import { ROUTINE_TEXT_COLLATOR } from '../../text/collation';
import { compareExecutionNumbers } from '../../text/executionNumbers';
import type { ListedExecution } from '../records/executionRecords';
import { scheduledDateTimeKey } from './schedule';

export type ExecutionSort = 'PRAZO_ASC' | 'PRAZO_DESC' | 'ALVO' | 'CODIGO';

/**
 * Ids decide between rows whose numbers compare as equal, so the result doesn't depend on the
 * order of the input.
 */
export function compareByExecutionNumber(a: ListedExecution, b: ListedExecution): number {
  return (
    compareExecutionNumbers(a.numero_execucao, b.numero_execucao) || ROUTINE_TEXT_COLLATOR.compare(a.id, b.id)
  );
}

/**
 * Each comparison counts only if those before it return 0: first the name, then the external code,
 * then the number.
 */
function compareByTarget(a: ListedExecution, b: ListedExecution): number {
  return (
    ROUTINE_TEXT_COLLATOR.compare(a.alvo_nome, b.alvo_nome) ||
    ROUTINE_TEXT_COLLATOR.compare(a.alvo_codigo_externo, b.alvo_codigo_externo) ||
    compareByExecutionNumber(a, b)
  );
}

export function sortExecutionsBySchedule<Row extends ListedExecution>(
  rows: Row[],
  sort: ExecutionSort,
): Row[] {
  return sortExecutions(rows, sort, scheduledDateTimeKey);
}

/** Sorts reviews by how long they have been waiting. */
export function sortExecutionsByCreation<Row extends ListedExecution>(
  rows: Row[],
  sort: ExecutionSort,
): Row[] {
  return sortExecutions(rows, sort, (row) => row.created_at);
}

/**
 * Returns a new array in every branch, as `sort` works in place and callers keep their `rows`.
 */
function sortExecutions<Row extends ListedExecution>(
  rows: Row[],
  sort: ExecutionSort,
  timeOf: (row: Row) => string | null,
): Row[] {
  if (sort === 'CODIGO') return [...rows].sort(compareByExecutionNumber);
  if (sort === 'ALVO') return [...rows].sort(compareByTarget);
  // Only the two `PRAZO` orders get this far.
  const direction = sort === 'PRAZO_DESC' ? -1 : 1;
  // Reads each row's time once, before sorting, rather than in every comparison.
  return rows
    .map((row) => ({ row, time: timeOf(row) }))
    .sort((a, b) => {
      // Also covers two rows without a time, so it must precede the null check, which would put
      // each after the other. Ties ignore `direction`: numbers ascend even in `PRAZO_DESC`.
      if (a.time === b.time) return compareByExecutionNumber(a.row, b.row);
      // Rows without a time come last in both directions, so `direction` isn't applied here.
      if (a.time === null || b.time === null) return a.time === null ? 1 : -1;
      // Compares the times as text, which is chronological as long as they share one format with
      // the largest unit first: '2024-05-01T00:00' sorts before '2024-05-02T08:00'.
      return a.time < b.time ? -direction : direction;
    })
    .map(({ row }) => row);
}
