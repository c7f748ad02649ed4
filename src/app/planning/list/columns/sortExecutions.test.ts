/*
 * Checks the order that sortExecutions gives for four columns, and two cell texts made from the
 * same records. In the table, rows are named by their index, so an expected order such as '2 1 0
 * 3' lists the original positions after sorting.
 */
import { expect, it } from 'vitest';
import { type ExecutionSummary, executionSummary } from '../../../../form/records/executionRecords';
import { parse } from '../../../../text/data/schema';
import { formatRecordedLocations, formatScore } from './executionTexts';
import { sortExecutions } from './sortExecutions';

/**
 * Parsing fills in what a case leaves out, so each case names just the fields it depends on.
 */
const execution = (id: string, change: Partial<ExecutionSummary>) =>
  parse(executionSummary, { id, created_at: '2026-01-01T10:00:00Z', ...change }) as ExecutionSummary;

// The scores 2, 9, 10 and an unscored 99 give '2 1 0 3' in descending order: 10 beats 9 as a
// number, and the 99 is ignored because tem_pontuacao is false.
it.each<[string, 'asc' | 'desc', string, Partial<ExecutionSummary>[]]>([
  [
    'nota_final',
    'desc',
    '2 1 0 3',
    [
      { tem_pontuacao: true, nota_final: 2 },
      { tem_pontuacao: true, nota_final: 9 },
      { tem_pontuacao: true, nota_final: 10 },
      { tem_pontuacao: false, nota_final: 99 },
    ],
  ],
  [
    'data_programada',
    'asc',
    '1 2 0 3',
    [
      { data_programada_data: '2026-02-02', data_programada_hora: '09:00' },
      { data_programada_data: '2026-02-01', data_programada_hora: '23:00' },
      { data_programada_data: '2026-02-02', data_programada_hora: null },
      {},
    ],
  ],
  ['alvo_nome', 'asc', '2 0 1', [{ alvo_nome: 'Loja 10' }, { alvo_nome: 'São' }, { alvo_nome: 'loja 9' }]],
  ['numero_execucao', 'desc', '1 0 2', [{ numero_execucao: 9 }, { numero_execucao: '10' }, {}]],
])('sorting executions by %s (%s) gives the order %s', (key, direction, order, rows) => {
  const sorted = sortExecutions(
    rows.map((change, index) => execution(String(index), change)),
    { key, direction },
  );
  expect(sorted.map(({ id }) => id).join(' ')).toBe(order);
});

it('shows a start position at latitude 0 as recorded, and “Não pontuável” for forms without scores', () => {
  // Latitude 0 is a real position, so a check for truthiness would lose it.
  const start = { latitude_inicio: 0, longitude_inicio: 0 };
  expect(formatRecordedLocations(execution('e', start))).toBe('Somente início');
  // An end with a latitude but no longitude doesn't count as recorded.
  expect(formatRecordedLocations(execution('e', { ...start, latitude_fim: 1, longitude_fim: null }))).toBe(
    'Somente início',
  );
  expect(formatScore(execution('e', { tem_pontuacao: false, nota_final: 3 }))).toBe('Não pontuável');
  expect(formatScore(execution('e', { tem_pontuacao: true, nota_final: 7.25 }))).toBe('7,25');
});
