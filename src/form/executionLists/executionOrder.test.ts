/*
 * Runs one set of rows through both sort functions for each sort order and compares the resulting
 * execution numbers. The two expected lists differ only for `PRAZO_ASC`, because a row without a
 * schedule still has a creation date.
 */
import { expect, test } from 'vitest';
import { parse } from '../../text/data/schema';
import { type ListedExecution, listedExecution } from '../records/executionRecords';
import { type ExecutionSort, sortExecutionsByCreation, sortExecutionsBySchedule } from './executionOrder';

/**
 * A null `date` leaves the row unscheduled but created on 2024-01-01, earlier than the other rows.
 */
function row(numero_execucao: number | string, date: string | null, alvo_nome: string): ListedExecution {
  return parse(listedExecution, {
    id: `id-${numero_execucao}`,
    numero_execucao,
    created_at: date ?? '2024-01-01',
    data_programada_data: date,
    alvo_nome,
  }) as ListedExecution;
}

const rows = [
  row('OFFLINE', null, 'Ótica 2'),
  row(10, '2024-05-02', 'Otica 10'),
  row(9, '2024-05-02', 'ótica 10'),
  row(2, null, 'Água'),
  row(30, '2024-05-01', 'Zelo'),
  { ...row(4, '2024-05-02', 'Bar'), data_programada_hora: '08:00' },
];

// Row 4 is due at 08:00, so it follows 9 and 10, which count as 00:00. Their creation dates are
// equal, so there the number decides: 4, 9, 10.
test.each<[ExecutionSort, (number | string)[], (number | string)[]]>([
  ['PRAZO_ASC', [30, 9, 10, 4, 2, 'OFFLINE'], [2, 'OFFLINE', 30, 4, 9, 10]],
  ['PRAZO_DESC', [4, 9, 10, 30, 2, 'OFFLINE'], [4, 9, 10, 30, 2, 'OFFLINE']],
  ['CODIGO', [2, 4, 9, 10, 30, 'OFFLINE'], [2, 4, 9, 10, 30, 'OFFLINE']],
  ['ALVO', [2, 4, 'OFFLINE', 9, 10, 30], [2, 4, 'OFFLINE', 9, 10, 30]],
])('sorted by %s, executions are in the order %j, and reviews in %j', (sort, bySchedule, byCreation) => {
  expect(sortExecutionsBySchedule(rows, sort).map((sorted) => sorted.numero_execucao)).toEqual(bySchedule);
  expect(sortExecutionsByCreation(rows, sort).map((sorted) => sorted.numero_execucao)).toEqual(byCreation);
  // `rows` is shared by the four cases, so sorting must not reorder it.
  expect(rows[0]?.numero_execucao).toBe('OFFLINE');
});
