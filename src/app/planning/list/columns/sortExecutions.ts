/*
 * Sorts the rows of the executions list by one column. A column key leads to a function that
 * derives a sort value from a row, and to one of two comparisons: plain for times, or by collator
 * for names. Execution numbers bypass both and have their own comparison.
 */
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import { compareExecutionNumbers } from '../../../../text/executionNumbers';
import type { GridSort } from '../../../core/grid/lists/gridList';

export const NEWEST_FIRST: GridSort = { key: 'created_at', direction: 'desc' };

type SortValue = string | number;

/** Dates and times are compared as plain text, which is much faster than comparing names. */
const TIME_SORT_VALUES = {
  created_at: (row) => row.created_at,
  // An unset time becomes empty text, which comes before every date in ascending order.
  iniciado_em: (row) => row.iniciado_em ?? '',
  finalizado_em: (row) => row.finalizado_em ?? '',
  data_programada(row) {
    const { data_programada_data: day, data_programada_hora: time, created_at, id } = row;
    // A day without a time counts as 00:00, so '2026-02-02|00:00' precedes '2026-02-02|09:00'.
    // Without any due date, 9999-99-99 puts the row last when ascending.
    const due = day ? [day, time || '00:00'] : [row.data_programada || '9999-99-99', '99:99'];
    // Creation time and id break ties between rows that are due at the same moment.
    return [...due, created_at, id].join('|');
  },
} satisfies Record<string, (row: ExecutionSummary) => string>;

const OTHER_SORT_VALUES = {
  formulario_nome: (row) => row.formulario_nome,
  alvo_nome: (row) => row.alvo_nome.trim() || '—',
  equipe_nome: (row) => row.equipe_nome ?? '',
  usuario_nome: (row) => row.usuario_nome,
  status: (row) => row.status,
  // executions without a score rank below all others
  nota_final: (row) => (row.tem_pontuacao ? (row.nota_final ?? -Infinity) : -Infinity),
} satisfies Record<string, (row: ExecutionSummary) => SortValue>;

const SORT_VALUES = { ...TIME_SORT_VALUES, ...OTHER_SORT_VALUES };

export type ExecutionSortKey = 'numero_execucao' | keyof typeof SORT_VALUES;

/**
 * Object.hasOwn rejects inherited names such as 'toString', which `in` would accept.
 */
export const isExecutionSortKey = (key: string | null): key is ExecutionSortKey =>
  key !== null && (key === 'numero_execucao' || Object.hasOwn(SORT_VALUES, key));

function compareNumbersOrTimes(a: SortValue, b: SortValue): number {
  // Subtracting would give NaN for two scores of -Infinity; this gives 0.
  return a === b ? 0 : a < b ? -1 : 1;
}

function compareNumbersOrNames(a: SortValue, b: SortValue): number {
  if (typeof a === 'number' && typeof b === 'number') return compareNumbersOrTimes(a, b);
  return ROUTINE_TEXT_COLLATOR.compare(String(a), String(b));
}

/** Rows with equal values keep the server's order. */
export function sortExecutions(rows: ExecutionSummary[], { key, direction }: GridSort): ExecutionSummary[] {
  // An unknown key returns the same array, not a copy.
  if (!isExecutionSortKey(key)) return rows;
  const sign = direction === 'asc' ? 1 : -1;
  if (key === 'numero_execucao') {
    // The comparison receives the sign itself, instead of having its result multiplied by it.
    return rows.toSorted((a, b) => compareExecutionNumbers(a.numero_execucao, b.numero_execucao, sign));
  }
  const compare = Object.hasOwn(TIME_SORT_VALUES, key) ? compareNumbersOrTimes : compareNumbersOrNames;
  const sortValueOf: (row: ExecutionSummary) => SortValue = SORT_VALUES[key];
  // Each value is computed once per row rather than at every comparison. The array made by map is
  // the one sorted, so `rows` stays unchanged.
  return rows
    .map((row) => ({ row, value: sortValueOf(row) }))
    .sort((a, b) => sign * compare(a.value, b.value))
    .map(({ row }) => row);
}
